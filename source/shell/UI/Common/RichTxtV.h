// Wrapped text in which every web address is a link: a button lies behind its characters, one for each line. A link is first
// tried as one into the app, to a server or something on it, and else shown in the user's browser.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Texts.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Common {

class RichTxtV : public CompositeWidget, public TextSettings {
public:
    RichTxtV() { height = Size::Preferred; }
    PROPERTY(DeepLink::Router, router, Router)  // without one, all links open in the browser
    PROPERTY(Handle<Counted>, client, Client)   // where the text comes from: links back to it need no check

    // Looks the same, but nothing in it is a link: for what anybody may have written.
    static String WithoutLinks(const String& text);

protected:
    Handle<Widget> Setup() override;

private:
    struct Address {
        String url;
        int from, to;  // its characters
    };
    struct Link {
        String url;
        Rect box;  // from the centre of the text
        bool operator==(const Link&) const = default;
    };
    static std::vector<Address> FindAddresses(const String& text);
    void UpdateLinks();
    void OpenUrl(const String& url) const;
    bool OpenServerUrl(const String& url) const;

    Handle<TxtV> shown_;
    Handle<Div> areas_;
    std::vector<Address> addresses_;
    std::vector<Link> links_, found_;  // those shown, and those of this frame
    std::vector<Rect> boxes_;
};

}  // namespace Vantrel::UI::Common

// Wrapped text in which every web address is a link: a button lies behind its characters, one for each line. An address that
// leads to a server, or to something on it, opens inside the app, any other in the user's browser.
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
    PROPERTY(Handle<Counted>, client, Client)   // the source of the text: links back to it need no check

    // Returns a text that looks the same but in which nothing is a link, for text that anybody may have written.
    static String WithoutLinks(const String& text);

protected:
    Handle<Widget> Setup() override;

private:
    struct Address {
        String url;
        int from, to;  // the range of its characters
    };
    struct Link {
        String url;
        Rect box;  // relative to the centre of the text
        bool operator==(const Link&) const = default;
    };
    static std::vector<Address> FindAddresses(const String& text);
    void UpdateLinks();
    void OpenUrl(const String& url) const;
    bool OpenServerUrl(const String& url) const;

    Handle<TxtV> textWidget_;
    Handle<Div> linkButtons_;
    std::vector<Address> addresses_;
    std::vector<Link> shownLinks_, foundLinks_;  // the links that are shown, and those found in this frame
    std::vector<Rect> boxes_;
};

}  // namespace Vantrel::UI::Common

// A source of items in a list: its banner, its name, and the first line of its description.
#pragma once
#include "AppData/Collections.h"
#include "Clients/ServerClient.h"
#include "UI/CompositeWidget.h"
#include "base/Cancellation.h"

namespace Vantrel::Routes {

class SourceCard : public UI::CompositeWidget {
public:
    PROPERTY(String, name, Name)  // both may be keys of texts
    PROPERTY(String, description, Description, "")
    PROPERTY(String, bannerHash, BannerHash)
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(bool, maskable, Maskable)
    PROPERTY(Action, onClick, OnClick)

protected:
    Handle<UI::Widget> Setup() override;

private:
    Handle<UI::Widget> MakeBanner();
    UI::Widgets MakeTexts(const String& firstLine);
};

// A collection of the user's list, as a source.
Handle<Clients::ServerClient> OpenCollection(const AppData::Collection& collection);

}  // namespace Vantrel::Routes

#include "UI/Common/RichTxtV.h"

#include "Core/ServerAddress.h"
#include "DeepLink/DeepLinkUtils.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/Screens.h"
#include "UI/Common/Buttons.h"
#include "loop/Window.h"
#include "text/Characters.h"

namespace Vantrel::UI::Common {

// The characters of an address. It may contain punctuation marks but not end with one, which would belong to the sentence.
#define ADDRESS_CHARACTERS "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_~/#[]@$&'()*+%="
constexpr std::string_view AllowedLast = ADDRESS_CHARACTERS, Allowed = ADDRESS_CHARACTERS ".:?!,;";
#undef ADDRESS_CHARACTERS

std::vector<RichTxtV::Address> RichTxtV::FindAddresses(const String& text) {
    std::string_view all = text.ViewOrEmpty();
    std::vector<Address> addresses;
    size_t countedTo = 0;
    int from = 0;
    for (size_t start = 0; (start = all.find("http", start)) != all.npos;) {
        size_t body = start + 4;
        if (all.substr(body).starts_with('s')) ++body;
        if (!all.substr(body).starts_with("://")) {
            start = body;
            continue;
        }
        body += 3;
        size_t end = all.find_last_of(AllowedLast, std::min(all.find_first_not_of(Allowed, body), all.size()) - 1) + 1;
        // A closing parenthesis without an opening one belongs to the sentence, too.
        auto url = all.substr(body, end - body);
        auto unopened = std::ranges::count(url, ')') - std::ranges::count(url, '(');
        for (; unopened > 0 && all[end - 1] == ')'; --unopened) end = all.find_last_of(AllowedLast, end - 2) + 1;
        if (end >= body + 2) {
            from += Text::CountCharacters(all.substr(countedTo, start - countedTo));
            countedTo = start;
            addresses.push_back({all.substr(start, end - start), from, from + static_cast<int>(end - start)});
        }
        start = std::max(end, body);
    }
    return addresses;
}

String RichTxtV::WithoutLinks(const String& text) {
    constexpr std::string_view Invisible = "\u2060";
    std::string plain(text.ViewOrEmpty());
    for (size_t at = plain.find("://"); at != plain.npos; at = plain.find("://", at + Invisible.size() + 1)) {
        plain.insert(at, Invisible);
    }
    return plain;
}

Handle<Widget> RichTxtV::Setup() {
    WatchAndTrigger(text, [this](const String& now) { addresses_ = FindAddresses(now); });
    Watch(Lifecycle::LifecycleSystem::Time(), [this] { UpdateLinks(); });
    shownLinks_.clear();
    textWidget_ = New<TxtV>();
    static_cast<TextSettings&>(*textWidget_) = *this;
    childrenContainer = textWidget_->Children(children);
    return New<Container>()->Children({New<Div>()->Self(linkButtons_), textWidget_});
}

// Runs in every frame, since the lines of a text move whenever a widget around it changes its size.
void RichTxtV::UpdateLinks() {
    foundLinks_.clear();
    for (const Address& address : addresses_) {
        boxes_.clear();
        textWidget_->GetObject().Get<Text::ShownText>()->AddBoxes(address.from, address.to, boxes_);
        for (const Rect& box : boxes_) foundLinks_.push_back({address.url, box});
    }
    if (foundLinks_ == shownLinks_) return;
    std::swap(foundLinks_, shownLinks_);

    std::vector<Handle<Widget>> buttons;
    for (const Link& link : shownLinks_) {
        constexpr Vector2 Edge{5, 5}, Center{0.5f, 0.5f};
        buttons.push_back(New<Btn>()->Maskable(maskable)
            ->Transform(Center, Center, link.box.Min() - Edge, link.box.Max() + Edge)
            ->OnClick([this, url = link.url] { OpenUrl(url); }));
    }
    linkButtons_->UpdateChildren(std::move(buttons));
}

void RichTxtV::OpenUrl(const String& url) const {
    if (!OpenServerUrl(url)) Loop::OpenOutside(url.ToStd());
}

bool RichTxtV::OpenServerUrl(const String& url) const {
    const auto& open = Routing::GetScreens().openServerLink;
    if (!router || !open) return false;
    auto address = Web::Uri::Parse(Core::SanitizeInputAddress(url).View());
    if (!address) return false;
    address->scheme = "vantrel";
    auto link = DeepLink::DeepLinkUtils::Parse(address->Text(), false);
    if (!link || link.As<DeepLink::InvalidDeepLinkHandler>()) return false;
    open(link, url, router, client);
    return true;
}

}  // namespace Vantrel::UI::Common

// Rules for every screen, whatever it shows. All screens of the gallery are tested, including those added there later.
#include <gtest/gtest.h>

#include "Assets/Assets.h"
#include "Home/Home.h"
#include "Internationalization/Catalogue.h"
#include "Internationalization/InternationalizationSystem.h"
#include "Routing/Layout.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "UI/Popup/PopupExtensions.h"
#include "gallery/Gallery.h"
#include "loop/Display.h"
#include "support/StartedApp.h"
#include "text/ShownText.h"
#include "text/TextField.h"

using namespace Vantrel;

namespace {

// Each text and icon with its place and colour. Pictures are left out, since it depends on a server when they come.
using View = std::vector<std::string>;

View FindDifferences(View a, View b) {
    std::ranges::sort(a);
    std::ranges::sort(b);
    View differences;
    std::ranges::set_symmetric_difference(a, b, std::back_inserter(differences));
    return differences;
}

constexpr int Parts = 8;  // the screens are divided among so many tests, which run in parallel

class EveryScreenTest : public testing::TestWithParam<int> {
protected:
    EveryScreenTest() { Product::Replace({}); }  // the gallery's own server plays the maker's hosts

    // `findFaults` returns what is wrong with a screen. A late answer can look like a fault, so this tries a screen with
    // faults again, with more patience.
    void TryAllBut(std::set<std::string> skipped, const std::function<View(const Gallery::PageEntry& page)>& findFaults) {
        skipped.insert({"screen-animation", "screen-busy", "screen-tween"});  // never at rest
        for (int place = 0; auto& [name, page] : Gallery::Pages()) {
            bool isRoom = name.starts_with("server-room");  // its screens lie on routers of their own
            if (!page.makeScreen || isRoom || skipped.contains(name) || place++ % Parts != GetParam()) continue;
            View faults = findFaults(page);
            for (patience = 4; patience <= 16 && !faults.empty(); patience *= 4) faults = findFaults(page);
            patience = 1;
            EXPECT_EQ(faults, View()) << name;
        }
    }

    void Open(const Gallery::PageEntry& page) {
        router = New<Routing::MainRouter>()->Activate()->Push(page.makeScreen);
        Rest();
        if (!page.then) return;
        auto then = page.then(Handle<Routing::Route>(router->Routes().Get()[0].route.Get()));
        device.WaitUntil([&] { return then.IsDone(); });
    }
    void Close() {
        Spawn(UI::Popup::CancelAll());
        router->RemoveAll();
        device.WaitUntil([&] { return router->Routes().Get().IsEmpty(); });
        device.Advance(0.5);
    }
    Routing::Route& Top() {
        auto& routes = router->Routes().Get();
        return *routes[routes.Size() - 1].route.Get();
    }

    // Waits until everything has loaded and nothing has changed for a while. Returns what is shown then.
    View Rest() {
        View last;
        double since = device.Time();
        device.WaitUntil([&] {
            View now;
            bool isLoading = router->IsInTransition();
            Collect(*Scene::Object::Find("Canvas"), now, isLoading);
            if (isLoading || now != last) since = device.Time();
            last = std::move(now);
            return device.Time() >= since + patience;
        });
        return last;
    }
    static void Collect(const Scene::Object& object, View& view, bool& isLoading) {
        if (!object.IsActive() || (object.GetGroup() && object.GetGroup()->alpha <= 0.01f)) return;
        isLoading |= object.Name() == "Loading";
        if (auto* graphic = object.GetGraphic(); graphic && graphic->color.a > 0.01f) Collect(*graphic, view);
        for (auto& child : object.Children()) Collect(*child, view, isLoading);
    }
    static void Collect(const Scene::Graphic& graphic, View& view) {
        auto& object = graphic.GetObject();
        auto* text = dynamic_cast<const Text::ShownText*>(&graphic);
        if (text && text->isShown && !text->text.IsNullOrEmpty()) view.push_back(Describe(*text, text->text));
        auto* image = dynamic_cast<const Scene::RawImage*>(&graphic);
        if (image && IsSeen(object) && IsIconOrSurface(*image)) view.push_back(Describe(*image, object.Name()));
    }
    static bool IsSeen(const Scene::Object& object) {
        return Rect{0, 0, Display::Width(), Display::Height()}.Contains(object.Place().Bounds().Center());
    }
    // Icons and surfaces only. It depends on a server when pictures come, and what lies below a banner.
    static bool IsIconOrSurface(const Scene::RawImage& image) {
        bool isIcon = image.texture && image.texture->GetFormat() == Draw::PixelFormat::Coverage;
        return isIcon || (!image.texture && image.GetObject().Name() != "BannerBg");
    }
    static std::string Describe(const Scene::Graphic& graphic, const String& name) {
        Rect at = graphic.GetObject().Place().Bounds();
        Color color = graphic.color;
        return Format("{0} at {1:F0} {2:F0}, {3:F0} x {4:F0}, in {5:F2} {6:F2} {7:F2} {8:F2}", name, at.x, at.y, at.width,
            at.height, color.r, color.g, color.b, color.a).ToStd();
    }

    // Types into all text fields, taps all checkboxes and radio buttons, and scrolls a little.
    void Use() {
        for (Vector2 field : FindSeen<Text::TextField>([](auto&) { return true; })) {
            device.Tap(field);
            device.Type("word");
        }
        auto isChoice = [](const Scene::RawImage& image) {
            auto is = [&](auto& icon) { return image.texture == icon.Get(); };
            return is(Assets::CheckboxOn) || is(Assets::CheckboxOff) || is(Assets::RadioOff);
        };
        for (Vector2 choice : FindSeen<Scene::RawImage>(isChoice)) device.Tap(choice);
        auto& scroll = *Top().layout->ScrollV();
        auto& view = scroll.View().Get();
        if (view.offset == 0) scroll.SetOffset(std::clamp(view.maxOffset, 0.0f, 30.0f));
    }
    template <class Component> static std::vector<Vector2> FindSeen(const std::function<bool(const Component&)>& isWanted) {
        std::vector<Vector2> places;
        Scene::Object::Find("Canvas")->ForEach<Component>([&](Component& component) {
            auto& object = component.GetObject();
            if (!object.IsActiveInScene() || !IsSeen(object) || !isWanted(component)) return;
            places.push_back(object.Place().Bounds().Center());
        });
        return places;
    }

    StartedApp app;
    Device& device = app.device;
    Handle<Routing::Router> router;
    double patience = 1;  // seconds
};

// Changes the screen's shape, the scale, the theme and the language, or changes them back.
void Change(bool isOther) {
    Display::SetSize(isOther ? 800 : 1422, isOther ? 1422 : 800);
    Settings::UI::Scale.Set(isOther ? 1.25f : 1);
    Settings::UI::Theme.Set(isOther ? "Light" : "Dark");
    std::vector<Shared<Core::LocalizationEntry>> texts;
    for (auto& row : I18n::Rows) texts.push_back({{row.path, Join(isOther ? "~" : "", row.words)}});
    Internationalization::InternationalizationSystem::Load(texts, false);
}

}  // namespace

// Also if another screen covers it during the change.
TEST_P(EveryScreenTest, LooksChangedInPlaceAsIfOpenedAnew) {
    // The first exception keeps the shape of its play area, as a level does. How far the others are scrolled depends on the
    // screen's height.
    TryAllBut({"preview-background", "server-level-comments", "server-level-leaderboard"}, [this](auto& page) {
        Change(false);
        Open(page);
        View before = Rest();
        Change(true);
        View changed = Rest();
        Close();
        Open(page);
        View faults = FindDifferences(changed, Rest());
        auto id = Top().id;
        router->Push([] { return Routes::LegalNotice(); });
        Rest();
        Change(false);
        router->BackTo(id);
        std::ranges::copy(FindDifferences(before, Rest()), std::back_inserter(faults));
        Close();
        return faults;
    });
}

TEST_P(EveryScreenTest, ShowsWhenRefreshedWhatItShowed) {
    TryAllBut({"server-found"}, [this](auto& page) {  // a scrolled list, which goes back to the top of its page
        Open(page);
        Rest();
        View faults;
        if (Top().CanRefresh()) {
            Use();
            View before = Rest();
            Top().layout->Refresh();
            faults = FindDifferences(before, Rest());
        }
        Close();
        return faults;
    });
}

INSTANTIATE_TEST_SUITE_P(Parts, EveryScreenTest, testing::Range(0, Parts));

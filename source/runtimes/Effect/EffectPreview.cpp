#include "Effect/EffectPreview.h"

#include "Assets/Assets.h"
#include "Audio/MenuMusic.h"
#include "I18n/Runtimes.h"
#include "Internationalization/TextKeys.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Runtimes {
namespace {

using namespace UI::Common;

struct PreviewRoute : Routing::Route {
    Shared<Core::EffectItem> effect;
    Shared<Core::EffectData> data;
    std::shared_ptr<Audio::NativeSfxPlayer> player;

    PreviewRoute(Shared<Core::EffectItem> effect, Shared<Core::EffectData> data,
        std::shared_ptr<Audio::NativeSfxPlayer> player)
        : effect(std::move(effect)), data(std::move(data)), player(std::move(player)) {}

    Handle<Draw::Texture> MenuIcon() override { return Assets::Preview; }
    Dep<String> MenuTitle() override { return I18n::Text(effect->title); }

    Task<Routing::RouteContent> Setup() override {
        OnMounted([] { Audio::MenuMusic::Disable(); });
        OnUnmount([] { Audio::MenuMusic::Enable(); });
        co_return Widgets({
            New<ListV>()->ItemHeight(60)->Count(data->clips.Size())->CreateItem([this](int clip) { return MakeRow(clip); }),
        });
    }

    Handle<UI::Widget> MakeRow(int clip) const {
        return New<Cols>()->Gap(60)->Children({
            New<Lbl>()->Text(data->clips[clip]->name)->Alignment(Text::Anchor::MiddleLeft),
            New<ImgLblBtn>()->Type(BtnType::Silent)->Icon(Assets::Preview.Get())
                ->Title(I18n::Runtimes.Effect.Preview.Routes.Preview.Play)
                ->OnClick([player = player, clip] { player->Play(static_cast<float>(clip)); }),
        });
    }
};

}  // namespace

Handle<ScreenRuntime> EffectPreview(
    Shared<Core::EffectItem> effect, Shared<Core::EffectData> data, std::unique_ptr<Audio::NativeSfxPlayer> player) {
    return New<ScreenRuntime>("EffectPreview", [effect, data, shared = std::shared_ptr(std::move(player))] {
        return New<PreviewRoute>(effect, data, shared);
    });
}

}  // namespace Vantrel::Runtimes

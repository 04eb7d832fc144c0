#include "Rooms/PlayOptions.h"

#include "Configurations/EngineOption.h"
#include "Details/Parts.h"
#include "I18n/Common.h"
#include "UI/Common/Stacks.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Clients::Multiplayer::RoomStatus;

Dep<bool> MayChangeLevel(const Room& room) {
    return Computed({room->Status(), room->Lead()}, [room] {
        return room->Status().Get() == RoomStatus::Selecting && room->IsOwn(room->Lead().Get());
    });
}

Handle<UI::Widget> PlayOptions::Setup() {
    configuration_ = Ref(Shared<Core::EngineConfiguration>());
    loader_.emplace([this](CancellationToken run) { return Fetch(run); }, isLoading_, token);
    OnMounted([this] { loader_->Load(); });
    OnUnmount([this] { loader_->Cancel(); });
    Watch(level, [this] { loader_->Load(); });
    auto fields = Computed({room->Level(), level, configuration_}, [this] { return MakeFields(); });
    return New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(fields);
}

void PlayOptions::LoadMissing() {
    if (level.Get() && !configuration_.Get() && !isLoading_.Get()) loader_->Load();
}

Task<> PlayOptions::Fetch(CancellationToken run) {
    configuration_.Set(nullptr);
    auto played = level.Value();
    if (!played) co_return;
    auto server = MakeServerOf(*room->Level().Get());
    auto configuration = co_await server->Get(Clients::Resources::EngineConfiguration, played->engine, {.token = run, .router = router});
    run.ThrowIfCancelled();
    configuration_.Set(configuration);
}

// Only the standard options: each player sets the others individually.
UI::Widgets PlayOptions::MakeFields() {
    if (!room->Level().Get()) return {MakeNote(I18n::Common.ItemFields.NoSelected.Level)};
    if (!configuration_.Get()) return MakeWaiting(I18n::Common.Loading);
    std::vector<Handle<UI::Widget>> fields;
    auto& options = configuration_.Get()->options;
    for (int index = 0; index < options.Size(); ++index) {
        if (!options[index]->standard) continue;
        auto bind = [this, index]<class T>(T byDefault, T (*convert)(float)) {
            auto actual = Computed(room->LevelOptions(), [=](const auto& now) {
                auto* chosen = now->Find(index);
                return chosen ? convert(*chosen) : byDefault;
            });
            auto send = [room = room, index](T value) { room->SendUpdateLevelOption(index, static_cast<float>(value)); };
            auto mayChange = MayChangeLevel(room);
            return BoundOption<T>{MakeEditableCopy<T>(actual, mayChange, send), mayChange};
        };
        if (auto make = PrepareOptionField(options[index], {room->client, router}, bind)) fields.push_back(make());
    }
    return fields;
}

}  // namespace Vantrel::Routes

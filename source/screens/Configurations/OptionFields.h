// Fields for the options that an engine's author has defined. The caller decides what they edit: the user's own choice for
// an engine or a level, what a room plays with, or what a replay was played with.
#pragma once
#include "Configurations/Configurations.h"
#include "Configurations/EngineOption.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Routes {

class OptionFields : public UI::CompositeWidget {
public:
    explicit OptionFields(Shared<Core::EngineConfiguration> configuration) : configuration_(std::move(configuration)) {
        height = UI::Size::Preferred;
    }
    using ReplayOptions = OrderedMap<String, float>;

    PROPERTY(Shared<Core::LevelItem>, level, Level)  // if null, only options that levels share are shown
    PROPERTY(std::optional<RoomOptions>, room, Room)        // by index; the standard options are the same for all players
    PROPERTY(std::optional<ReplayOptions>, replay, Replay)  // by name; OverwriteReplayOptions allows the user's own instead
    PROPERTY(Source, source, Client)
    PROPERTY(Handle<Routing::Router>, router, Router)

protected:
    Handle<UI::Widget> Setup() override;

private:
    using MakeField = std::function<Handle<UI::Widget>()>;
    template <class T> BoundOption<T> Bind(const EngineOption& option, int index, T byDefault, T (*convert)(float)) const;
    template <class T> BoundOption<T> BindReplay(const EngineOption& option, const Ref<T>& own, T played) const;
    // Null for an option that is not shown.
    MakeField Prepare(const EngineOption& option, int index) const;

    Shared<Core::EngineConfiguration> configuration_;
};

}  // namespace Vantrel::Routes

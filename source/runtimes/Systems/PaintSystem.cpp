#include "Systems/PaintSystem.h"

#include "Systems/Coverage.h"
#include "Theme/ThemeSystem.h"

namespace Vantrel::Runtimes {

using Commands::PaintCommand;

PaintSystem::PaintSystem(const Runtime& runtime, Script::State& script) : runtime_(runtime), script_(script) {
    mesh_.Material().SetColor("_FgColor", Theme::Text::Normal.Get());
    mesh_.Material().SetColor("_BgColor", Theme::Main::Surface.Get());
}

void PaintSystem::Update() {
    if (runtime_.IsPaused()) return;
    auto& commands = script_.commands.Of<PaintCommand>();
    Coverage::Charge({}, commands, &PaintCommand::matrix);
    std::ranges::stable_sort(commands, FloatOrder(), &PaintCommand::z);
    mesh_.vertices.clear();
    for (const PaintCommand& command : commands) {
        auto add = [&](Vector2 position, float Vector4::*u, float Vector4::*v) {
            const TextureRectangle &front = command.foregroundUV, &back = command.backgroundUV;
            mesh_.vertices.push_back({position, command.a, {front.*u, front.*v}, {back.*u, back.*v}});
        };
        add(command.matrix.P1(), &Vector4::x, &Vector4::z);
        add(command.matrix.P2(), &Vector4::x, &Vector4::w);
        add(command.matrix.P3(), &Vector4::y, &Vector4::w);
        add(command.matrix.P4(), &Vector4::y, &Vector4::z);
    }
    commands.clear();
    mesh_.Upload();
}

}  // namespace Vantrel::Runtimes

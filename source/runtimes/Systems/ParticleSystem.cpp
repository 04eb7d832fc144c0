#include "Systems/ParticleSystem.h"

#include "Animation/EasingTexture.h"
#include "Running/ContextUtils.h"
#include "Settings/Settings.h"
#include "Systems/Coverage.h"
#include "base/Limits.h"
#include "jobs/Jobs.h"

namespace Vantrel::Runtimes {

using Commands::SpawnParticleEffectCommand, Commands::MoveParticleEffectCommand, Commands::DestroyParticleEffectCommand;

void ParticleSystem::Start() {
    script_.commands.Of<SpawnParticleEffectCommand>().clear();
    script_.commands.Of<MoveParticleEffectCommand>().clear();
    script_.commands.Of<DestroyParticleEffectCommand>().clear();
    particles_.clear();
    Show(particles_, 0, runtime_.Time());
}

void ParticleSystem::Skip(float, float) {
    particles_.clear();
    Run();
}

void ParticleSystem::Replay() {
    particles_ = marked_;
    Show(particles_, 0, markedTime_);
}

Matrix4x4 ParticleSystem::Transform() const { return ContextUtils::ToMatrix(script_[Script::Block::ParticleTransform]); }

// Spawns come first, then moves, then removals: an effect that starts and ends in one frame is never seen.
void ParticleSystem::Run() {
    float time = runtime_.Time();
    size_t firstChanged = particles_.size();
    Spawn(time);
    firstChanged = std::min(firstChanged, Move());
    firstChanged = std::min(firstChanged, Remove(time));
    ChargeCoverage(time);
    Show(particles_, firstChanged, time);
}

void ParticleSystem::Spawn(float time) {
    auto& commands = script_.commands.Of<SpawnParticleEffectCommand>();
    for (const auto& command : commands) {
        int64_t count = std::ssize(particles_) + model_.Count(command.id);
        if (!Limits::LiveParticles.Allows(count)) {  // far more than anybody could see
            if (!std::exchange(hasWarned_, true)) Log(LogLevel::Warning, Limits::LiveParticles.Refusal(count));
            continue;
        }
        Particle effect{.id = command.id, .particleId = command.particleId, .isLooped = command.isLooped, .startTime = time,
            .duration = command.duration};
        model_.Spawn(effect, command.corners, chance_, particles_);
    }
    commands.clear();
}

size_t ParticleSystem::Move() {
    size_t firstChanged = particles_.size();
    auto& commands = script_.commands.Of<MoveParticleEffectCommand>();
    // Looks up only existing effects, and the last command for each wins: scripts may send any ids, any number of times.
    IdMap<std::pair<const CornerMatrix*, RandomNumbers>> moves;
    if (!commands.empty()) {
        for (const Particle& particle : particles_) moves.try_emplace(particle.particleId);
    }
    for (const auto& command : commands) {
        RandomNumbers drawn = chance_.Draw();
        if (auto move = moves.find(command.particleId); move != moves.end()) move->second = {&command.corners, drawn};
    }
    for (size_t i = 0; i < particles_.size() && !commands.empty(); ++i) {
        auto [corners, drawn] = moves.at(particles_[i].particleId);
        if (!corners) continue;
        particles_[i].corners = model_.Place(particles_[i].id, *corners, drawn);
        firstChanged = std::min(firstChanged, i);
    }
    commands.clear();
    return firstChanged;
}

size_t ParticleSystem::Remove(float time) {
    auto& commands = script_.commands.Of<DestroyParticleEffectCommand>();
    IdMap<bool> ended;
    if (!commands.empty()) {
        for (const Particle& particle : particles_) ended[particle.particleId] = false;
    }
    for (const auto& command : commands) {
        if (auto known = ended.find(command.particleId); known != ended.end()) known->second = true;
    }
    auto isOver = [&](const Particle& particle) {
        bool isSpent = !particle.isLooped && !(time < particle.startTime + particle.duration);
        return isSpent || (!ended.empty() && ended.at(particle.particleId));
    };
    auto first = std::ranges::find_if(particles_, isOver);
    auto firstChanged = static_cast<size_t>(first - particles_.begin());
    particles_.erase(std::remove_if(first, particles_.end(), isOver), particles_.end());
    commands.clear();
    return firstChanged;
}

// Counts each particle at its largest size: its current one may be known only to the graphics card.
void ParticleSystem::ChargeCoverage(float time) const {
    Coverage coverage(Transform());
    double screens = 0;
    for (const Particle& particle : particles_) {
        auto most = [&](int i) {
            return std::max(std::abs(particle.properties[i].from), std::abs(particle.properties[i].to));
        };
        float size = coverage.AreaOf(particle.corners) * most(2) * most(3);
        if (time >= particle.startTime && size > 0) screens += std::min(size, 1.0f);
    }
    Allowance::CountScreens(screens);
}

// Draws a particle that cannot be seen, while the level is still loading. The graphics card needs a moment for the first one, to
// take the texture and to compile the shader: otherwise the picture would stand still at the first hit.
template <class Vertex> static void DrawUnseen(QuadMesh<Vertex>& mesh, const Vertex& corner) {
    mesh.vertices.assign(4, corner);
    mesh.Upload();
    mesh.Draw({});
}

// ---- On the CPU ----

ParticleCpuSystem::ParticleCpuSystem(const Runtime& runtime, Script::State& script, const Core::ParticleData& data,
    const Imports& imports, const Handle<Draw::Texture>& texture)
    : ParticleSystem(runtime, script, data, imports) {
    mesh_.Material().SetTexture("_MainTex", texture);
    DrawUnseen(mesh_, {});
}

void ParticleCpuSystem::Show(const std::vector<Particle>& particles, size_t, float time) {
    mesh_.vertices.resize(particles.size() * 4);
    Jobs::ParallelFor(static_cast<int>(particles.size()), [&](int i) { Fill(&mesh_.vertices[i * 4], particles[i], time); });
    mesh_.Upload();
}

void ParticleCpuSystem::Fill(Vertex* quad, const Particle& particle, float time) {
    float t = std::fmod(time - particle.startTime, particle.loopDuration) / particle.duration;
    if (t > 1 || time < particle.startTime) {
        std::fill_n(quad, 4, Vertex{});
        return;
    }
    std::array<float, 6> values;
    for (int i = 0; i < 6; ++i) {
        const auto& [from, to, ease] = particle.properties[i];
        values[i] = from + (to - from) * Core::UI::EaseUtils::ExecuteFunc(ease, t);
    }
    auto [x, y, w, h, r, a] = values;
    float cos = static_cast<float>(std::cos(double{r})), sin = static_cast<float>(std::sin(double{r}));
    const CornerMatrix& corners = particle.corners;
    auto add = [&](float toX, float toY, float u, float v) {
        Vector2 corner{toX * w, toY * h};
        float alongX = (x + (corner.x * cos - corner.y * sin)) * 0.5f + 0.5f;
        float alongY = ((corner.y * cos + corner.x * sin) + y) * 0.5f + 0.5f;
        Vector2 left = Lerp(corners.P1(), corners.P2(), alongY), right = Lerp(corners.P4(), corners.P3(), alongY);
        *quad++ = {Lerp(left, right, alongX), particle.color, a, {u, v}};
    };
    const TextureRectangle& uv = particle.uv;
    add(-1, -1, uv.x, uv.z);
    add(-1, 1, uv.x, uv.w);
    add(1, 1, uv.y, uv.w);
    add(1, -1, uv.y, uv.z);
}

// ---- On the graphics card ----

std::vector<Draw::VertexAttribute> ParticleGpuSystem::Vertex::Layout() {
    using enum Draw::Attribute;
    return {{Position, 3}, {Normal, 4}, {Color, 3}, {Uv0, 4}, {Uv1, 4}, {Uv2, 3}, {Uv3, 3}, {Uv4, 3}, {Uv5, 3}, {Uv6, 3},
        {Uv7, 3}};
}

ParticleGpuSystem::ParticleGpuSystem(const Runtime& runtime, Script::State& script, const Core::ParticleData& data,
    const Imports& imports, const Handle<Draw::Texture>& texture)
    : ParticleSystem(runtime, script, data, imports) {
    mesh_.Material().SetTexture("_MainTex", texture);
    mesh_.Material().SetTexture("_EasingTex", Animation::Easing::Texture());
    DrawUnseen(mesh_, {.startTime = Runtime::Never});
}

void ParticleGpuSystem::Show(const std::vector<Particle>& particles, size_t firstChanged, float time) {
    Draw::SetGlobalFloat("_LevelTime", time);
    auto& vertices = mesh_.vertices;
    if (firstChanged == particles.size() && vertices.size() == particles.size() * 4) return;
    vertices.resize(firstChanged * 4);
    auto rows = static_cast<float>(Animation::Easing::Texture()->Height());
    for (size_t i = firstChanged; i < particles.size(); ++i) {
        const Particle& p = particles[i];
        Vertex vertex{p.startTime, p.duration, p.loopDuration, {}, {}, p.color, p.corners, {}};
        for (int k = 0; k < 6; ++k) {
            const auto& [from, to, ease] = p.properties[k];
            vertex.properties[k] = {from, to, (static_cast<float>(ease) + 0.5f) / rows};
        }
        for (auto [corner, uv] : {std::pair{Vector2{-1, -1}, Vector2{p.uv.x, p.uv.z}}, {{-1, 1}, {p.uv.x, p.uv.w}},
                 {{1, 1}, {p.uv.y, p.uv.w}}, {{1, -1}, {p.uv.y, p.uv.z}}}) {
            vertex.corner = corner;
            vertex.uv = uv;
            vertices.push_back(vertex);
        }
    }
    mesh_.Upload();
}

std::unique_ptr<System> CreateParticleSystem(const Runtime& runtime, Script::State& script,
    const Core::ParticleData& data, const ParticleSystem::Imports& imports, const Handle<Draw::Texture>& texture) {
    if (Settings::Graphics::GpuParticleSystem.Value()) {
        return std::make_unique<ParticleGpuSystem>(runtime, script, data, imports, texture);
    }
    return std::make_unique<ParticleCpuSystem>(runtime, script, data, imports, texture);
}

}  // namespace Vantrel::Runtimes

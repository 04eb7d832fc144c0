// The particle effects that scripts start, move and end. Particles are computed either here in each frame, or on the
// graphics card, which gets new data only when an effect has started, moved or ended.
#pragma once
#include "Machine/Context.h"
#include "Running/Runtime.h"
#include "Systems/ParticleModel.h"
#include "Systems/Quads.h"

namespace Vantrel::Runtimes {

class ParticleSystem : public RunningSystem {
public:
    using Imports = IdMap<Shared<Core::ParticleData::Effect>>;
    ParticleSystem(const Runtime& runtime, Script::State& script, const Core::ParticleData& data, const Imports& imports)
        : RunningSystem(runtime), model_(data, imports), script_(script) {}

    void Start() override;
    void Skip(float from, float to) override;  // removes all particles: none survives a jump
    void Record() override { marked_ = particles_, markedTime_ = runtime_.Time(); }
    void Replay() override;

protected:
    // `firstChanged` is the index of the first particle that differs from the last call, or their count if none does.
    virtual void Show(const std::vector<Particle>& particles, size_t firstChanged, float time) = 0;
    Matrix4x4 Transform() const;

private:
    void Run() override;
    void Spawn(float time);
    size_t Move();
    size_t Remove(float time);
    void ChargeCoverage(float time) const;

    ParticleModel model_;
    Script::State& script_;
    ParticleRandom chance_;
    std::vector<Particle> particles_, marked_;
    float markedTime_ = 0;
    bool hasWarned_ = false;
};

class ParticleCpuSystem : public ParticleSystem {
public:
    ParticleCpuSystem(const Runtime& runtime, Script::State& script, const Core::ParticleData& data, const Imports& imports,
        const Handle<Draw::Texture>& texture);
    void Render() override { mesh_.Draw(Transform()); }

private:
    struct Vertex {
        static std::vector<Draw::VertexAttribute> Layout() {
            return {{Draw::Attribute::Position, 2}, {Draw::Attribute::Color, 4}, {Draw::Attribute::Uv0, 2}};
        }
        Vector2 position;
        Vector3 color;
        float alpha;
        Vector2 uv;
    };
    void Show(const std::vector<Particle>& particles, size_t firstChanged, float time) override;
    static void Fill(Vertex* quad, const Particle& particle, float time);

    QuadMesh<Vertex> mesh_{Assets::ParticleCpuMaterial};
};

class ParticleGpuSystem : public ParticleSystem {
public:
    ParticleGpuSystem(const Runtime& runtime, Script::State& script, const Core::ParticleData& data, const Imports& imports,
        const Handle<Draw::Texture>& texture);
    void Render() override { mesh_.Draw(Transform()); }

private:
    struct Vertex {
        static std::vector<Draw::VertexAttribute> Layout();
        float startTime, duration, loopDuration;
        Vector2 uv, corner;  // the corner in the particle's own square, from -1 to 1
        Vector3 color;
        CornerMatrix corners;
        std::array<Vector3, 6> properties;  // from, to, and the row of the ease in its texture
    };
    void Show(const std::vector<Particle>& particles, size_t firstChanged, float time) override;

    QuadMesh<Vertex> mesh_{Assets::ParticleGpuMaterial};
};

// On the CPU or the graphics card, as the user has chosen.
std::unique_ptr<System> CreateParticleSystem(const Runtime& runtime, Script::State& script,
    const Core::ParticleData& data, const ParticleSystem::Imports& imports, const Handle<Draw::Texture>& texture);

}  // namespace Vantrel::Runtimes

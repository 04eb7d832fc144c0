// Particle effects as numbers, ready to spawn: each value is a sum over the corners of a quad and what chance has drawn.
#pragma once
#include <array>

#include "Commands/IdMap.h"
#include "Commands/Sprite.h"
#include "Core/ParticleData.h"

namespace Vantrel::Runtimes {

// Eight random numbers from 0 to 1, each with its sine and cosine as a part of the circle. They are drawn once for all sums
// that share them.
using Chance = std::array<float, 24>;

class ParticleChance {
public:
    ParticleChance();
    Chance Draw();

private:
    uint32_t state_;  // never 0
};

struct ParticleExpression {
    ParticleExpression() = default;
    ParticleExpression(const Shared<Core::ParticleData::Effect::Expression>& expression);  // null is 0
    // The corners' coordinates come in their usual order, x1 to y4.
    float Execute(const std::array<float, 8>& corners, const Chance& chance) const;

private:
    std::array<float, 33> factors_{};  // of 1, the corners and the chance
};

// Goes from one value to another in the course of a particle's life.
struct ParticleProperty {
    float from, to;
    Core::UI::Ease ease;
};

struct Particle {
    float id, particleId;  // of the effect, and of this one start of it
    bool isLooped;
    float startTime, duration, loopDuration;  // a looped one lives again after each loop
    TextureRectangle uv;
    Vector3 color;
    CornerMatrix corners;  // of the effect's quad, in which the particle has its place
    std::array<ParticleProperty, 6> properties;  // x, y, half the width and the height, rotation, opacity
};

class ParticleModel {
public:
    // The effects by the engine's numbers. Raises an Error for an ease that is none.
    ParticleModel(const Core::ParticleData& data, const IdMap<Shared<Core::ParticleData::Effect>>& imports);

    // How many particles one start of the effect has.
    int64_t Count(float id) const { return effects_.at(id)->count; }
    // Adds them, for an effect on this quad at this time.
    void Spawn(const Particle& effect, const CornerMatrix& corners, ParticleChance& chance, std::vector<Particle>& into) const;
    // The effect's own quad.
    CornerMatrix Place(float id, const CornerMatrix& corners, const Chance& chance) const;

private:
    struct Template {
        Template(const Core::ParticleData& data, const Core::ParticleData::Effect::Group::Particle& particle);

        TextureRectangle uv;
        Vector3 color;
        float start, duration;
        struct {
            ParticleExpression from, to;
            Core::UI::Ease ease;
        } properties[6];
    };
    struct Group {
        int count;
        std::vector<Template> particles;
    };
    struct Effect {
        Effect(const Core::ParticleData& data, const Core::ParticleData::Effect& imported, int64_t& made);

        std::array<ParticleExpression, 8> transform;
        std::vector<Group> groups;
        int64_t count = 0;
    };
    IdMap<std::shared_ptr<const Effect>> effects_;
};

}  // namespace Vantrel::Runtimes

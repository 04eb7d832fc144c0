// Particle effects, compiled for spawning: each value is a weighted sum of a quad's corner coordinates and random numbers.
#pragma once
#include <array>

#include "Commands/IdMap.h"
#include "Commands/Sprite.h"
#include "Core/ParticleData.h"

namespace Vantrel::Runtimes {

// Eight random numbers from 0 to 1, each followed by its sine and cosine, with 1 as the full circle. Sums that share random
// numbers get the same draw.
using RandomNumbers = std::array<float, 24>;

class ParticleRandom {
public:
    ParticleRandom();
    RandomNumbers Draw();

private:
    uint32_t state_;  // never 0
};

struct ParticleExpression {
    ParticleExpression() = default;
    ParticleExpression(const Shared<Core::ParticleData::Effect::Expression>& expression);  // null is 0
    // `corners` holds x1, y1, x2 ... y4.
    float Execute(const std::array<float, 8>& corners, const RandomNumbers& random) const;

private:
    std::array<float, 33> factors_{};  // for the constant 1, the corners and the random numbers
};

// Goes from one value to another in the course of a particle's life.
struct ParticleProperty {
    float from, to;
    Core::UI::Ease ease;
};

struct Particle {
    float id, particleId;  // of the effect, and of this instance of it
    bool isLooped;
    float startTime, duration, loopDuration;  // a looped particle starts again after each loopDuration
    TextureRectangle uv;
    Vector3 color;
    CornerMatrix corners;  // of the effect's quad, to which the particle's position is relative
    std::array<ParticleProperty, 6> properties;  // x, y, half width, half height, rotation, opacity
};

class ParticleModel {
public:
    // `imports` holds the effects by the engine's ids. Throws an Error for an unknown ease.
    ParticleModel(const Core::ParticleData& data, const IdMap<Shared<Core::ParticleData::Effect>>& imports);

    // How many particles the effect spawns each time it starts.
    int64_t Count(float id) const { return effects_.at(id)->count; }
    // Appends the particles of one start of an effect: `effect` gives its id, time and duration, `corners` the quad for it.
    void Spawn(const Particle& effect, const CornerMatrix& corners, ParticleRandom& chance, std::vector<Particle>& into) const;
    // The quad of the effect, after the transform that the effect itself applies.
    CornerMatrix Place(float id, const CornerMatrix& corners, const RandomNumbers& random) const;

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
        Effect(const Core::ParticleData& data, const Core::ParticleData::Effect& imported, int64_t& particleCount);

        std::array<ParticleExpression, 8> transform;
        std::vector<Group> groups;
        int64_t count = 0;
    };
    IdMap<std::shared_ptr<const Effect>> effects_;
};

}  // namespace Vantrel::Runtimes

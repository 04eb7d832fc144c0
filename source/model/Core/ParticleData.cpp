#include "Core/ParticleData.h"

#include "Json/RecordTable.h"
#include "base/Format.h"

namespace Vantrel::Core {

RECORDS(ParticleData, ParticleData::Sprite, ParticleData::Effect, ParticleData::Effect::Expression,
    ParticleData::Effect::EffectTransform, ParticleData::Effect::Group, ParticleData::Effect::Group::Particle,
    ParticleData::Effect::Group::Particle::Property)

String ParticleData::GetValidationResult() const {
    for (int i = 0; i < effects.Size(); ++i) {
        auto& groups = effects[i]->groups;
        for (int j = 0; j < groups.Size(); ++j) {
            auto& particles = groups[j]->particles;
            for (int k = 0; k < particles.Size(); ++k) {
                int sprite = particles[k]->sprite;
                if (sprite >= 0 && sprite < sprites.Size()) continue;
                return Format(".Effects[{0}].Groups[{1}].Particles[{2}].Sprite out of range", i, j, k);
            }
        }
    }
    return {};
}

}  // namespace Vantrel::Core

#include "Systems/ParticleModel.h"

#include <numbers>

#include "Values/HtmlColor.h"
#include "base/Limits.h"
#include "base/Random.h"

namespace Vantrel::Runtimes {

using Core::ParticleData;

ParticleRandom::ParticleRandom() : state_(Random::Below(std::numeric_limits<int>::max()) + 1u) {}

RandomNumbers ParticleRandom::Draw() {
    RandomNumbers random;
    for (size_t i = 0; i < random.size(); i += 3) {
        state_ = Random::After(state_);
        random[i] = static_cast<float>(state_ >> 9) * 0x1p-23f;
        double angle = double{random[i] * std::numbers::pi_v<float> * 2};
        random[i + 1] = static_cast<float>(std::sin(angle));
        random[i + 2] = static_cast<float>(std::cos(angle));
    }
    return random;
}

ParticleExpression::ParticleExpression(const Shared<ParticleData::Effect::Expression>& expression) {
    if (!expression) return;
    const auto& e = *expression;
#define RANDOM_FACTORS(i) e.r##i, e.sinr##i, e.cosr##i
    factors_ = {e.c, e.x1, e.y1, e.x2, e.y2, e.x3, e.y3, e.x4, e.y4,
        RANDOM_FACTORS(1), RANDOM_FACTORS(2), RANDOM_FACTORS(3), RANDOM_FACTORS(4),
        RANDOM_FACTORS(5), RANDOM_FACTORS(6), RANDOM_FACTORS(7), RANDOM_FACTORS(8)};
#undef RANDOM_FACTORS
}

float ParticleExpression::Execute(const std::array<float, 8>& corners, const RandomNumbers& random) const {
    float sum = factors_[0];
    for (size_t i = 0; i < corners.size(); ++i) sum += factors_[1 + i] * corners[i];
    for (size_t i = 0; i < random.size(); ++i) sum += factors_[9 + i] * random[i];
    return sum;
}

// Ids for the same effect share one model: it takes two hundred times the memory of the import that names it.
ParticleModel::ParticleModel(const ParticleData& data, const IdMap<Shared<ParticleData::Effect>>& imports) {
    std::unordered_map<const ParticleData::Effect*, std::shared_ptr<const Effect>> made;
    int64_t particleCount = 0;
    for (const auto& [id, imported] : imports) {
        auto& effect = made[&*imported];
        if (!effect) effect = std::make_shared<Effect>(data, *imported, particleCount);
        effects_[id] = effect;
    }
}

ParticleModel::Effect::Effect(const ParticleData& data, const ParticleData::Effect& imported, int64_t& particleCount) {
    const auto& t = *imported.transform;
    transform = {t.x1, t.y1, t.x2, t.y2, t.x3, t.y3, t.x4, t.y4};
    for (const auto& group : imported.groups) {
        if (group->count <= 0 || group->particles.Size() == 0) continue;  // spawns nothing
        Limits::EffectParticles.Check(particleCount += group->particles.Size());
        Group& added = groups.emplace_back(group->count);
        added.particles.reserve(group->particles.Size());
        for (const auto& particle : group->particles) added.particles.emplace_back(data, *particle);
        count += int64_t{group->count} * group->particles.Size();
    }
}

ParticleModel::Template::Template(const ParticleData& data, const ParticleData::Effect::Group::Particle& p)
    : start(p.start), duration(p.duration) {
    const auto& sprite = *data.sprites[p.sprite];
    uv = {sprite.x / data.width, (sprite.x + sprite.w) / data.width, 1 - (sprite.y + sprite.h) / data.height,
        1 - sprite.y / data.height};
    Color parsed = HtmlColor::FromOrDefault(p.color);
    color = {parsed.r, parsed.g, parsed.b};
    const Shared<ParticleData::Effect::Group::Particle::Property> all[] = {p.x, p.y, p.w, p.h, p.r, p.a};
    for (int i = 0; i < 6; ++i) {
        Core::UI::EaseUtils::ToFunc(all[i]->ease);
        properties[i] = {all[i]->from, all[i]->to, all[i]->ease};
    }
}

CornerMatrix ParticleModel::Place(float id, const CornerMatrix& corners, const RandomNumbers& random) const {
    Vector2 p1 = corners.P1(), p2 = corners.P2(), p3 = corners.P3(), p4 = corners.P4();
    std::array from{p1.x, p1.y, p2.x, p2.y, p3.x, p3.y, p4.x, p4.y};
    std::array<float, 8> to;
    for (int i = 0; i < 8; ++i) to[i] = effects_.at(id)->transform[i].Execute(from, random);
    return CornerMatrix::Of(to[0], to[1], to[2], to[3], to[4], to[5], to[6], to[7]);
}

void ParticleModel::Spawn(
    const Particle& effect, const CornerMatrix& corners, ParticleRandom& chance, std::vector<Particle>& into) const {
    CornerMatrix quad = Place(effect.id, corners, chance.Draw());
    for (const Group& group : effects_.at(effect.id)->groups) {
        for (int i = 0; i < group.count; ++i) {
            RandomNumbers drawn = chance.Draw();  // for all particles of this repetition
            for (const Template& source : group.particles) {
                Particle& particle = into.emplace_back(effect);
                particle.startTime = effect.startTime + source.start * effect.duration;
                particle.duration = source.duration * effect.duration;
                particle.loopDuration = effect.isLooped ? effect.duration : particle.duration;
                particle.uv = source.uv;
                particle.color = source.color;
                particle.corners = quad;
                for (int k = 0; k < 6; ++k) {
                    const auto& [start, end, ease] = source.properties[k];
                    particle.properties[k] = {start.Execute({}, drawn), end.Execute({}, drawn), ease};
                }
            }
        }
    }
}

}  // namespace Vantrel::Runtimes

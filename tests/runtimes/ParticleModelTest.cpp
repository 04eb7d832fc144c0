#include "Systems/ParticleModel.h"

#include <gmock/gmock.h>

#include "support/Errors.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes;

using Effect = Core::ParticleData::Effect;
using Sum = Effect::Expression;
using Group = Effect::Group;

TEST(ParticleModel, ManyNumbersShareAnEffect) {
    Group::Particle::Property nothing{};
    Group group{1, std::vector(1000, Shared(Group::Particle{0, "#FFF", 0, 1, nothing, nothing, nothing, nothing, nothing, nothing}))};
    Core::ParticleData data{1, 1, false, {Core::ParticleData::Sprite{0, 0, 1, 1}}, {Effect{"rain", Effect::EffectTransform{}, {group}}}};
    IdMap<Shared<Effect>> imports;
    for (int i = 0; i < 10'000; ++i) imports[static_cast<float>(i)] = data.effects[0];
    EXPECT_EQ(ParticleModel(data, imports).Count(9999), 1000);

    Effect rains{"rains", Effect::EffectTransform{}, std::vector(1000, Shared(group))};
    EXPECT_EQ(ErrorOf([&] { ParticleModel(data, {{1, rains}}); }),
        "Too many particles in an engine's effects: 51000, where 50000 are allowed");
}

TEST(ParticleModel, SpawnsParticlesWithTheirChances) {
    auto keep = [](const Sum& value) { return Group::Particle::Property{value, value}; };
    Group::Particle::Property nothing{};
    // The same random number, as it is and as a place on a circle.
    Group::Particle chances{1, "#F00", 0.25f, 0.5f, keep({.r1 = 1}), keep({.sinr1 = 1}), keep({.cosr1 = 1}), nothing, nothing,
        nothing};
    Group::Particle follower{0, "no color", 0, 1, keep({.r1 = 1}), nothing, nothing, nothing, nothing, nothing};
    // Sums are computed from the left, so x1 is lost in the large constant before that is subtracted again.
    Effect::EffectTransform place{.x1 = Sum{.c = 1e8f, .x1 = 1, .y1 = -1e8f}, .y1 = Sum{.x4 = 2}, .x2 = Sum{.r8 = 1}, .y2 = Sum{},
        .x3 = Sum{}, .y3 = Sum{}, .x4 = Sum{}, .y4 = Sum{.y3 = 1}};
    Group without{1 << 30, std::vector<Shared<Group::Particle>>()};
    Core::ParticleData data{64, 32, false, {Core::ParticleData::Sprite{0, 0, 1, 1}, Core::ParticleData::Sprite{16, 8, 16, 8}},
        {Effect{"spark", place, {Group{3, {chances, follower}}, without}}}};
    ParticleModel model(data, {{7, data.effects[0]}});
    EXPECT_EQ(model.Count(7), 6);

    ParticleRandom chance;
    std::vector<Particle> particles;
    model.Spawn({.id = 7, .particleId = 1.5f, .isLooped = true, .startTime = 10, .duration = 2},
        CornerMatrix::Of(1, 1, 0, 0, 0, 6, 4, 0), chance, particles);
    ASSERT_EQ(particles.size(), 6u);
    for (size_t i = 0; i < 6; i += 2) {
        const Particle& p = particles[i];
        float drawn = p.properties[0].from;
        EXPECT_TRUE(drawn >= 0 && drawn < 1);
        EXPECT_NEAR(p.properties[1].to, std::sin(drawn * 6.2831853f), 1e-5);
        EXPECT_NEAR(p.properties[2].to, std::cos(drawn * 6.2831853f), 1e-5);
        EXPECT_EQ(particles[i + 1].properties[0].to, drawn) << "a group's particles share it";
        EXPECT_NE(particles[(i + 2) % 6].properties[0].to, drawn) << "each repetition has its own";
    }
    const Particle &first = particles[0], &second = particles[1];
    EXPECT_EQ((std::array{first.startTime, first.duration, first.loopDuration}), (std::array{10.5f, 1.0f, 2.0f}));
    EXPECT_EQ((std::array{second.startTime, second.duration, second.loopDuration}), (std::array{10.0f, 2.0f, 2.0f}));
    EXPECT_EQ(first.uv, (Vector4{0.25f, 0.5f, 0.5f, 0.75f}));
    EXPECT_EQ(first.color, (Vector3{1, 0, 0}));
    EXPECT_EQ(second.color, (Vector3{0, 0, 0}));
    EXPECT_EQ(first.corners.P1(), (Vector2{0, 8}));
    EXPECT_EQ(first.corners.P4(), (Vector2{0, 6}));

    CornerMatrix moved = model.Place(7, CornerMatrix::Of(1, 1, 0, 0, 0, 6, 4, 0), chance.Draw());
    EXPECT_NE(moved.P2().x, first.corners.P2().x) << "a move draws anew";
}

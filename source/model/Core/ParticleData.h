// Particle effects: which particles move from where to where, and what is random about them.
#pragma once
#include "Core/Corners.h"
#include "Core/UI/Ease.h"
#include "Json/Record.h"

namespace Vantrel::Core {

struct ParticleData {
    struct Sprite {  // in the texture, from its upper left corner
        RECORD(Sprite,
            (float, x, Needed),
            (float, y, Needed),
            (float, w, Needed),
            (float, h, Needed))
    };

    struct Effect {
        // A sum of products. Each member is the factor of one term: the constant 1, each corner's coordinate, each of eight
        // random numbers from 0 to 1, and the sine and cosine of that fraction of a full turn.
        struct Expression {
#define RANDOM_MEMBERS(i) (float, r##i, Optional), (float, sinr##i, Optional), (float, cosr##i, Optional)
            RECORD(Expression,
                (float, c, Optional),
                CORNER_MEMBERS(float, Optional),
                RANDOM_MEMBERS(1), RANDOM_MEMBERS(2), RANDOM_MEMBERS(3), RANDOM_MEMBERS(4),
                RANDOM_MEMBERS(5), RANDOM_MEMBERS(6), RANDOM_MEMBERS(7), RANDOM_MEMBERS(8))
#undef RANDOM_MEMBERS
        };

        // Computes the corners of the effect's own quad from those of the quad on which it is spawned.
        struct EffectTransform {
            RECORD(EffectTransform, CORNER_MEMBERS(Shared<Expression>, Needed))
        };

        struct Group {
            struct Particle {
                struct Property {
                    RECORD(Property,
                        (Shared<Expression>, from, Optional),  // null is 0
                        (Shared<Expression>, to, Optional),
                        (UI::Ease, ease, Optional))
                };
                RECORD(Particle,
                    (int32_t, sprite, Needed),
                    (String, color, Needed),
                    (float, start, Needed),  // both as fractions of the effect's duration
                    (float, duration, Needed),
                    (Shared<Property>, x, Needed),  // the centre, in the effect's quad from -1 to 1
                    (Shared<Property>, y, Needed),
                    (Shared<Property>, w, Needed),  // half the size
                    (Shared<Property>, h, Needed),
                    (Shared<Property>, r, Needed),  // the rotation, in radians
                    (Shared<Property>, a, Needed))  // the opacity
            };
            RECORD(Group,
                (int32_t, count, Needed),  // how often its particles appear in one effect
                (Array<Shared<Particle>>, particles, Needed))
        };

        RECORD(Effect,
            (String, name, Needed),
            (Shared<EffectTransform>, transform, Needed),
            (Array<Shared<Group>>, groups, Needed))
    };

    RECORD(ParticleData,
        (float, width, Needed),  // of the texture, in the sprites' units; the picture may have another size
        (float, height, Needed),
        (bool, interpolation, Needed),
        (Array<Shared<Sprite>>, sprites, Needed),
        (Array<Shared<Effect>>, effects, Needed))

    String GetValidationResult() const;
};

}  // namespace Vantrel::Core

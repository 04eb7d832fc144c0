// What lies where in a skin's texture.
#pragma once
#include "Core/Corners.h"
#include "Json/Record.h"

namespace Vantrel::Core {

struct SkinData {
    struct Sprite {
        // How the corners of a quad are moved before the sprite is drawn on it: each coordinate becomes a sum of all eight,
        // each of them times a factor.
        struct SpriteTransform {
            struct Expression {
                RECORD(Expression, CORNER_MEMBERS(float, Optional))
            };
            RECORD(SpriteTransform, CORNER_MEMBERS(Shared<Expression>, Needed))
        };
        RECORD(Sprite,
            (String, name, Needed),
            (float, x, Needed),  // in the texture, from its upper left corner
            (float, y, Needed),
            (float, w, Needed),
            (float, h, Needed),
            (Shared<SpriteTransform>, transform, Needed))
    };
    RECORD(SkinData,
        (float, width, Needed),  // of the texture, in the sprites' units; the picture may have another size
        (float, height, Needed),
        (bool, interpolation, Needed),
        (Array<Shared<Sprite>>, sprites, Needed))
};

}  // namespace Vantrel::Core

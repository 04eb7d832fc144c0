#include "Core/SkinData.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core {

RECORDS(SkinData, SkinData::Sprite, SkinData::Sprite::SpriteTransform, SkinData::Sprite::SpriteTransform::Expression)

}  // namespace Vantrel::Core

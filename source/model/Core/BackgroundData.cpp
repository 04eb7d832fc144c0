#include "Core/BackgroundData.h"

#include "Json/RecordTable.h"
#include "base/Format.h"

namespace Vantrel::Core {

RECORDS(BackgroundData, BackgroundConfiguration)

float BackgroundData::GetHeight(float pictureRatio, float areaRatio) const {
    float atFullWidth = areaRatio / pictureRatio;
    bool isWider = pictureRatio >= areaRatio;
    switch (fit) {
        case BackgroundFit::Width: return atFullWidth;
        case BackgroundFit::Height: return 1;
        case BackgroundFit::Contain: return isWider ? atFullWidth : 1;
        case BackgroundFit::Cover: return isWider ? 1 : atFullWidth;
    }
    throw Error(Format("Invalid background data: fit={0}", static_cast<int32_t>(fit)).ToStd());
}

}  // namespace Vantrel::Core

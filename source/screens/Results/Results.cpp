#include "Results/Results.h"

namespace Vantrel::Routes {

Handle<Runtimes::Level::Play::PlayScreens> MakePlayScreens(Runtimes::Level::Play::LevelPlayRuntime& play) {
    return New<Runtimes::Level::Play::PlayDisplay>(play);
}

}  // namespace Vantrel::Routes

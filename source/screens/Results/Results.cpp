#include "Results/Results.h"

namespace Vantrel::Routes {

Handle<Runtimes::RunScreens> MakePlayScreens(Runtimes::Level::Play::LevelPlayRuntime& play) {
    return New<Runtimes::Level::Play::PlayDisplay>(play);
}

}  // namespace Vantrel::Routes

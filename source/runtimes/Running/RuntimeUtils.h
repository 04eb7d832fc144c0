// Where on the screen a run takes place, and how it is drawn: the same for all kinds of runs.
#pragma once
#include "Core/EngineData.h"
#include "Settings/Settings.h"
#include "UI/WidgetTransform.h"

namespace Vantrel::Runtimes::RuntimeUtils {

// In pixels. The user can let it extend under notches, horizontally and vertically.
Rect GetPlayArea();
// Makes a widget cover exactly the play area.
UI::WidgetTransform GetUITransform(const Rect& playArea);
// The engine's choice, or the user's if the engine leaves it open.
Settings::RenderMode GetRenderMode(Core::EngineDataSkinRenderMode wanted);

}  // namespace Vantrel::Runtimes::RuntimeUtils

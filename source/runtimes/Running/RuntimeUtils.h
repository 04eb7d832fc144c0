// Where on the screen a run takes place, and how it is drawn: the same for all kinds of runs.
#pragma once
#include "Core/EngineData.h"
#include "Settings/Settings.h"
#include "UI/WidgetTransform.h"

namespace Vantrel::Runtimes::RuntimeUtils {

// In pixels. The user may let it reach under notches, to the sides or upwards and downwards.
Rect GetPlayArea();
// Makes a widget cover exactly the play area.
UI::WidgetTransform GetUITransform(const Rect& playArea);
// What the engine wants, or what the user has chosen when the engine does not mind.
Settings::RenderMode GetRenderMode(Core::EngineDataSkinRenderMode wanted);

}  // namespace Vantrel::Runtimes::RuntimeUtils

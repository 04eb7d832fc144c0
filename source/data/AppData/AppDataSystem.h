// Loads the user's stored data at start-up, before anything uses it.
#pragma once

namespace Vantrel::AppData::AppDataSystem {
void Initialize();
}

// Loads what the program keeps for the user, before anything uses it.
#pragma once

namespace Vantrel::AppData::AppDataSystem {
void Initialize();
}

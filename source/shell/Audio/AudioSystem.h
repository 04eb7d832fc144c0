// Makes the program's sound ready at start-up.
#pragma once

namespace Vantrel::Audio::AudioSystem {
void Initialize();
}

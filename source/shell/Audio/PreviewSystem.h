// The former name of MenuMusic.h.
#pragma once
#include "Audio/MenuMusic.h"

namespace Vantrel::Preview {
namespace PreviewSystem = Audio::MenuMusic;
}

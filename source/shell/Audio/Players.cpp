#include "Audio/Players.h"

#include "base/Log.h"

namespace Vantrel::Audio {

std::unique_ptr<BgmPlayer> BgmPlayer::Create(const std::string& path, Options options) {
    try {
        return std::make_unique<BgmPlayer>(path, options);
    } catch (...) {
        LogException(std::current_exception());
        return nullptr;
    }
}

}  // namespace Vantrel::Audio

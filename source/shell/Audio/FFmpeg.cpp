#include "Audio/FFmpeg.h"

#include <deque>

#include "base/Frame.h"
#include "base/Workers.h"
#include "crypto/Crypto.h"
#include "files/Files.h"

namespace Vantrel::Audio {
namespace {

using Format = std::variant<FFmpeg::ToPcm, FFmpeg::ToMp3>;
using Content = std::shared_ptr<const std::string>;

// The latest results, by the source's bytes and the format.
class Memory {
public:
    Content Find(const std::string& key) const {
        auto entry = std::ranges::find(entries_, key, &Entry::key);
        return entry == entries_.end() ? nullptr : entry->content;
    }
    void Add(std::string key, Content content) {
        size_ += content->size();
        entries_.push_back({std::move(key), std::move(content)});
        for (; size_ > Most; entries_.pop_front()) size_ -= entries_.front().content->size();
    }

private:
    static constexpr size_t Most = 64 << 20;
    struct Entry {
        std::string key;
        Content content;
    };
    std::deque<Entry> entries_;
    size_t size_ = 0;
};

std::string GetKey(const std::string& file, const Format& format) {
    auto number = std::visit([](auto chosen) { return std::bit_cast<int>(chosen); }, format);
    return Crypto::Sha1(Files::Read(file)) + std::to_string(format.index()) + "/" + std::to_string(number);
}

Task<bool> Convert(std::string from, std::string to, Format format, Ref<float> progress, CancellationToken token) {
    Sound::Transcoding run(from, to, format);
    while (!run.IsCompleted()) {
        co_await Frame::Next(token);
        if (!run.IsCompleted()) progress.Set(run.Progress());
    }
    co_return run.IsSuccess();
}

}  // namespace

Task<bool> FFmpeg::Execute(std::string from, std::string to, Format format, Ref<float> progress, CancellationToken token) {
    [[clang::no_destroy]] static Memory memory;
    if (progress.IsAbsent()) progress = Ref(0.0f);
    progress.Set(0);
    std::string key = co_await RunOnWorker([=] { return GetKey(from, format); });
    token.ThrowIfCancelled();
    if (Content known = memory.Find(key)) {
        co_await RunOnWorker([=] { Files::Write(to, *known); });
    } else {
        if (!co_await Convert(from, to, format, progress, token)) co_return false;
        memory.Add(key, co_await RunOnWorker([=] { return std::make_shared<const std::string>(Files::Read(to)); }));
    }
    token.ThrowIfCancelled();
    progress.Set(1);
    co_return true;
}

}  // namespace Vantrel::Audio

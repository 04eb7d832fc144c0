#include "Audio/FFmpeg.h"

#include <deque>
#include <filesystem>

#include "base/Frame.h"
#include "base/Limits.h"
#include "base/Workers.h"
#include "crypto/Crypto.h"
#include "files/Files.h"
#include "sound/Samples.h"

namespace Vantrel::Audio {
namespace {

using Format = std::variant<FFmpeg::ToPcm, FFmpeg::ToMp3>;
using Content = std::shared_ptr<const std::string>;

// A cache of the latest results, by the source's content and the format.
class Cache {
public:
    static constexpr size_t MostBytes = 64 << 20;

    Content Find(const std::string& key) const {
        auto entry = std::ranges::find(entries_, key, &Entry::key);
        return entry == entries_.end() ? nullptr : entry->content;
    }
    void Add(std::string key, Content content) {
        size_ += content->size();
        entries_.push_back({std::move(key), std::move(content)});
        for (; size_ > MostBytes; entries_.pop_front()) size_ -= entries_.front().content->size();
    }

private:
    struct Entry {
        std::string key;
        Content content;
    };
    std::deque<Entry> entries_;
    size_t size_ = 0;
};

struct File : FFmpeg::Conversion {
    std::string key;
    Content result;
};

std::vector<File> Identify(const std::vector<FFmpeg::Conversion>& files, const Format& format) {
    int number = std::visit([](auto chosen) { return std::bit_cast<int>(chosen); }, format);
    std::string suffix = std::to_string(format.index()) + "/" + std::to_string(number);
    std::vector<File> identified;
    for (auto& file : files) identified.push_back({file, Crypto::Sha1(Files::Read(file.from)) + suffix, nullptr});
    return identified;
}

// Reads as many results as fit into the cache.
std::vector<File> ReadResults(std::vector<File> files) {
    size_t size = 0;
    std::erase_if(files, [&](const File& file) { return (size += std::filesystem::file_size(file.to)) > Cache::MostBytes; });
    for (auto& file : files) file.result = std::make_shared<const std::string>(Files::Read(file.to));
    return files;
}

// A file of a few kilobytes can become large enough to fill the disk.
void CheckLength(const std::vector<FFmpeg::Conversion>& files, const Format& format) {
    auto* samples = std::get_if<FFmpeg::ToPcm>(&format);
    if (!samples) return;
    uintmax_t bytes = 0;
    for (auto& file : files) {
        std::error_code isMissing;
        auto size = std::filesystem::file_size(file.to, isMissing);
        if (!isMissing) bytes += size;
    }
    Limits::EffectSeconds.Check(static_cast<int64_t>(bytes / sizeof(Sound::Sample)) / samples->rate);
}

Task<bool> Convert(std::vector<FFmpeg::Conversion> files, Format format, Ref<float> progress, CancellationToken token) {
    Sound::Transcoding transcoding(files, format);
    while (!transcoding.IsCompleted()) {
        co_await Frame::Next(token);
        CheckLength(files, format);
        if (!transcoding.IsCompleted()) progress.Set(transcoding.Progress());
    }
    co_return transcoding.IsSuccess();
}

}  // namespace

Task<bool> FFmpeg::Execute(std::vector<Conversion> files, Format format, Ref<float> progress, CancellationToken token) {
    [[clang::no_destroy]] static Cache cache;
    if (progress.IsAbsent()) progress = Ref(0.0f);
    progress.Set(0);
    std::vector<File> cached, others;
    for (auto& file : co_await RunOnWorker([=] { return Identify(files, format); })) {
        file.result = cache.Find(file.key);
        (file.result ? cached : others).push_back(file);
    }
    token.ThrowIfCancelled();
    co_await RunOnWorker([=] {
        for (auto& file : cached) Files::Write(file.to, *file.result);
        for (auto& file : others) Files::CreateFolder(std::filesystem::path(file.to).parent_path());  // fails on a full disk
    });
    if (!others.empty()) {
        if (!co_await Convert({others.begin(), others.end()}, format, progress, token)) co_return false;
        for (auto& file : co_await RunOnWorker([=] { return ReadResults(others); })) cache.Add(file.key, file.result);
    }
    token.ThrowIfCancelled();
    progress.Set(1);
    co_return true;
}

}  // namespace Vantrel::Audio

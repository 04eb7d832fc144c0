#include "Extensions/StreamExtensions.h"

#include <atomic>

#include "base/Format.h"
#include "base/Workers.h"

namespace Vantrel::Extensions {
namespace {

// Copies the source to its very end, since only there does an archive notice what is wrong with an entry.
void Copy(Files::Source& from, Files::Sink& to, std::atomic<int64_t>& offset, const CancellationToken& token) {
    std::vector<char> piece(81920);
    while (true) {
        token.ThrowIfCancelled();
        size_t count = from.Read(piece.data(), piece.size());
        if (count == 0) break;
        to.Write({piece.data(), count});
        offset += static_cast<int64_t>(count);
    }
    int64_t length = from.Length();
    if (offset < length) throw Error(Format("The data ended after {0} of {1} bytes", offset.load(), length).ToStd());
    to.Close();
}

}  // namespace

Task<> CopyAllTo(std::shared_ptr<Files::Source> from, std::shared_ptr<Files::Sink> to, Ref<float> progress,
    CancellationToken token) {
    auto show = [&](float value) {
        if (!progress.IsAbsent()) progress.Set(value);
    };
    show(0);
    auto offset = std::make_shared<std::atomic<int64_t>>(0);
    auto length = static_cast<float>(std::max<int64_t>(from->Length(), 1));
    ScopedCancellation leaving(token);
    auto work = RunOnWorker([=, left = leaving.Token()] { Copy(*from, *to, *offset, left); });
    while (!work.IsDone()) {
        show(static_cast<float>(*offset) / length);
        co_await Frame::Next();
    }
    co_await work;
    show(1);
}

void ExtractFile(const Files::ZipReader& archive, const std::string& entryName, const std::string& filePath) {
    auto entry = archive.Open(entryName);
    constexpr int64_t Most = 1 << 30;  // a few megabytes from outside can become many gigabytes
    if (entry->Length() > Most) throw Error(entryName + " holds more than " + std::to_string(Most) + " bytes");
    auto file = Files::CreateFile(filePath);
    std::atomic<int64_t> offset = 0;
    Copy(*entry, *file, offset, {});
}

}  // namespace Vantrel::Extensions

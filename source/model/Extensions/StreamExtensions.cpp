#include "Extensions/StreamExtensions.h"

#include <atomic>

#include "base/Format.h"
#include "base/Workers.h"

namespace Vantrel::Extensions {
namespace {

// Hands the whole source on, piece by piece, to its very end: only there does an archive notice what is wrong with an entry.
void ReadPieces(Files::Source& source, std::atomic<int64_t>& offset, const CancellationToken& token,
    const std::function<void(std::string_view)>& take) {
    std::vector<char> piece(81920);
    while (true) {
        token.ThrowIfCancelled();
        size_t count = source.Read(piece.data(), piece.size());
        if (count == 0) break;
        take({piece.data(), count});
        offset += static_cast<int64_t>(count);
    }
    int64_t length = source.Length();
    if (offset < length) throw Error(Format("The data ended after {0} of {1} bytes", offset.load(), length).ToStd());
}

Task<> ReadOnWorker(std::shared_ptr<Files::Source> source, std::function<void(std::string_view)> take, Ref<float> progress,
    CancellationToken token) {
    auto show = [&](float value) {
        if (!progress.IsAbsent()) progress.Set(value);
    };
    show(0);
    auto offset = std::make_shared<std::atomic<int64_t>>(0);
    auto length = static_cast<float>(std::max<int64_t>(source->Length(), 1));
    auto work = RunOnWorker([=] { ReadPieces(*source, *offset, token, take); });
    while (!work.IsDone()) {
        show(static_cast<float>(*offset) / length);
        co_await Frame::Next();
    }
    co_await work;
    show(1);
}

}  // namespace

Task<> CopyAllTo(std::shared_ptr<Files::Source> from, std::shared_ptr<Files::Sink> to, Ref<float> progress,
    CancellationToken token) {
    return ReadOnWorker(from, [to](std::string_view piece) { to->Write(piece); }, progress, token);
}

Task<std::string> ReadAll(std::shared_ptr<Files::Source> source, Ref<float> progress, CancellationToken token) {
    if (source->Length() > INT32_MAX) throw Error("Too long to be read: " + std::to_string(source->Length()) + " bytes");
    auto bytes = std::make_shared<std::string>();  // grows with what really comes
    co_await ReadOnWorker(source, [bytes](std::string_view piece) { *bytes += piece; }, progress, token);
    co_return std::move(*bytes);
}

void ExtractFile(const Files::ZipReader& archive, const std::string& entryName, const std::string& filePath) {
    auto entry = archive.Open(entryName);
    constexpr int64_t Most = 1 << 30;  // a few megabytes from outside can become many gigabytes
    if (entry->Length() > Most) throw Error(entryName + " holds more than " + std::to_string(Most) + " bytes");
    auto file = Files::CreateFile(filePath);
    std::atomic<int64_t> offset = 0;
    ReadPieces(*entry, offset, {}, [&](std::string_view piece) { file->Write(piece); });
    file->Close();
}

}  // namespace Vantrel::Extensions

#include "Extensions/StreamExtensions.h"

#include <atomic>

#include "base/Limits.h"
#include "base/Workers.h"

namespace Vantrel::Extensions {
namespace {

// Reads the source to its very end, since an archive notices a damaged entry only there.
void Copy(Files::Source& from, Files::Sink& to, std::atomic<int64_t>& copied, const CancellationToken& token) {
    std::vector<char> piece(81920);
    while (true) {
        token.ThrowIfCancelled();
        size_t count = from.Read(piece.data(), piece.size());
        if (count == 0) break;
        to.Write({piece.data(), count});
        copied += static_cast<int64_t>(count);
    }
    int64_t length = from.Length();
    if (copied < length) throw Error(Format("The data ended after {0} of {1} bytes", copied.load(), length).ToStd());
    to.Close();
}

// Shows the progress in each frame until the copy is done. The copy does not wait for this.
Task<> ShowProgress(Task<> copy, Ref<float> progress, std::shared_ptr<std::atomic<int64_t>> copied, int64_t length) {
    while (!copy.IsDone()) {
        progress.Set(static_cast<float>(*copied) / static_cast<float>(std::max<int64_t>(length, 1)));
        co_await Frame::Next();
    }
}

}  // namespace

Task<> CopyAllTo(std::shared_ptr<Files::Source> from, std::shared_ptr<Files::Sink> to, Ref<float> progress,
    CancellationToken token) {
    auto copied = std::make_shared<std::atomic<int64_t>>(0);
    auto copy = RunOnWorker([=](const CancellationToken& workToken) { Copy(*from, *to, *copied, workToken); }, token);
    if (progress.IsAbsent()) co_return co_await copy;
    progress.Set(0);
    Spawn(ShowProgress(copy, progress, copied, from->Length()));
    co_await copy;
    progress.Set(1);
}

void ExtractFile(const Files::ZipReader& archive, const std::string& entryName, const std::string& filePath,
    const CancellationToken& token) {
    auto entry = archive.Open(entryName);
    Limits::EntryBytes.Check(entry->Length());
    auto file = Files::CreateFile(filePath);
    std::atomic<int64_t> copied = 0;
    Copy(*entry, *file, copied, token);
}

}  // namespace Vantrel::Extensions

// Copies long streams without holding up a frame: a worker does the work, and the progress, from 0 to 1, is updated once per
// frame. Cancelling stops it within 81920 bytes, and so does the end of the coroutine that waits for it.
#pragma once
#include <memory>
#include <string>

#include "Reactivity/Dep.h"
#include "base/Cancellation.h"
#include "files/Stream.h"
#include "files/Zip.h"

namespace Vantrel::Extensions {

// Fails when the source ends before its stated length. Only a complete copy is closed. The progress may be absent.
Task<> CopyAllTo(std::shared_ptr<Files::Source> from, std::shared_ptr<Files::Sink> to, Ref<float> progress,
    CancellationToken token);

// Runs at once, on the caller's thread. The file is not touched if the archive has no such entry.
void ExtractFile(const Files::ZipReader& archive, const std::string& entryName, const std::string& filePath,
    const CancellationToken& token = {});

}  // namespace Vantrel::Extensions

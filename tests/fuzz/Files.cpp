// Archives, compressed documents, pictures and addresses come from strangers: each is read or refused.
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>

#include "base/Error.h"
#include "draw/Picture.h"
#include "files/Gzip.h"
#include "files/Zip.h"
#include "web/Uri.h"

using namespace Vantrel;

template <class Read> static void Try(Read read) {
    try {
        read();
    } catch (const Error&) {
    }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view bytes(reinterpret_cast<const char*>(data), size);
    constexpr size_t Limit = 1 << 20;
    Try([&] { Files::Gunzip(bytes, Limit); });
    Try([&] { Draw::DecodePicture(bytes); });
    if (auto uri = Web::Uri::Parse(bytes)) {
        auto again = Web::Uri::Parse(uri->Text());
        if (!again || again->Text() != uri->Text()) std::abort();
        uri->Segments();
    }
    if (Web::Unescape(Web::Escape(bytes)) != bytes) std::abort();

    static const int file = memfd_create("archive", 0);
    if (ftruncate(file, 0) != 0 || pwrite(file, data, size, 0) != static_cast<ssize_t>(size)) std::abort();
    Try([&] {
        Files::ZipReader archive("/proc/self/fd/" + std::to_string(file));
        for (auto& name : archive.Names()) Try([&] { archive.Read(name, Limit); });
    });
    return 0;
}

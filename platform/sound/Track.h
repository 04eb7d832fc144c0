// A music file in memory, decoded by a child process while it already plays.
#pragma once
#include <atomic>
#include <memory>
#include <string>
#include <thread>

#include "files/Files.h"
#include "process/Process.h"
#include "sound/Samples.h"

namespace Vantrel::Sound {

class Track {
public:
    // Fails if the file cannot be opened. A file that cannot be decoded is silent, with a warning in the log.
    Track(const std::string& path, int rate);
    Track(const Track&) = delete;
    ~Track();

    bool Matches(const std::string& path, int rate) const;
    const std::shared_ptr<Samples>& GetSamples() const { return samples_; }

private:
    void Read();

    std::string path_;
    Files::Stamp stamp_;
    std::shared_ptr<Samples> samples_;
    std::shared_ptr<Process> decoder_;
    std::atomic<bool> ending_ = false;
    std::thread reader_;
};

}  // namespace Vantrel::Sound

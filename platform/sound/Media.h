// Reads sound files with the programs ffmpeg and ffprobe. They run as child processes, so a broken file cannot harm this
// one. They accept plain audio containers only (no playlists, which would open other files and addresses) and get their
// arguments one by one, never through a shell.
#pragma once
#include <memory>
#include <string>
#include <variant>

#include "base/Cancellation.h"
#include "base/Task.h"
#include "process/Process.h"

namespace Vantrel::Sound {

// A sound that cannot be converted.
struct BrokenSound : Error {
    BrokenSound(const std::string& message, std::string soundName) : Error(message), name(std::move(soundName)) {}
    std::string name;  // by which the sound's author knows it
};

// The file's duration in seconds, negative when the music player cannot play it.
Task<float> Probe(std::string path, CancellationToken token = {});

// Writes the file's sound to the process's output: stereo samples of 16 bits at the given rate.
std::shared_ptr<Process> Decode(const std::string& path, int rate);

struct ToPcm {
    int rate;  // stereo samples of 16 bits, little-endian, without a header
};
struct ToMp3 {
    int kilobits;  // each second
};

struct Conversion {
    std::string from, to;  // files
};

// One run of ffmpeg. It starts in the constructor, and the destructor ends it. Starting takes longer than converting a short
// sound, so convert several together; if one of them cannot be converted, the whole run fails.
class Transcoding {
public:
    Transcoding(const std::vector<Conversion>& files, std::variant<ToPcm, ToMp3> format);

    bool IsCompleted();  // throws a DiskError if the disk was full
    bool IsSuccess() const { return success_; }
    float Progress();  // from 0 to 1
    // When this returns, ffmpeg has stopped writing.
    void Cancel() { process_->Kill(); }

private:
    void ReadReports();

    std::shared_ptr<Process> process_;
    std::string line_, lastMessage_, diskMessage_;
    double duration_ = 0, doneSeconds_ = 0;
    bool completed_ = false, success_ = false;
};

}  // namespace Vantrel::Sound

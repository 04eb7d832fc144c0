// A sound server for a single stream, controlled by a test. It knows only as much of the real protocol as that needs, and
// answers only when it is told to.
//
//     SoundServer server(folder / "server");
//     Sound::Now();           // looks for the server
//     server.Answer();
//     server.Listen(0.5);
#pragma once
#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>

#include <chrono>
#include <csignal>
#include <cstring>
#include <string>
#include <thread>
#include <vector>

#include "files/Descriptor.h"

namespace Vantrel {

class SoundServer {
public:
    explicit SoundServer(const std::string& path) {
        sockaddr_un address{.sun_family = AF_UNIX};
        path.copy(address.sun_path, sizeof address.sun_path - 1);
        bool isBound = bind(listener_.Number(), reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
        if (!isBound || listen(listener_.Number(), 9) != 0) throw Error("Cannot listen at " + path);
        std::signal(SIGPIPE, SIG_IGN);  // clients may have disconnected
        setenv("PULSE_SERVER", ("unix:" + path).c_str(), 1);
    }

    // Opens a stream for the next client that has not given up yet.
    void Answer() {
        try {
            line_ = Files::Descriptor(accept(listener_.Number(), nullptr, nullptr));
            while (AnswerNext() != CreateStream) {}
        } catch (const Error&) {
            Answer();
        }
    }
    // Requests sound for this long, in real time, and returns the last frame. The client may disconnect meanwhile.
    std::pair<float, float> Listen(double seconds) {
        std::pair<float, float> last;
        auto next = std::chrono::steady_clock::now();
        try {
            for (int frames = 0; frames < seconds * 48000; frames += block) {
                FetchSound(block * 8, last);
                AnswerUntil(next += std::chrono::microseconds(block * 1'000'000LL / 48000));
            }
        } catch (const Error&) {}
        return {last.first * 32768, last.second * 32768};
    }
    // The same. If no sound has come, the client has disconnected, and the next one is accepted.
    std::pair<float, float> ListenAnew(double seconds) {
        quietest = 1;
        auto last = Listen(seconds);
        if (quietest == 1) Answer();
        return last;
    }
    // Only answers questions for this long, and requests no sound.
    void AnswerQuestions(std::chrono::milliseconds time) { AnswerUntil(std::chrono::steady_clock::now() + time); }
    void TellOfStall() { Tell(RanDry, Number(0)); }
    void EndStream() { Tell(Killed, Number(0)); }
    void HangUp() { line_ = Files::Descriptor(); }

    int block = 240;            // frames requested at a time
    int delay = 480;            // the latency that it reports, in frames
    float quietest = 1;         // the lowest sample since this was set
    uint32_t bufferLength = 0;  // in frames, as the latest client has requested it

private:
    enum Command : uint32_t {
        Reply = 2, CreateStream = 3, Authenticate = 8, SetName = 9, AskDelay = 14, Request = 61, RanDry = 63, Killed = 64
    };
    static constexpr uint32_t Control = 0xffffffff;  // the channel for everything but sound

    static std::string Number(uint32_t number) {
        uint32_t bytes = htonl(number);
        return "L" + std::string(reinterpret_cast<char*>(&bytes), 4);
    }
    static uint32_t NumberAt(const std::string& bytes, size_t place) {
        uint32_t number;
        std::memcpy(&number, bytes.data() + place, 4);
        return ntohl(number);
    }

    void FetchSound(int bytes, std::pair<float, float>& last) {
        Tell(Request, Number(0) + Number(static_cast<uint32_t>(bytes)));
        while (bytes > 0) {
            std::string sound = ReadSound();
            bytes -= static_cast<int>(sound.size());
            if (sound.size() < 8) continue;
            std::vector<float> samples(sound.size() / 4);
            std::memcpy(samples.data(), sound.data(), sound.size());
            quietest = std::min(quietest, std::ranges::min(samples));
            last = {samples.end()[-2], samples.back()};
        }
    }
    // Returns nothing if a question has come instead, and answers that.
    std::string ReadSound() {
        auto [channel, content] = Read();
        if (channel == 0) return content;
        if (NumberAt(content, 1) == AskDelay) TellDelay(content);
        return "";
    }
    void AnswerUntil(std::chrono::steady_clock::time_point end) {
        pollfd line{line_.Number(), POLLIN, 0};
        while (true) {
            auto left = end - std::chrono::steady_clock::now();
            if (left.count() <= 0 || poll(&line, 1, static_cast<int>(left / std::chrono::milliseconds(1))) == 0) break;
            ReadSound();
        }
        std::this_thread::sleep_until(end);
    }
    // Like real servers, it reports the same delay until it takes the next block.
    void TellDelay(const std::string& question) {
        std::string time = question.substr(15, 9), zero(8, 0);
        std::string encodedDelay = std::string(4, 0) + Number(static_cast<uint32_t>(delay * 1'000'000LL / 48000)).substr(1);
        Tell(Reply, "U" + encodedDelay + "U" + zero + "1" + time + time + "r" + zero + "r" + zero, NumberAt(question, 6));
    }

    void Tell(Command command, const std::string& content, uint32_t question = Control) {
        std::string text = Number(command) + Number(question) + content, header;
        for (uint32_t number : {static_cast<uint32_t>(text.size()), Control, 0u, 0u, 0u}) header += Number(number).substr(1);
        line_.Write(header + text, "the line");
    }
    std::string Read(size_t size) {
        std::string bytes(size, 0);
        for (size_t received = 0; received < size;) {
            size_t got = line_.Read(bytes.data() + received, size - received, "the line");
            if (got == 0) throw Error("The line is closed");
            received += got;
        }
        return bytes;
    }
    std::pair<uint32_t, std::string> Read() {
        std::string header = Read(20);
        return {NumberAt(header, 4), Read(NumberAt(header, 0))};
    }
    uint32_t AnswerNext() {
        std::string question = Read().second, answer;
        uint32_t command = NumberAt(question, 1);
        if (command == Authenticate) answer = Number(12);  // the version of the protocol
        if (command == CreateStream) {
            bufferLength = NumberAt(question, 40) / 8;
            for (int i = 0; i < 7; ++i) answer += Number(0);  // the stream's numbers, and a buffer of any length
            answer += std::string("a\5\2\0\0\xbb\x80m\2\1\2", 11) + Number(0) + std::string("tout\0" "0", 6);
        }
        Tell(Reply, answer, NumberAt(question, 6));
        return command;
    }

    Files::Descriptor listener_{socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)}, line_;
};

}  // namespace Vantrel

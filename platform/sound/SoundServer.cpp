// Plays through the desktop's sound server. Both common servers speak the interface used here, which no other file knows.
#include <pulse/pulseaudio.h>

#include <chrono>

#include "sound/Speaker.h"

namespace Vantrel::Sound {

namespace {

using std::chrono::steady_clock;

constexpr pa_usec_t Patience = 1'000'000;  // microseconds

class Server final : public Speaker {
public:
    explicit Server(const Listener& listener) : listener_(listener) {
        loop_.reset(pa_threaded_mainloop_new());
        context_.reset(pa_context_new(pa_threaded_mainloop_get_api(loop_.get()), "Vantrel"));
        pa_context_set_state_callback(context_.get(),
            [](pa_context*, void* self) { static_cast<Server*>(self)->StateChanged(); }, this);
        Check(pa_context_connect(context_.get(), nullptr, PA_CONTEXT_NOFLAGS, nullptr) >= 0);
        Check(pa_threaded_mainloop_start(loop_.get()) >= 0);
        running_.reset(loop_.get());
        Locked lock(*this);
        timer_ = pa_context_rttime_new(context_.get(), pa_rtclock_now() + Patience,
            [](auto*, auto*, auto*, void* self) { static_cast<Server*>(self)->CheckForStall(); }, this);
        WaitFor([this] { return pa_context_get_state(context_.get()); }, PA_CONTEXT_READY, PA_CONTEXT_FAILED);
        OpenStream();
        WaitFor([this] { return pa_stream_get_state(stream_.get()); }, PA_STREAM_READY, PA_STREAM_FAILED);
        isOpen_ = true;
    }
    ~Server() override { isOpen_ = false; }

private:
    struct Locked {
        explicit Locked(Server& server) : loop(server.loop_.get()) { pa_threaded_mainloop_lock(loop); }
        ~Locked() { pa_threaded_mainloop_unlock(loop); }
        pa_threaded_mainloop* loop;
    };
    template <auto Free> struct Freeing {
        void operator()(auto* object) const { Free(object); }
    };

    void Check(bool isFine) {
        if (!isFine) throw Error(std::string("the sound server says: ") + pa_strerror(pa_context_errno(context_.get())));
    }
    void WaitFor(auto getState, auto ready, auto failed) {
        for (auto state = getState(); state != ready; state = getState()) {
            Check(state < failed);
            if (hasTimedOut_) throw NoAnswer();
            pa_threaded_mainloop_wait(loop_.get());
        }
    }
    // Called every second. If the server's blocks have become longer than the buffer, it never asks for sound again, and the
    // stream must be reopened. But some servers take seconds of silence ahead while nothing plays, and ask when that is
    // over. So the first time, this asks for the server's delay, and looks again after that.
    void CheckForStall() {
        CheckForStallIn(Patience);
        if (!isOpen_) {
            hasTimedOut_ = true;
            pa_threaded_mainloop_signal(loop_.get(), 0);
        } else if (!std::exchange(wasAsked_, false)) {
            if (!std::exchange(mayHaveStalled_, true)) return AskForDelay();
            listener_.reserve.RunDry(steady_clock::now());
            listener_.lost();
        }
    }
    void CheckForStallIn(pa_usec_t time) { pa_context_rttime_restart(context_.get(), timer_, pa_rtclock_now() + time); }
    // Called when the state of the connection or the stream changes: the server may quit, or end only the stream.
    void StateChanged() {
        if (isOpen_ && pa_stream_get_state(stream_.get()) >= PA_STREAM_FAILED) listener_.lost();
        pa_threaded_mainloop_signal(loop_.get(), 0);
    }

    pa_buffer_attr Buffer() const {
        uint32_t bytes = static_cast<uint32_t>(length_) * FrameSize;
        constexpr uint32_t Default = -1;
        // The server takes blocks of (tlength - 2 * minreq) / 2. Keep them short: some servers know their delay only to
        // within one block.
        uint32_t request = bytes / 2 - Reserve::Shortest / 4 * FrameSize;
        return {.maxlength = Default, .tlength = bytes, .prebuf = Default, .minreq = request, .fragsize = Default};
    }
    void OpenStream() {
        pa_sample_spec format{PA_SAMPLE_FLOAT32NE, static_cast<uint32_t>(listener_.rate), 2};
        stream_.reset(pa_stream_new(context_.get(), "Game", &format, nullptr));
        Check(stream_ != nullptr);
        pa_stream_set_state_callback(stream_.get(),
            [](pa_stream*, void* self) { static_cast<Server*>(self)->StateChanged(); }, this);
        pa_stream_set_write_callback(stream_.get(), [](pa_stream*, size_t bytes, void* self) {
            static_cast<Server*>(self)->Write(bytes);
        }, this);
        pa_stream_set_underflow_callback(stream_.get(),
            [](pa_stream*, void* self) { static_cast<Server*>(self)->listener_.reserve.RunDry(steady_clock::now()); }, this);
        pa_buffer_attr buffer = Buffer();
        Check(pa_stream_connect_playback(stream_.get(), nullptr, &buffer, PA_STREAM_ADJUST_LATENCY, nullptr, nullptr) >= 0);
    }

    void Write(size_t bytes) {
        wasAsked_ = true;
        mayHaveStalled_ = false;
        CheckLength();
        while (bytes >= FrameSize) {
            void* data = nullptr;
            size_t size = bytes;
            if (pa_stream_begin_write(stream_.get(), &data, &size) < 0 || size < FrameSize) return;
            size -= size % FrameSize;
            listener_.fill({static_cast<float*>(data), size / sizeof(float)}, Delay());
            if (pa_stream_write(stream_.get(), data, size, nullptr, 0, PA_SEEK_RELATIVE) < 0) return;
            allHeardAt_ += GetTime(static_cast<int64_t>(size));
            bytes -= std::min(size, bytes);
        }
        AskForDelay();
    }
    std::chrono::nanoseconds GetTime(int64_t bytes) const {
        return std::chrono::nanoseconds(bytes / FrameSize * 1'000'000'000 / listener_.rate);
    }
    // How long until the next written frame is heard, or nothing if that is unknown. Some servers report a block too little,
    // and a call may come late. So a slightly negative delay does not mean that the server ran dry.
    std::optional<int64_t> Delay() {
        constexpr std::chrono::milliseconds Tolerance{50};
        std::chrono::nanoseconds delay = allHeardAt_ - steady_clock::now();
        if (delay > -Tolerance) return delay.count();
        allHeardAt_ = {};  // unknown until the server reports: what is written now does not follow directly on the rest
        return std::nullopt;
    }
    // Asks after each write, when the server has just taken a block: in between, its answer is off by up to a block. The
    // library could extrapolate from one answer, but it uses the time of day, which may be changed.
    void AskForDelay() {
        auto onAnswer = [](pa_stream*, int, void* self) { static_cast<Server*>(self)->LearnDelay(); };
        if (auto* operation = pa_stream_update_timing_info(stream_.get(), onAnswer, this)) pa_operation_unref(operation);
    }
    void LearnDelay() {
        const pa_timing_info* timing = pa_stream_get_timing_info(stream_.get());
        if (!timing) return;
        if (mayHaveStalled_) CheckForStallIn(timing->sink_usec + Patience / 10);
        if (!timing->playing) return;
        std::chrono::microseconds sinkDelay(timing->sink_usec);
        allHeardAt_ = steady_clock::now() + GetTime(timing->write_index - timing->read_index) + sinkDelay;
    }
    void CheckLength() {
        // Open a new stream for another length: the buffer must hold at least one of the server's blocks, which is certain
        // only for a new one.
        int64_t length = listener_.reserve.Length(steady_clock::now());
        if (length != std::exchange(length_, length)) listener_.lost();
    }

    static constexpr uint32_t FrameSize = 2 * sizeof(float);
    Listener listener_;
    std::atomic<bool> isOpen_ = false;
    bool hasTimedOut_ = false;
    int64_t length_ = listener_.reserve.Open(steady_clock::now());  // of the buffer, in frames
    bool wasAsked_ = false;                // for sound, since the last CheckForStall
    bool mayHaveStalled_ = false;          // whether the server may never ask again
    pa_time_event* timer_ = nullptr;
    steady_clock::time_point allHeardAt_;  // when everything written will have been heard; in the past if unknown
    std::unique_ptr<pa_threaded_mainloop, Freeing<pa_threaded_mainloop_free>> loop_;
    std::unique_ptr<pa_context, Freeing<pa_context_unref>> context_;
    std::unique_ptr<pa_stream, Freeing<pa_stream_unref>> stream_;
    std::unique_ptr<pa_threaded_mainloop, Freeing<pa_threaded_mainloop_stop>> running_;  // destroyed first, to stop the loop
};

}  // namespace

std::unique_ptr<Speaker> OpenServer(const Listener& listener) { return std::make_unique<Server>(listener); }

}  // namespace Vantrel::Sound

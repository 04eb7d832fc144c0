// Through the interface that both of the common sound servers speak. The only file that knows it.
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
        pa_context_set_state_callback(context_.get(), [](pa_context*, void* self) { static_cast<Server*>(self)->Changed(); }, this);
        Check(pa_context_connect(context_.get(), nullptr, PA_CONTEXT_NOFLAGS, nullptr) >= 0);
        Check(pa_threaded_mainloop_start(loop_.get()) >= 0);
        running_.reset(loop_.get());
        Locked lock(*this);
        pa_context_rttime_new(context_.get(), pa_rtclock_now() + Patience,
            [](auto*, auto*, auto*, void* self) { static_cast<Server*>(self)->EndWait(); }, this);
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
            if (isLate_) throw NoAnswer();
            pa_threaded_mainloop_wait(loop_.get());
        }
    }
    void EndWait() {
        isLate_ = true;
        pa_threaded_mainloop_signal(loop_.get(), 0);
    }
    // The server may go, or end the stream alone.
    void Changed() {
        if (isOpen_ && pa_stream_get_state(stream_.get()) >= PA_STREAM_FAILED) listener_.lost();
        pa_threaded_mainloop_signal(loop_.get(), 0);
    }

    pa_buffer_attr Buffer() const {
        uint32_t bytes = static_cast<uint32_t>(length_) * FrameSize;
        constexpr uint32_t Default = -1;
        return {.maxlength = Default, .tlength = bytes, .prebuf = Default, .minreq = bytes / 4, .fragsize = Default};
    }
    void OpenStream() {
        pa_sample_spec format{PA_SAMPLE_FLOAT32NE, static_cast<uint32_t>(listener_.rate), 2};
        stream_.reset(pa_stream_new(context_.get(), "Game", &format, nullptr));
        Check(stream_ != nullptr);
        pa_stream_set_state_callback(stream_.get(), [](pa_stream*, void* self) { static_cast<Server*>(self)->Changed(); }, this);
        pa_stream_set_write_callback(stream_.get(), [](pa_stream*, size_t bytes, void* self) {
            static_cast<Server*>(self)->Write(bytes);
        }, this);
        pa_stream_set_underflow_callback(stream_.get(),
            [](pa_stream*, void* self) { static_cast<Server*>(self)->listener_.reserve.RunDry(steady_clock::now()); }, this);
        pa_buffer_attr buffer = Buffer();
        auto flags = PA_STREAM_ADJUST_LATENCY | PA_STREAM_AUTO_TIMING_UPDATE;
        Check(pa_stream_connect_playback(stream_.get(), nullptr, &buffer, static_cast<pa_stream_flags_t>(flags), nullptr, nullptr) >= 0);
    }

    void Write(size_t bytes) {
        KeepLength();
        while (bytes >= FrameSize) {
            void* data = nullptr;
            size_t size = bytes;
            if (pa_stream_begin_write(stream_.get(), &data, &size) < 0 || size < FrameSize) return;
            size -= size % FrameSize;
            listener_.fill({static_cast<float*>(data), size / sizeof(float)}, Delay());
            if (pa_stream_write(stream_.get(), data, size, nullptr, 0, PA_SEEK_RELATIVE) < 0) return;
            bytes -= std::min(size, bytes);
        }
    }
    // How long what is written now waits to be heard. The library has an answer, too, which is wrong by up to a tenth of a
    // second for some time after each stall.
    int64_t Delay() const {
        const pa_timing_info* latest = pa_stream_get_timing_info(stream_.get());
        if (!latest) return length_ * 1'000'000'000 / listener_.rate;
        int64_t waiting = (latest->write_index - latest->read_index) / FrameSize * 1'000'000'000 / listener_.rate;
        pa_usec_t passed = latest->playing ? pa_timeval_age(&latest->timestamp) : 0;
        return waiting + (static_cast<int64_t>(latest->sink_usec) - static_cast<int64_t>(passed)) * 1000;
    }
    void KeepLength() {
        int64_t length = listener_.reserve.Length(steady_clock::now());
        if (length == std::exchange(length_, length)) return;
        pa_buffer_attr buffer = Buffer();
        if (auto* operation = pa_stream_set_buffer_attr(stream_.get(), &buffer, nullptr, nullptr)) pa_operation_unref(operation);
    }

    static constexpr uint32_t FrameSize = 2 * sizeof(float);
    Listener listener_;
    std::atomic<bool> isOpen_ = false;
    bool isLate_ = false;
    int64_t length_ = listener_.reserve.Open(steady_clock::now());  // of the buffer, in frames
    std::unique_ptr<pa_threaded_mainloop, Freeing<pa_threaded_mainloop_free>> loop_;
    std::unique_ptr<pa_context, Freeing<pa_context_unref>> context_;
    std::unique_ptr<pa_stream, Freeing<pa_stream_unref>> stream_;
    std::unique_ptr<pa_threaded_mainloop, Freeing<pa_threaded_mainloop_stop>> running_;  // ends before all others
};

}  // namespace

std::unique_ptr<Speaker> OpenServer(const Listener& listener) { return std::make_unique<Server>(listener); }

}  // namespace Vantrel::Sound

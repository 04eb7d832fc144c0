// Through the interface that both of the common sound servers speak. The only file that knows it.
#include <pulse/pulseaudio.h>

#include <chrono>

#include "base/Error.h"
#include "sound/Speaker.h"

namespace Vantrel::Sound {

namespace {

// What the server holds ahead: little, so that a tap is heard at once, and twice as much after each time that it ran dry.
constexpr int64_t ShortestBuffer = 10, LongestBuffer = 160;  // milliseconds

class Server final : public Speaker {
public:
    explicit Server(Listener listener) : listener_(std::move(listener)) {
        loop_.reset(pa_threaded_mainloop_new());
        context_.reset(pa_context_new(pa_threaded_mainloop_get_api(loop_.get()), "Vantrel"));
        pa_context_set_state_callback(context_.get(), [](pa_context*, void* self) { static_cast<Server*>(self)->Changed(); }, this);
        Check(pa_context_connect(context_.get(), nullptr, PA_CONTEXT_NOFLAGS, nullptr) >= 0);
        Check(pa_threaded_mainloop_start(loop_.get()) >= 0);
        running_.reset(loop_.get());
        Locked lock(*this);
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
            pa_threaded_mainloop_wait(loop_.get());
        }
    }
    void Changed() {
        if (isOpen_ && pa_context_get_state(context_.get()) >= PA_CONTEXT_FAILED) listener_.lost();
        pa_threaded_mainloop_signal(loop_.get(), 0);
    }

    pa_buffer_attr Buffer() const {
        auto bytes = static_cast<uint32_t>(milliseconds_ * listener_.rate / 1000 * FrameSize);
        constexpr uint32_t Default = -1;
        return {.maxlength = Default, .tlength = bytes, .prebuf = Default, .minreq = bytes / 4 / FrameSize * FrameSize, .fragsize = Default};
    }
    void OpenStream() {
        pa_sample_spec format{PA_SAMPLE_FLOAT32NE, static_cast<uint32_t>(listener_.rate), 2};
        stream_.reset(pa_stream_new(context_.get(), "Game", &format, nullptr));
        Check(stream_ != nullptr);
        pa_stream_set_state_callback(stream_.get(), [](pa_stream*, void* self) { static_cast<Server*>(self)->Changed(); }, this);
        pa_stream_set_write_callback(stream_.get(), [](pa_stream*, size_t bytes, void* self) {
            static_cast<Server*>(self)->Write(bytes);
        }, this);
        pa_stream_set_underflow_callback(stream_.get(), [](pa_stream*, void* self) { static_cast<Server*>(self)->Lengthen(); }, this);
        pa_buffer_attr buffer = Buffer();
        auto flags = PA_STREAM_ADJUST_LATENCY | PA_STREAM_AUTO_TIMING_UPDATE | PA_STREAM_INTERPOLATE_TIMING;
        Check(pa_stream_connect_playback(stream_.get(), nullptr, &buffer, static_cast<pa_stream_flags_t>(flags), nullptr, nullptr) >= 0);
    }

    void Write(size_t bytes) {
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
    int64_t Delay() {
        pa_usec_t delay = 0;
        int isNegative = 0;
        if (pa_stream_get_latency(stream_.get(), &delay, &isNegative) < 0) return milliseconds_ * 1'000'000;  // not known yet
        return (isNegative ? -1 : 1) * static_cast<int64_t>(delay) * 1000;
    }
    // Where it runs dry, it does so several times in a row, which counts once; as does the first second.
    void Lengthen() {
        auto now = std::chrono::steady_clock::now();
        bool isNews = now - std::exchange(lastTrouble_, now) > std::chrono::seconds(1);
        if (!isNews || milliseconds_ >= LongestBuffer) return;
        milliseconds_ *= 2;
        pa_buffer_attr buffer = Buffer();
        if (auto* operation = pa_stream_set_buffer_attr(stream_.get(), &buffer, nullptr, nullptr)) pa_operation_unref(operation);
    }

    static constexpr uint32_t FrameSize = 2 * sizeof(float);
    Listener listener_;
    std::atomic<bool> isOpen_ = false;
    int64_t milliseconds_ = ShortestBuffer;
    std::chrono::steady_clock::time_point lastTrouble_ = std::chrono::steady_clock::now();
    std::unique_ptr<pa_threaded_mainloop, Freeing<pa_threaded_mainloop_free>> loop_;
    std::unique_ptr<pa_context, Freeing<pa_context_unref>> context_;
    std::unique_ptr<pa_stream, Freeing<pa_stream_unref>> stream_;
    std::unique_ptr<pa_threaded_mainloop, Freeing<pa_threaded_mainloop_stop>> running_;  // ends before all others
};

}  // namespace

std::unique_ptr<Speaker> OpenServer(Listener listener) { return std::make_unique<Server>(std::move(listener)); }

}  // namespace Vantrel::Sound

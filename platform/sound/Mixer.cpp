#include "sound/Mixer.h"

namespace Vantrel::Sound {

namespace {

constexpr int64_t Second = 1'000'000'000;

// Cubic interpolation between b and c; a and d are their neighbours.
float Interpolate(float a, float b, float c, float d, float t) {
    float linear = (c - a) / 2, square = a - b * 2.5f + c * 2 - d / 2, cube = (d - a) / 2 + (b - c) * 1.5f;
    return ((cube * t + square) * t + linear) * t + b;
}

}  // namespace

Channel NewChannel() {
    static Channel last = 0;
    return ++last;
}

void Mixer::Mailbox::Put(Command* command) {
    command->next = last_.load(std::memory_order_relaxed);
    while (!last_.compare_exchange_weak(command->next, command, std::memory_order_release, std::memory_order_relaxed)) {}
}

Mixer::Command* Mixer::Mailbox::TakeAll() {
    Command* first = nullptr;
    for (Command* command = last_.exchange(nullptr, std::memory_order_acquire); command;) {
        Command* earlier = std::exchange(command->next, first);
        first = std::exchange(command, earlier);
    }
    return first;
}

Mixer::~Mixer() {
    Receive();
    while (playing_) spent_.Put(std::exchange(playing_, playing_->next));
    FreeSpent();
}

int64_t Mixer::ToFrames(int64_t nanoseconds) const {
    return nanoseconds / Second * rate_ + (nanoseconds % Second * rate_ + Second / 2) / Second;
}

void Mixer::Play(Channel channel, Voice voice) {
    Send({.kind = Kind::Play, .channel = channel, .voice = std::move(voice)});
}
void Mixer::End(Channel channel, int64_t at, int64_t length) {
    Send({.kind = Kind::End, .channel = channel, .at = at, .length = length});
}
void Mixer::SetVolume(Channel channel, float volume) {
    Send({.kind = Kind::SetVolume, .channel = channel, .volume = volume});
}

int Mixer::CountPending() {
    FreeSpent();
    return pending_;
}

void Mixer::Send(Command command) {
    FreeSpent();
    ++pending_;
    sent_.Put(new Command(std::move(command)));
}

void Mixer::FreeSpent() {
    for (Command* command = spent_.TakeAll(); command; --pending_) delete std::exchange(command, command->next);
}

void Mixer::Ramp::Go(float to, int64_t frames) {
    target = to;
    step = (to - value) / static_cast<float>(std::max<int64_t>(frames, 1));
}

float Mixer::Ramp::Next() {
    float now = value;
    if (value != target) {
        value += step;
        if ((step > 0) == (value >= target)) value = target;
    }
    return now;
}

void Mixer::Receive() {
    for (Command* command = sent_.TakeAll(); command;) {
        Command& received = *std::exchange(command, command->next);
        if (received.kind == Kind::Play) {
            auto& volume = received.playback.volume;
            volume.value = volume.target = received.voice.volume;
            received.next = std::exchange(playing_, &received);
            continue;
        }
        for (Command* playing = playing_; playing; playing = playing->next) {
            if (playing->channel != received.channel && playing->voice.group != received.channel) continue;
            auto& playback = playing->playback;
            if (received.kind == Kind::SetVolume) {
                playback.volume.Go(received.volume, rate_ / 100);
            } else if (received.at <= playback.endAt) {
                playback.endAt = received.at;
                playback.endLength = std::max<int64_t>(received.length, rate_ / 200);
                playback.ending = false;
            }
        }
        spent_.Put(&received);
    }
}

void Mixer::Render(std::span<float> into) {
    Receive();
    std::ranges::fill(into, 0.0f);
    AddAll(into);
    Limit(into);
}

// Sounds that were to begin at once still wait for the end of this: nothing of them is skipped.
void Mixer::Skip(int64_t frames) {
    Receive();
    isSkipping_ = true;
    float unheard[2048] = {};
    for (; playing_ && frames > 0; frames -= 1024) {
        AddAll(std::span(unheard).first(static_cast<size_t>(std::min<int64_t>(frames, 1024)) * 2));
    }
    rendered_.fetch_add(std::max<int64_t>(frames, 0), std::memory_order_release);
    isSkipping_ = false;
}

void Mixer::AddAll(std::span<float> into) {
    int64_t begin = rendered_.load(std::memory_order_relaxed);
    for (Command** link = &playing_; *link;) {
        if (Add(**link, into, begin)) link = &(*link)->next;
        else spent_.Put(std::exchange(*link, (*link)->next));
    }
    rendered_.store(begin + static_cast<int64_t>(into.size() / 2), std::memory_order_release);
}

// Returns false when the voice has ended.
bool Mixer::Add(Command& playing, std::span<float> into, int64_t begin) {
    Voice& voice = playing.voice;
    Playback& playback = playing.playback;
    const Samples& samples = *voice.samples;
    bool isWhole = samples.IsWhole();  // read first: if true, Ready() is the whole length
    int64_t ready = samples.Ready(), count = static_cast<int64_t>(into.size() / 2), first = 0;
    double step = voice.speed * samples.Rate() / rate_;

    if (!playback.begun) {
        int64_t at = std::max(voice.at, begin);
        if (playback.endAt <= at) return false;
        if (at >= begin + count || (isSkipping_ && voice.at == AtOnce) || (ready == 0 && !isWhole && !voice.keepsTime)) return true;
        first = at - begin;
        if (voice.keepsTime) voice.position += (static_cast<double>(at) - static_cast<double>(voice.at)) * step;
        voice.position = std::round(voice.position);
        // Fade in: starting in the middle of a sound would click.
        if (voice.position > 0) playback.fade = {.value = 0}, playback.fade.Go(1, rate_ / 200);
        playback.begun = true;
    }

    double loopFrom = voice.loopFrom < static_cast<double>(ready) ? voice.loopFrom : 0;
    auto sampleAt = [&](int64_t index) {
        if (index >= ready && loopFrom >= 0) index = static_cast<int64_t>(loopFrom) + index - ready;
        return index >= 0 && index < ready ? samples[index] : Sample();
    };
    for (int64_t i = first; i < count; ++i, voice.position += step) {
        if (!playback.ending && begin + i >= playback.endAt) {
            playback.fade.Go(0, playback.endLength);
            playback.ending = true;
        }
        if (isWhole && voice.position >= static_cast<double>(ready)) {
            if (loopFrom < 0 || ready == 0) return false;
            double length = static_cast<double>(ready) - loopFrom;
            voice.position = loopFrom + std::fmod(voice.position - static_cast<double>(ready), length);
        }
        if (!isWhole && voice.position + 3 > static_cast<double>(ready)) {
            if (voice.keepsTime) continue;
            break;
        }
        if (playback.ending && playback.fade.value == 0) return false;
        float gain = playback.volume.Next() * playback.fade.Next() / 32768;
        auto index = static_cast<int64_t>(voice.position);
        auto part = static_cast<float>(voice.position - static_cast<double>(index));
        Sample here = sampleAt(index);
        auto left = static_cast<float>(here.left), right = static_cast<float>(here.right);
        if (part != 0) {
            Sample a = sampleAt(index - 1), c = sampleAt(index + 1), d = sampleAt(index + 2);
            left = Interpolate(a.left, left, c.left, d.left, part);
            right = Interpolate(a.right, right, c.right, d.right, part);
        }
        into[static_cast<size_t>(i) * 2] += left * gain;
        into[static_cast<size_t>(i) * 2 + 1] += right * gain;
    }
    return true;
}

// If the sum is too loud, turns it down instead of clipping it. It is up again after some 30 ms: most music is as loud as can be,
// and must not sink with each tap. In between it waits, so that low tones, whose crests are far apart, keep their shape.
void Mixer::Limit(std::span<float> into) {
    const float recovery = 1 - 50.0f / static_cast<float>(rate_);
    for (size_t i = 0; i + 1 < into.size(); i += 2) {
        float crest = std::max(std::abs(into[i]), std::abs(into[i + 1]));
        if (crest >= loudness_) {
            loudness_ = crest > 1 ? LeadTo(into, i) : crest;
            waiting_ = rate_ / 100;
        } else if (waiting_ > 0) {
            --waiting_;
        } else {
            loudness_ = std::max(loudness_ * recovery, crest);
        }
        if (loudness_ <= 1) continue;
        into[i] /= loudness_;
        into[i + 1] /= loudness_;
    }
}

// Turns the sound before a crest down gradually, and returns how loud the crest becomes. Following its slope instead would cut it
// off, which crackles. This looks no further ahead than it can go back, or it would turn down suddenly.
float Mixer::LeadTo(std::span<float> into, size_t crest) const {
    size_t length = std::min(crest, static_cast<size_t>(rate_) / 500 * 2);
    float top = 0;
    for (float sample : into.subspan(crest, std::min(length + 2, into.size() - crest))) top = std::max(top, std::abs(sample));
    float step = (std::max(loudness_, 1.0f) / top - 1) / static_cast<float>(length);
    for (size_t i = 0; i < length; ++i) into[crest - length + i] *= 1 + step * static_cast<float>(i);
    return top;
}

}  // namespace Vantrel::Sound

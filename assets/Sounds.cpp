#include "Sounds.h"

#include "Pictures.h"

namespace Assets {

namespace {

const Instrument Mallet = {{{1, 1, 0.10}, {2, 0.12, 0.07}, {3.95, 0.22, 0.03}, {9.6, 0.05, 0.01}}};
const Instrument Block = {{{1, 1, 0.055}, {2.52, 0.6, 0.03}, {5.1, 0.35, 0.012}}, 0.0003};

}  // namespace

Sound Touch(int rate, double volume, std::initializer_list<Strike> strikes) {
    Sound sound(rate, 0.5);
    for (auto [note, at, strength] : strikes) sound.Note(Mallet, note, at, 0.4, strength);
    return sound.Reverb(0.25, 0.35).ScaleToPeak(volume).FadeOut(0.2);
}

Sound Opening(int rate) {
    Sound sound(rate, 1.4);
    double at = 0;
    for (int note : {62, 69, 74, 78, 81}) {
        sound.Note({{{1, 1, 0.35}, {2, 0.2, 0.2}, {3.95, 0.12, 0.05}}}, note, at, 1, 0.7 + at, at * 2 - 0.3);
        at += 0.055;
    }
    return sound.Reverb(0.4, 1).ScaleToPeak(0.4).FadeOut(0.6);
}

Sound Click() {
    return Sound(48000, 0.4).Note(Block, 86, 0, 0.4, 1).Note(Mallet, 74, 0, 0.3, 0.5).ScaleToPeak(0.8).FadeOut(0.1);
}

// One second of the click as bars: how loud it is from moment to moment.
Image Waveform() {
    constexpr int Bars = 50;
    // The rim stays empty: the texture repeats, so filtering mixes its upper edge with its lower one.
    constexpr double Width = 600.0 / Bars, Height = 60, Rim = 1;
    Sound click = Click();
    const auto& samples = click.Left();
    constexpr size_t Each = 48000 / Bars;
    Canvas canvas(600, Height, 2);
    for (size_t i = 0; i < Bars; ++i) {
        float peak = 0;
        for (size_t j = i * Each; j < (i + 1) * Each && j < samples.size(); ++j) peak = std::max(peak, std::abs(samples[j]));
        double top = Rim + std::max((Height - 2 * Rim) * std::sqrt(peak), 2.0), left = static_cast<double>(i) * Width;
        canvas.Path({{left, Rim, 0}, {left, top}, {left + 7, top}, {left + 7, Rim, 0}}, 3, true).Fill();
    }
    return canvas.GetImage();
}

}  // namespace Assets

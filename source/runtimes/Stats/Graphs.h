// Graphs of the judged inputs: a band along the run, drawn with smooth edges into a texture with a single channel. Samples
// and pixels can be computed on any thread:
//
//     auto texture = Graphs::CreateTexture();
//     Graphs::Fill(texture->Width(), texture->Height(), Graphs::OfJudgments(inputs, count), texture->Pixels());
//     texture->Apply();
#pragma once
#include "Running/Runtime.h"

namespace Vantrel::Runtimes::Graphs {

// The edges of the band, in fractions of the height. Where the upper one is -infinity, there is no band.
struct Sample {
    float lower = 0, upper = 0;
};
using Samples = std::vector<Sample>;  // spread evenly over the width

// The height of an input by its judgment, and by its accuracy, where 0.5 is exactly on time.
float GetHeight(float judgment);
float GetAccuracyHeight(float accuracy);
inline bool IsHit(float judgment) { return judgment == Stats::Perfect || judgment == Stats::Great || judgment == Stats::Good; }

// One sample for each input. `count` is the number of samples; those after the last input are empty.
Samples OfJudgments(std::span<const InputResult> inputs, int count);
Samples OfAccuracies(std::span<const InputResult> inputs, int count);
// The density of a bucket's values between two bounds, with 1 at the densest place.
struct Bucket {
    int index;
    float min, max;
};
Samples OfBucket(std::span<const InputResult> inputs, Bucket bucket, int count);

// As large as fits this screen, up to 2048 x 512 pixels.
Handle<Draw::Texture> CreateTexture();
void Fill(int width, int height, const Samples& samples, std::span<uint8_t> pixels);

}  // namespace Vantrel::Runtimes::Graphs

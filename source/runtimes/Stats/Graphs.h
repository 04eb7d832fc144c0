// The graphs of what was judged: a band along the run, filled into a texture of one tone whose edges are smooth. Making the
// samples and filling is plain computation, for any thread:
//
//     auto texture = Graphs::CreateTexture();
//     Graphs::Fill(texture->Width(), texture->Height(), Graphs::OfJudgments(inputs, count), texture->Pixels());
//     texture->Apply();
#pragma once
#include "Running/Runtime.h"

namespace Vantrel::Runtimes::Graphs {

// From where to where the band reaches, in fractions of the height. One that ends at -infinity is not there.
struct Sample {
    float lower = 0, upper = 0;
};
using Samples = std::vector<Sample>;  // spread evenly over the width

// How high an input stands by its judgment; and by its accuracy, with 0.5 for one in time.
float GetHeight(float judgment);
float GetAccuracyHeight(float accuracy);
inline bool IsHit(float judgment) { return judgment == Stats::Perfect || judgment == Stats::Great || judgment == Stats::Good; }

// A sample for each input, with room for so many.
Samples OfJudgments(std::span<const InputResult> inputs, int count);
Samples OfAccuracies(std::span<const InputResult> inputs, int count);
// How dense a bucket's values lie between two bounds. The densest place is 1.
struct Bucket {
    int index;
    float min, max;
};
Samples OfBucket(std::span<const InputResult> inputs, Bucket bucket, int count);

// As fine as this screen can show it.
Handle<Draw::Texture> CreateTexture();
void Fill(int width, int height, const Samples& samples, std::span<uint8_t> pixels);

}  // namespace Vantrel::Runtimes::Graphs

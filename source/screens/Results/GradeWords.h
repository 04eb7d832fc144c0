// The name of a grade in lettering: of each word a capital, and the rest, which can come out from under it. All pieces are 90
// units high, and a capital is as wide.
#pragma once
#include "Core/GameplayResult.h"
#include "draw/Texture.h"

namespace Vantrel::Routes {

struct GradeWord {
    static constexpr float Height = 90, Gap = 10, WordGap = 30;  // between a capital and the rest, and between words

    Handle<Draw::Texture> capital, rest;
    float restWidth;

    // From the middle of the capital to the end of the word, as if the capital had no width.
    float Width() const { return Gap + restWidth; }
};
std::vector<GradeWord> GetGradeWords(Core::Grade grade);

}  // namespace Vantrel::Routes

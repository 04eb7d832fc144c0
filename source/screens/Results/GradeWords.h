// The name of a grade as pictures: each word has a capital, and the rest, which can slide out from under it. All pieces are
// 90 units high, and capitals are as wide.
#pragma once
#include "Core/GameplayResult.h"
#include "draw/Texture.h"

namespace Vantrel::Routes {

struct GradeWord {
    static constexpr float Height = 90, Gap = 10, WordGap = 30;  // between a capital and the rest, and between words

    Handle<Draw::Texture> capital, rest;
    float restWidth;

    // The width of the word without its capital.
    float Width() const { return Gap + restWidth; }
};
std::vector<GradeWord> GetGradeWords(Core::Grade grade);

}  // namespace Vantrel::Routes

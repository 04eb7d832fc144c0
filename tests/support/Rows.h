// Finds what stands in one row of a list or form, such as the button beside a name, and compares the order of rows.
#pragma once
#include <gtest/gtest.h>

#include "support/Device.h"

namespace Vantrel {

// The objects in this part of the screen that show the picture, in the order in which they are drawn.
inline std::vector<Scene::Object*> FindIn(const Scene::Object& part, const Handle<Draw::Texture>& picture) {
    std::vector<Scene::Object*> found;
    part.ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
        if (image.texture == picture) found.push_back(&image.GetObject());
    });
    return found;
}

// The smallest part of the screen that has both this object and the picture.
inline const Scene::Object& FindRow(const Scene::Object& part, const Handle<Draw::Texture>& picture) {
    const Scene::Object* row = &part;
    while (row && FindIn(*row, picture).empty()) row = row->Parent();
    if (!row) throw Error("There is no such picture beside it");
    return *row;
}

// Taps the picture that stands in the same row as the text.
inline void TapBeside(Device& device, const String& text, const Handle<Draw::Texture>& picture) {
    device.Tap(FindIn(FindRow(device.Find(text), picture), picture)[0]->Place().Bounds().Center());
}

// The texts that follow this one, such as "5, 25.0 %" after "Perfect" in a result.
inline std::string ReadAfter(const Device& device, const String& title, int count = 1) {
    auto texts = device.Texts();
    auto found = std::ranges::find(texts, title);
    if (texts.end() - found <= count) throw Error("Nothing is beside " + title.ToStd());
    std::string all = found[1].ToStd();
    for (int i = 2; i <= count; ++i) all += ", " + found[i].ToStd();
    return all;
}

// Whether the screen shows these texts in this order. There may be others between them.
inline testing::AssertionResult ShowsInOrder(const Device& device, const std::vector<std::string>& wanted) {
    std::vector<std::string> texts;
    for (auto& text : device.Texts()) texts.push_back(text.ToStd());
    auto next = wanted.begin();
    for (auto& text : texts) next += next != wanted.end() && text == *next;
    if (next == wanted.end()) return testing::AssertionSuccess();
    return testing::AssertionFailure() << *next << " is not where it should be in " << testing::PrintToString(texts);
}

}  // namespace Vantrel

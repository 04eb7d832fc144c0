// What texts cost: a screen full of them, against a picture for each letter, and a text as long as anybody would paste.
#include "Benchmark.h"
#include "scene/Graphics.h"
#include "text/ShownText.h"

namespace Vantrel::Benchmarks {

static const Benchmark screen("text/screen-of-texts", [](Race& race) {
    constexpr int Texts = 100;
    auto fill = [](std::string name, auto&& add) {
        Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>(std::move(name));
        for (int i = 0; i < Texts; ++i) add(*canvas, i);
        return canvas;
    };
    std::string letters = "Thirty-two letters are shown now";
    Handle<Scene::Object> texts = fill("Texts", [&](Scene::Object& canvas, int i) {
        Handle<Scene::Object> text = Scene::Object::Create<Text::ShownText>("");
        text->SetParent(&canvas);
        text->Get<Text::ShownText>()->text = letters + " " + std::to_string(i);
    });
    Handle<Scene::Object> pictures = fill("Pictures", [&](Scene::Object& canvas, int) {
        for (size_t i = 0; i < letters.size(); ++i) Scene::Object::Create<Scene::RawImage>("")->SetParent(&canvas);
    });
    Scene::Painter painter;
    race.Run([&] { painter.Collect(*texts); }, {{"pictures", [&] { painter.Collect(*pictures); }}});
    texts->Destroy();
    pictures->Destroy();
});

static const Benchmark longText("text/40000-letters-without-a-blank", [](Race& race) {
    int run = 0;
    race.Run([&] { Keep(Text::LayOut(std::to_string(++run) + std::string(40000, 'x'), {}, {10})); }, {{"a-second", 1.0}});
});

}  // namespace Vantrel::Benchmarks

// Makes the sample game that tests play and newcomers try: make-content FOLDER PACKAGE. The folder holds its scripts and
// levels as texts (tests/content); pictures and sounds are drawn and played here. The package can be imported, served by
// content-server, or read by tests.
#include <iostream>

#include "Level.h"
#include "Pictures.h"
#include "Scenes.h"
#include "Script.h"
#include "files/Files.h"
#include "files/Gzip.h"
#include "files/Zip.h"
#include "support/Content.h"

using namespace Content;
using Assets::Instrument;
using Assets::Sound;
using Json = nlohmann::json;
namespace Files = Vantrel::Files;

namespace {

Vantrel::Testing::Content package;

Json AddJson(const Json& document) { return package.AddResource(Files::Gzip(document.dump())); }
Json AddPicture(const Assets::Image& image) { return package.AddResource(EncodePng(image)); }

Json Item(const char* name, int version, const char* title, const char* subtitle) {
    return {{"name", name}, {"version", version}, {"title", title}, {"subtitle", subtitle}, {"author", "Vantrel"},
        {"tags", Json::array()}};
}

std::string MakeClips(const std::filesystem::path& work, Json& data) {
    const Instrument Wood = {{{1, 1, 0.05}, {2.7, 0.4, 0.02}, {5.1, 0.2, 0.01}}, 0.001, 0.03};
    const Instrument Glass = {{{1, 1, 0.16}, {2.01, 0.4, 0.09}, {4.2, 0.2, 0.04}}, 0.001, 0.1};
    auto sound = [](double seconds) { return Sound(48000, seconds); };
    Sound hold = sound(1);
    for (int i = 0; i < 20; ++i) hold.Note(Glass, 74 + i % 2 * 7, i * 0.05, 0.05, 0.05, i % 2 ? 0.4 : -0.4);
    std::pair<const char*, Sound> clips[] = {
        {"Perfect",
            sound(0.4).Note(Wood, 84, 0, 0.1, 0.35).Note(Glass, 91, 0, 0.2, 0.14).Noise(0, 0.012, 0.5, 3000, 14000)},
        {"Hit", sound(0.25).Note(Wood, 79, 0, 0.1, 0.3).Noise(0, 0.012, 0.35, 2000, 9000)},
        {"Drag", sound(0.3).Note(Glass, 86, 0, 0.1, 0.14).Noise(0, 0.01, 0.2, 5000, 15000)},
        {"Flick",
            sound(0.5).Note(Glass, 88, 0, 0.1, 0.14).Note(Glass, 95, 0.04, 0.2, 0.14).Noise(0, 0.05, 0.5, 2500, 12000)},
        {"Empty", sound(0.15).Note(Wood, 67, 0, 0.05, 0.08)},
        {"Hold", hold},
    };
    auto file = work / "clips.zip";
    std::filesystem::remove(file);
    Files::ZipWriter archive(file);
    for (auto& [name, clip] : clips) {
        archive.Add(std::string(name) + ".wav", Wav(clip.Scale(0.6)));  // clear, but below the music
        data["clips"].push_back({{"name", name}, {"filename", std::string(name) + ".wav"}});
    }
    archive.Close();
    std::string bytes = Files::Read(file);
    std::filesystem::remove(file);
    return bytes;
}

Json Slider(const char* name, double def, double min, double max, double step, bool standard) {
    return {{"type", "slider"}, {"name", name}, {"standard", standard}, {"def", def}, {"min", min}, {"max", max},
        {"step", step}};
}
Json Toggle(const char* name, int def, bool standard) {
    return {{"type", "toggle"}, {"name", name}, {"standard", standard}, {"def", def}};
}

Json MakeConfiguration() {
    Json pop = {{"from", 1.15}, {"to", 1}, {"duration", 0.12}, {"ease", "outCubic"}};
    Json stay = {{"from", 1}, {"to", 1}, {"duration", 0}, {"ease", "none"}};
    Json fade = {{"from", 1}, {"to", 0}, {"duration", 0.5}, {"ease", "inCubic"}};
    Json ui = {{"scope", "vantrel-road"}, {"primaryMetric", "arcade"}, {"secondaryMetric", "life"},
        {"judgmentErrorStyle", "late"}, {"judgmentErrorPlacement", "top"}, {"judgmentErrorMin", 20},
        {"judgmentAnimation", {{"scale", pop}, {"alpha", fade}}}, {"comboAnimation", {{"scale", pop}, {"alpha", stay}}}};
    for (const char* element : {"menu", "judgment", "combo", "primaryMetric", "secondaryMetric", "progress",
             "tutorialNavigation", "tutorialInstruction"}) {
        ui[element + std::string("Visibility")] = {{"scale", 1}, {"alpha", 1}};
    }
    // The scripts know these by their order.
    Json options = {Slider("#SPEED", 1, 0.5, 2, 0.05, true), Slider("#NOTE_SPEED", 6, 2, 12, 0.5, false),
        Slider("#STAGE_SIZE", 1, 0.6, 1, 0.05, false), Toggle("#MIRROR", 0, false), Toggle("#EFFECT", 1, false),
        Toggle("#NOTE_EFFECT", 1, false)};
    return {{"options", options}, {"ui", ui}};
}

Json MakeEngine(const std::filesystem::path& texts, const std::filesystem::path& work, const Assets::Image& scene) {
    Json thumbnail = AddPicture(Square(scene, 270));
    auto script = [&](const char* name) { return AddJson(ReadScript(texts / (name + std::string(".script")))); };

    Json engine = Item("vantrel-road", 13, "Road", "Tap, drag and flick");
    auto [skinImage, skinData] = MakeSkin();
    engine["skin"] = Item("vantrel-road", 4, "Road", "Light on glass");
    engine["skin"].update({{"thumbnail", thumbnail}, {"data", AddJson(skinData)}, {"texture", AddPicture(skinImage)}});

    engine["background"] = Item("vantrel-road", 2, "Road", "A clear night");
    engine["background"].update({{"thumbnail", thumbnail}, {"data", AddJson({{"fit", "cover"}, {"color", "#151b30"}})},
        {"image", AddPicture(scene)}, {"configuration", AddJson({{"blur", 0}, {"mask", "#00000060"}})}});

    Json effectData;
    std::string clips = MakeClips(work, effectData);
    engine["effect"] = Item("vantrel-road", 5, "Road", "Wood and glass");
    engine["effect"].update(
        {{"thumbnail", thumbnail}, {"data", AddJson(effectData)}, {"audio", package.AddResource(clips)}});

    auto [particleImage, particleData] = MakeParticles();
    engine["particle"] = Item("vantrel-road", 3, "Road", "Stars");
    engine["particle"].update(
        {{"thumbnail", thumbnail}, {"data", AddJson(particleData)}, {"texture", AddPicture(particleImage)}});

    engine.update({{"thumbnail", thumbnail}, {"playData", script("Play")}, {"watchData", script("Watch")},
        {"previewData", script("Preview")}, {"tutorialData", script("Tutorial")},
        {"configuration", AddJson(MakeConfiguration())}});
    return engine;
}

void AddLevel(const std::filesystem::path& file, const Json& engine, const std::map<std::string, Assets::Image>& scenes) {
    Level level = ReadLevel(file);
    Json item = Item(file.stem().c_str(), 1, level.facts["title"].c_str(), "");
    item.erase("subtitle");
    Sound music = MakeMusic(level);
    Sound preview = music;
    item.update({{"artists", level.facts["artists"]}, {"rating", level.Number("rating")}, {"engine", engine},
        {"cover", AddPicture(Square(scenes.at(level.facts["cover"]), 540))}, {"bgm", package.AddResource(Mp3(music))},
        {"preview", package.AddResource(Mp3(preview.Cut(16).FadeOut(2)))}, {"data", AddJson(MakeChart(level))}});
    for (const char* use : {"useSkin", "useBackground", "useEffect", "useParticle"}) item[use] = {{"useDefault", true}};
    package.AddItem("levels", item, level.facts["description"]);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "Usage: make-content FOLDER PACKAGE\n";
        return 2;
    }
    try {
        std::filesystem::path texts = arguments[1], file = arguments[2];
        std::map<std::string, Assets::Image> scenes = {
            {"night", Assets::NightScene()}, {"spring", Assets::SpringScene()}};
        Json engine = MakeEngine(texts, file.parent_path(), scenes.at("night"));
        package.AddItem("engines", engine, "A sample to play, and to learn from");
        for (const char* kind : {"skin", "background", "effect", "particle"})
            package.AddItem(kind + std::string("s"), engine[kind]);
        for (const char* level : {"Lanterns.level", "Comet.level"}) AddLevel(texts / level, engine, scenes);

        package.documents["vantrel/package"] = {{"shouldUpdate", false}};
        Json buttons = Json::array();
        for (const char* kind :
            {"post", "playlist", "level", "replay", "skin", "background", "effect", "particle", "engine"}) {
            buttons.push_back({{"type", kind}});
        }
        package.documents["vantrel/info"] = {{"title", "Vantrel Samples"}, {"buttons", buttons},
            {"configuration", {{"options", Json::array()}}}};
        std::filesystem::remove(file);
        Files::ZipWriter archive(file);
        for (auto& [path, bytes] : package.Entries()) archive.Add(path, bytes);
        archive.Close();
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}

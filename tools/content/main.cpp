// Makes the sample games that tests play and newcomers try: make-content FOLDER PACKAGE. The folder holds their scripts and
// levels as texts (tests/content/games); pictures and sounds are drawn and played here. The package can be imported, served by
// content-server, or read by tests.
#include <iostream>

#include "Games.h"
#include "Languages.h"
#include "Level.h"
#include "MakeAll.h"
#include "Script.h"
#include "files/Files.h"
#include "files/Gzip.h"
#include "files/Zip.h"
#include "support/Content.h"

using namespace Content;
namespace Files = Vantrel::Files;

namespace {

Vantrel::Testing::Content package;

Json AddJson(Json document) {
    LocalizeAll(document);
    return package.AddResource(Files::Gzip(document.dump()));
}
Json AddPicture(const Assets::Image& image) { return package.AddResource(EncodePng(image)); }

Json Item(const std::string& name, int version, const char* title, const char* subtitle) {
    return {{"name", name}, {"version", version}, {"title", title}, {"subtitle", subtitle}, {"author", "Vantrel"},
        {"tags", Json::array()}};
}

std::string Pack(const std::vector<Clip>& clips, const std::filesystem::path& file, Json& data) {
    Files::ZipWriter archive(file);
    for (auto& [name, clip] : clips) {
        Sound quiet = clip;
        archive.Add(std::string(name) + ".wav", Wav(quiet.Scale(0.6)));  // clear, but softer than the music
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

Json MakeConfiguration(const std::string& scope) {
    Json pop = {{"from", 1.15}, {"to", 1}, {"duration", 0.12}, {"ease", "outCubic"}};
    Json stay = {{"from", 1}, {"to", 1}, {"duration", 0}, {"ease", "none"}};
    Json fade = {{"from", 1}, {"to", 0}, {"duration", 0.5}, {"ease", "inCubic"}};
    Json ui = {{"scope", scope}, {"primaryMetric", "arcade"}, {"secondaryMetric", "life"},
        {"judgmentErrorStyle", "late"}, {"judgmentErrorPlacement", "top"}, {"judgmentErrorMin", 20},
        {"judgmentAnimation", {{"scale", pop}, {"alpha", fade}}}, {"comboAnimation", {{"scale", pop}, {"alpha", stay}}}};
    for (const char* element : {"menu", "judgment", "combo", "primaryMetric", "secondaryMetric", "progress",
             "tutorialNavigation", "tutorialInstruction"}) {
        ui[element + std::string("Visibility")] = {{"scale", 1}, {"alpha", 1}};
    }
    // The scripts refer to these by their order (Notes.script).
    Json options = {Slider("#SPEED", 1, 0.5, 2, 0.05, true), Slider("#NOTE_SPEED", 6, 2, 12, 0.5, false),
        Slider("#STAGE_SIZE", 1, 0.6, 1, 0.05, false), Toggle("#MIRROR", 0, false), Toggle("#EFFECT", 1, false),
        Toggle("#NOTE_EFFECT", 1, false)};
    // Needs a title of its own: the row right above, where players choose the game's sounds, has the option's usual name.
    options[4]["title"] = "Sounds of Notes <ja> ノーツの音";
    for (auto& option : options) {
        if (!option["standard"]) option["scope"] = scope;  // applies to all levels; the speed is set for each one
    }
    return {{"options", options}, {"ui", ui}};
}

Json MakeBackground(const std::string& name, const char* title, const Scene& scene) {
    Json background = Item(name, 2, title, scene.subtitle);
    background.update({{"thumbnail", AddPicture(Square(scene.image, 270))}, {"image", AddPicture(scene.image)},
        {"data", AddJson({{"fit", "cover"}, {"color", scene.color}})},
        {"configuration", AddJson({{"blur", 0}, {"mask", scene.mask}})}});
    return background;
}

Json MakeEngine(const Game& game, const std::filesystem::path& folder, const std::filesystem::path& workFolder) {
    std::string name = "vantrel-" + game.name;
    auto script = [&](const char* program) { return AddJson(ReadScript(folder / (program + std::string(".script")))); };

    Json engine = Item(name, 13, game.title, game.subtitle);
    engine["background"] = MakeBackground(name, game.title, game.background);
    const Json thumbnail = engine["background"]["thumbnail"];

    auto addPart = [&](const char* kind, int version, const char* subtitle, const Json& members) {
        engine[kind] = Item(name, version, game.title, subtitle);
        engine[kind]["thumbnail"] = thumbnail;
        engine[kind].update(members);
    };
    auto& [skinImage, skinData] = game.skin.content;
    addPart("skin", 4, game.skin.subtitle, {{"data", AddJson(skinData)}, {"texture", AddPicture(skinImage)}});
    auto& [particleImage, particleData] = game.particle.content;
    addPart("particle", 3, game.particle.subtitle,
        {{"data", AddJson(particleData)}, {"texture", AddPicture(particleImage)}});
    Json effectData;
    std::string clips = Pack(game.effect.content, workFolder / "clips.zip", effectData);
    addPart("effect", 5, game.effect.subtitle, {{"data", AddJson(effectData)}, {"audio", package.AddResource(clips)}});

    engine.update({{"thumbnail", thumbnail}, {"playData", script("Play")}, {"watchData", script("Watch")},
        {"previewData", script("Preview")}, {"tutorialData", script("Tutorial")},
        {"configuration", AddJson(MakeConfiguration(name))}});
    return engine;
}

struct Music {
    std::string whole, preview;
};
Music Compress(Sound music) {
    std::string whole = Mp3(music);
    return {whole, Mp3(music.Cut(16).FadeOut(2))};
}

void AddLevel(const std::filesystem::path& file, const Scene& scene, const Music& music, const Json& engine) {
    std::string name = file.stem();
    Level level = ReadLevel(file);
    Json item = Item(name, 1, level.facts["title"].c_str(), "");
    item.erase("subtitle");
    for (auto& tag : Vantrel::Testing::Split(level.facts["tags"], ' ')) item["tags"].push_back({{"title", tag}});
    item.update({{"artists", level.facts["artists"]}, {"rating", level.Number("rating")}, {"engine", engine},
        {"cover", AddPicture(Square(scene.image, 540))}, {"bgm", package.AddResource(music.whole)},
        {"preview", package.AddResource(music.preview)}, {"data", AddJson(MakeChart(level))}});
    for (const char* use : {"useSkin", "useEffect", "useParticle"}) item[use] = {{"useDefault", true}};
    Json background = MakeBackground("vantrel-" + name, level.facts["title"].c_str(), scene);
    item["useBackground"] = {{"useDefault", false}, {"item", background}};
    package.AddItem("backgrounds", background);
    package.AddItem("levels", item, level.facts["description"]);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "Usage: make-content FOLDER PACKAGE\n";
        return 2;
    }
    try {
        std::filesystem::path folder = arguments[1], file = arguments[2];
        // The music takes longest, so it is made while the pictures are drawn.
        std::vector<std::filesystem::path> files;
        for (auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            if (entry.path().extension() == ".level") files.push_back(entry.path());
        }
        auto playing = std::async(std::launch::async, [&] {
            return MakeAll(files, [](const std::filesystem::path& level) { return Compress(MakeMusic(ReadLevel(level))); });
        });
        std::vector<std::pair<Game, Json>> games;
        for (Game& game : MakeAll(std::array{MakeRoad, MakePond}, [](Game (*make)()) { return make(); })) {
            Json engine = MakeEngine(game, folder / game.name, file.parent_path());
            package.AddItem("engines", engine, "A sample to play, and to learn from <ja> 遊んで学べるサンプルです");
            for (const char* kind : {"skin", "background", "effect", "particle"})
                package.AddItem(kind + std::string("s"), engine[kind]);
            games.emplace_back(std::move(game), engine);
        }
        auto music = playing.get();
        for (auto& [game, engine] : games) {
            for (auto& [level, scene] : game.levels) {
                auto levelFile = folder / game.name / (level + std::string(".level"));
                AddLevel(levelFile, scene,
                    music[static_cast<size_t>(std::ranges::find(files, levelFile) - files.begin())], engine);
            }
        }

        package.documents["vantrel/package"] = {{"shouldUpdate", false}};
        Json buttons = Json::array();
        for (const char* kind :
            {"post", "playlist", "level", "replay", "skin", "background", "effect", "particle", "engine"}) {
            buttons.push_back({{"type", kind}});
        }
        package.documents["vantrel/info"] = {{"title", "Vantrel Samples <ja> Vantrel サンプル"}, {"buttons", buttons},
            {"configuration", {{"options", Json::array()}}}};
        for (auto& [path, document] : package.documents) LocalizeAll(document);
        std::filesystem::remove(file);
        Files::ZipWriter archive(file);
        for (auto& [path, bytes] : package.Entries()) archive.Add(path, bytes);
        archive.Close();
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}

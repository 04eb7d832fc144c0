// Makes what the sample server offers to newcomers, beside the sample game: make-server FOLDER PACKAGE. The folder has its
// people, songs, posts and so on as texts (tests/content/server); pictures and music are made up here. The result is no
// package to import, since items name others in it (see Content::SampleServer).
#include <iostream>

#include "Composer.h"
#include "Covers.h"
#include "MakeAll.h"
#include "Replay.h"
#include "Scenes.h"
#include "Shades.h"
#include "Texts.h"
#include "draw/Picture.h"
#include "files/Files.h"
#include "files/Gzip.h"
#include "files/Zip.h"
#include "support/Content.h"

using namespace SampleServer;
using Assets::Image;
using Vantrel::Testing::Escape;
using Json = Vantrel::Testing::Json;
namespace Files = Vantrel::Files;

namespace {

constexpr int64_t Day = 86'400'000;

std::filesystem::path folder;
Vantrel::Testing::Content content;

std::string EncodePicture(const Image& image) {
    Vantrel::Draw::Picture picture{image.width, image.height, {}};
    for (int row = image.height - 1; row >= 0; --row) {
        for (int column = 0; column < image.width; ++column) {
            const uint8_t* pixel = &image.pixels[static_cast<size_t>((row * image.width + column) * image.channels)];
            picture.pixels.insert(picture.pixels.end(), {pixel[0], pixel[1], pixel[2], 255});
        }
    }
    return Vantrel::Draw::EncodePng(picture);
}
Json AddPicture(const Image& image) { return content.AddResource(EncodePicture(image)); }

Json Tag(const std::string& title, const char* icon = nullptr) {
    Json tag = {{"title", title}};
    if (icon) tag["icon"] = icon;
    return tag;
}

// ---- People ----

struct Person {
    std::string handle, name;
    std::string FullName() const { return name + "#" + handle; }
};
std::vector<Person> people;

const Person& FindPerson(const std::string& name) {
    auto found = std::ranges::find(people, name, &Person::name);
    if (found == people.end()) throw std::runtime_error("Who is " + name + "?");
    return *found;
}
void SetAuthor(Json& json, const Person& author) { json["author"] = author.FullName(), json["authorUser"] = author.handle; }

void AddPeople() {
    for (auto& row : ReadTable(folder / "people.txt")) {
        people.push_back({row[0], row[1]});
        Json user = {{"name", row[0]}, {"title", row[1]}, {"handle", row[0]}, {"tags", Json::array()}};
        content.AddItem("users", user, row[3]);
        Json& details = content.documents["vantrel/users/" + row[0]];
        details["sections"] = Json::array(
            {{{"itemType", "level"}, {"title", "#LEVEL"}, {"searchValues", "author=" + Escape(people.back().FullName())}}});

        Cells look = Cut(row[2], ' ');
        std::erase(look, "");
        content.documents["users/handle/" + row[0]] = {{"id", "1" + row[0]}, {"handle", row[0]}, {"name", row[1]},
            {"avatarType", "default"}, {"avatarForegroundType", look[0]}, {"avatarForegroundColor", look[1]},
            {"avatarBackgroundType", "default"}, {"avatarBackgroundColor", look[2]}, {"bannerType", "none"},
            {"aboutMe", row[3]}, {"favorites", Json::array()}};
    }
}

// ---- Levels ----

struct Song {
    std::string title, artists, genre;
    int Seed() const { return SeedOf(title); }
    // Calm music is played there, all other on the road.
    bool IsOnPond() const { return std::string_view("FOLK CLASSICAL INSTRUMENTAL INDIE").contains(genre); }
};

std::vector<Song> ReadSongs() {
    std::vector<Song> songs;
    std::string artists, genre;
    for (auto& line : ReadLines(folder / "songs.txt")) {
        if (size_t equals = line.find(" = "); equals != line.npos) {
            artists = line.substr(0, equals), genre = line.substr(equals + 3);
        } else if (!line.empty()) {
            for (auto& title : Cut(line, '/')) songs.push_back({title, artists, genre});
        }
    }
    std::ranges::sort(songs, {}, &Song::Seed);  // as if they had come one by one
    return songs;
}

// One piece of music for each band.
struct Music {
    Content::Level level;
    Json file;
};
std::map<std::string, Music> MakeMusic(const std::vector<Song>& songs) {
    std::map<std::string, std::string> genres;
    for (auto& song : songs) genres[song.artists] = song.genre;
    auto pieces = Content::MakeAll(genres, [](const std::pair<const std::string, std::string>& band) {
        Content::Level level = Compose(band.second, SeedOf(band.first));
        return std::pair(level, Mp3(MakeMusic(level), 112));
    });
    std::map<std::string, Music> music;
    for (auto& [artists, genre] : genres) {
        auto& [level, file] = pieces[music.size()];
        music[artists] = {level, content.AddResource(file)};
    }
    return music;
}

std::string Describe(const Song& song, const std::vector<std::string>& descriptions) {
    std::string text = Choose(descriptions, song.Seed(), 2);
    for (auto& [gap, words] :
        {std::pair<std::string, std::string>("{0}", song.title), {"{1}", song.artists}, {"\\n", "\n"}}) {
        for (size_t at; (at = text.find(gap)) != text.npos;) text.replace(at, gap.size(), words);
    }
    return text;
}

// Some levels have been played by their own authors.
void AddReplay(const Json& level, const Json& chart, bool isOnPond) {
    int seed = SeedOf(level["name"]);
    Json options = {{"options", {1, 6, 1, 0, 1, 1}},
        {"optionNames", {"#SPEED", "#NOTE_SPEED", "#STAGE_SIZE", "#MIRROR", "#EFFECT", "#NOTE_EFFECT"}}};
    Json replay = {{"name", "replay-" + std::to_string(seed)}, {"version", 1}, {"title", level["title"]},
        {"subtitle", "All perfect, no sweat"}, {"author", level["author"]}, {"authorUser", level["authorUser"]},
        {"tags", Json::array({Tag("#PERFECT", "medal")})}, {"level", level["name"]},
        {"data", content.AddResource(Files::Gzip(MakeReplay(chart, seed, isOnPond).dump()))},
        {"configuration", content.AddResource(Files::Gzip(options.dump()))}};
    content.AddItem("replays", replay);
}

// Behind a level lies its cover, out of focus.
Json AddBackground(const Json& level) {
    static const Json data = content.AddResource(Files::Gzip(R"({"fit":"cover","color":"#151b30"})")),
                      configuration = content.AddResource(Files::Gzip(R"({"blur":0.4,"mask":"#0a0c1c90"})"));
    Json background = {{"name", level["name"]}, {"version", 2}, {"title", level["title"]}, {"subtitle", level["artists"]},
        {"author", level["author"]}, {"authorUser", level["authorUser"]}, {"tags", Json::array()},
        {"thumbnail", level["cover"]}, {"image", level["cover"]}, {"data", data}, {"configuration", configuration}};
    content.AddItem("backgrounds", background);
    return background;
}

void AddLevels() {
    auto songs = ReadSongs();
    auto music = MakeMusic(songs);
    auto covers = Content::MakeAll(songs, [](const Song& song) { return EncodePicture(DrawCover(song.genre, song.Seed())); });
    auto descriptions = ReadLines(folder / "descriptions.txt");
    for (size_t i = 0; i < songs.size(); ++i) {
        auto& song = songs[i];
        int seed = song.Seed();
        double chance = Assets::Chance(seed, 5), rating = 1 + std::floor(36 * chance * (0.4 + 0.6 * chance)) / 2;
        auto& [piece, file] = music[song.artists];
        Content::Level notes = piece;
        AddNotes(notes, rating, seed);
        if (song.IsOnPond()) Spread(notes, seed);
        nlohmann::json chart = MakeChart(notes);
        Json level = {{"name", "song-" + std::to_string(seed)}, {"version", 1}, {"rating", rating}, {"title", song.title},
            {"artists", song.artists}, {"tags", {Tag("#" + song.genre), Tag(std::to_string(seed % 400), "heart")}},
            {"engine", song.IsOnPond() ? "vantrel-pond" : "vantrel-road"}, {"cover", content.AddResource(covers[i])}, {"bgm", file},
            {"data", content.AddResource(Files::Gzip(chart.dump()))}};
        if (seed % 3) level["preview"] = file;
        SetAuthor(level, Choose(people, seed, 1));
        for (const char* use : {"useSkin", "useEffect", "useParticle"}) level[use] = {{"useDefault", true}};
        level["useBackground"] = {{"useDefault", false}, {"item", AddBackground(level)}};
        content.AddItem("levels", level, Describe(song, descriptions));
        if (seed % 20 == 0) AddReplay(level, chart, song.IsOnPond());
    }
}

// ---- Playlists and posts ----

void AddPlaylists() {
    const Json& levels = content.documents.at("vantrel/levels/list")["items"];
    for (auto& row : ReadTable(folder / "playlists.txt")) {
        Json songs = Json::array();
        for (auto& title : Cut(row[3], '/')) {
            auto level = std::ranges::find_if(levels, [&](auto& one) { return one["title"] == title; });
            // What is no song here is a level of the sample games, by its name.
            songs.push_back(level == levels.end() ? Json(title) : (*level)["name"]);
        }
        Json playlist = {{"name", "list-" + std::to_string(SeedOf(row[0]))}, {"version", 1}, {"title", row[0]},
            {"subtitle", row[1]}, {"tags", Json::array({Tag(std::to_string(songs.size()), "level")})}, {"levels", songs}};
        SetAuthor(playlist, FindPerson(row[2]));
        content.AddItem("playlists", playlist);
    }
}

void AddPosts() {
    std::vector<std::pair<Cells, std::string>> posts;
    for (auto& line : ReadLines(folder / "posts.txt")) {
        if (line.starts_with("= ")) posts.push_back({Cut(line.substr(2), '|'), ""});
        else if (!posts.empty()) posts.back().second += line + "\n";
    }
    for (auto& [head, text] : posts) {
        int seed = SeedOf(head[0]);
        Json post = {{"name", "post-" + std::to_string(seed)}, {"version", 1}, {"title", head[0]},
            {"time", -1 - std::stoll(head[1]) * Day}, {"tags", Json::array()},
            {"thumbnail", AddPicture(DrawCover(head[3], seed))}};
        SetAuthor(post, FindPerson(head[2]));
        content.AddItem("posts", post, text.substr(0, text.find_last_not_of('\n') + 1));
    }
}

// ---- What people leave ----

Json MakeComments(const std::vector<std::string>& words, int seed, int count) {
    Json comments = Json::array();
    for (int i = 0; i < count; ++i) {
        Json comment = {{"name", "c" + std::to_string(i)}, {"time", -1 - i * Day / 3 - seed % 1000 * 60'000},
            {"content", Choose(words, seed, i + 100)}, {"actions", Json::array()}};
        SetAuthor(comment, Choose(people, seed, i));
        comments.push_back(comment);
    }
    return {{"pageCount", 1}, {"comments", comments}};
}
// The best of each player.
Json MakeRecords(int seed, double best) {
    std::vector<std::pair<double, const Person*>> players;
    for (auto& person : people) players.emplace_back(Assets::Chance(seed + 1, static_cast<int>(players.size())), &person);
    std::ranges::sort(players);
    players.resize(6 + static_cast<size_t>(seed) % (players.size() - 5));
    Json records = Json::array();
    for (auto& [order, player] : players) {
        int i = static_cast<int>(records.size());
        records.push_back({{"name", "r" + std::to_string(i)}, {"rank", std::to_string(i + 1)}, {"player", player->FullName()},
            {"playerUser", player->handle}, {"value", std::to_string(static_cast<int>(best))}});
        best *= 1 - 0.02 * Assets::Chance(seed, i);
    }
    return {{"pageCount", 1}, {"records", records}};
}

// Some items have been talked about a lot; all others share what the "*" stands for.
void AddComments() {
    for (const char* kind : {"levels", "posts", "playlists"}) {
        auto words = ReadLines(folder / (kind == std::string_view("levels") ? "comments.txt" : "replies.txt"));
        std::string start = "vantrel/" + std::string(kind) + "/", end = "/community/comments/list";
        content.documents[start + "*" + end] = MakeComments(words, SeedOf(kind), 4);
        for (auto& item : content.documents.at(start + "list")["items"]) {
            std::string path = start + Escape(item["name"]);
            int seed = SeedOf(path);
            content.documents[path + end] = MakeComments(words, seed, seed % 9 ? seed % 7 : 45);
            content.documents[path]["leaderboards"] = Json::array();
        }
    }
}

void AddRecords() {
    std::string start = "vantrel/levels/";
    auto add = [&](const std::string& path, int seed) {
        content.documents[path + "/leaderboards/*/records/list"] = MakeRecords(seed, 1'000'000);
        content.documents[path + "/leaderboards/combo/records/list"] = MakeRecords(seed + 1, 480);
    };
    add(start + "*", 59);
    for (auto& item : content.documents.at(start + "list")["items"]) {
        std::string path = start + Escape(item["name"]);
        add(path, SeedOf(path));
        Json& details = content.documents[path];
        details["leaderboards"] = {{{"name", "score"}, {"title", "#ARCADE_SCORE"}, {"description", "Sent in after a play."}},
            {{"name", "combo"}, {"title", "#COMBO"}}};
        details["sections"] = {
            {{"itemType", "level"}, {"title", "#SAME_ARTISTS"}, {"searchValues", "artists=" + Escape(item["artists"])}},
            {{"itemType", "level"}, {"title", "#SAME_AUTHOR"}, {"searchValues", "author=" + Escape(item["author"])}}};
    }
}

// ---- Overviews ----

void AddOverviews() {
    Json overviews = Json::parse(Files::Read(folder / "overviews.json"));
    for (auto& [path, own] : overviews.items()) {
        Json& document = content.documents["vantrel/" + path];
        for (auto& [member, value] : own.items()) document[member] = value;
        if (!own.contains("banner")) continue;
        document["banner"] = AddPicture(DrawBanner(own["banner"], SeedOf(path), 1440, 480));
    }
}

// What the maker's hosts publish: looks for the program.
void AddThemes() {
    Json themes = Json::array();
    for (auto& row : ReadTable(folder / "themes.txt")) {
        auto draw = [&](int width, int height) { return DrawBanner(row[2], SeedOf(row[0]), width, height); };
        Json theme = {{"name", row[0]}, {"title", row[1]}};
        Cells colors = Cut(row[3], ' ');
        for (const char* color : {"mainSurface", "mainBackground", "mainBackgroundAltFirst", "mainBackgroundAltSecond",
                 "mainSuccess", "mainWarning", "textNormal", "textDisabled", "buttonNormal", "buttonHighlighted",
                 "buttonPressed", "buttonDisabled"}) {
            theme[color] = colors.at(theme.size() - 2);
        }
        // The first two have backgrounds that come with the program, which knows them by these very bytes.
        bool isNight = row[0] == "000001", isSpring = row[0] == "000002";
        if (isNight || isSpring) {
            theme["background"] = content.AddResource(EncodePng(isNight ? Assets::NightScene() : Assets::SpringScene()));
            theme["thumbnail"] = theme["background"];
        } else {
            theme["background"] = AddPicture(draw(1920, 1080));
            theme["thumbnail"] = AddPicture(draw(480, 270));
        }
        theme["avatar"] = theme["avatarBackground"] = AddPicture(draw(256, 256));
        theme["banner"] = AddPicture(draw(1440, 480));
        theme["multiplayerBanner"] = AddPicture(draw(960, 160));
        themes.push_back(theme);
    }
    content.documents["info.json"] = {{"version", "1.1.5"}, {"themes", themes}};
}

// The first two rows name the languages.
void AddTranslations() {
    auto rows = ReadTable(folder / "translations.txt");
    Json& languages = content.documents["list.json"] = Json::array();
    for (size_t language = 1; language < rows[0].size(); ++language) {
        languages.push_back({{"name", rows[0][language]}, {"title", rows[1][language]}});
        Json& texts = content.documents[rows[0][language] + ".json"] = Json::array();
        for (size_t i = 2; i < rows.size(); ++i) texts.push_back({{"key", rows[i][0]}, {"value", rows[i].at(language)}});
    }
    Json& contributors = content.documents["contributors.json"] = Json::array();
    for (auto& person : people) contributors.push_back(person.name);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "Usage: make-server FOLDER PACKAGE\n";
        return 2;
    }
    try {
        folder = arguments[1];
        AddPeople();
        AddLevels();
        AddPlaylists();
        AddPosts();
        AddComments();
        AddRecords();
        AddOverviews();
        AddThemes();
        AddTranslations();
        std::filesystem::remove(arguments[2]);
        Files::ZipWriter archive(arguments[2]);
        for (auto& [path, bytes] : content.Entries()) archive.Add(path, bytes);
        archive.Close();
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}

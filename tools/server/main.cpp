// Makes what the sample server offers besides the sample games: make-server FOLDER PACKAGE. FOLDER holds its people, songs,
// posts and so on as texts (tests/content/server), and has the sample games beside it; pictures and music are made up here.
// The result cannot be imported as a package: its items refer to others only by name, and for those of the sample games,
// which are in a package of their own, it holds only what people left there, such as comments (see Content::SampleServer).
#include <iostream>
#include <set>

#include "Composer.h"
#include "Covers.h"
#include "Languages.h"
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
using Content::Localize;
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

// Chooses a line that this person may have written. Some lines belong to one person, as in "Theo | Ganz in Ruhe".
std::string Quote(const std::vector<std::string>& lines, const std::string& name, int seed) {
    std::vector<std::string> ownLines;
    for (auto& line : lines) {
        Cells cells = Split(line, '|');
        if (cells.size() == 1 || cells[0] == name) ownLines.push_back(cells.back());
    }
    return Choose(ownLines, seed, 2);
}

void AddPeople() {
    for (auto& row : ReadTable(folder / "people.txt")) {
        people.push_back({row[0], row[1]});
        Json user = {{"name", row[0]}, {"title", row[1]}, {"handle", row[0]}, {"tags", Json::array()}};
        content.AddItem("users", user, row[3]);
        Json& details = content.documents["vantrel/users/" + row[0]];
        std::string byPerson = "author=" + Escape(people.back().FullName());
        details["sections"] = {{{"itemType", "level"}, {"title", Localize("Levels <ja> レベル")}, {"searchValues", byPerson}},
            {{"itemType", "replay"}, {"title", Localize("Replays <ja> リプレイ")}, {"searchValues", byPerson}}};

        Cells look = Split(row[2], ' ');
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
    // Calm music belongs to the pond, all other to the road.
    bool IsOnPond() const { return std::string_view("FOLK CLASSICAL INSTRUMENTAL INDIE").contains(genre); }
};

std::vector<Song> ReadSongs() {
    std::vector<Song> songs;
    std::string artists, genre;
    for (auto& line : ReadLines(folder / "songs.txt")) {
        if (size_t equals = line.find(" = "); equals != line.npos) {
            artists = line.substr(0, equals), genre = line.substr(equals + 3);
        } else if (!line.empty()) {
            for (auto& title : Split(line, '/')) songs.push_back({title, artists, genre});
        }
    }
    std::ranges::sort(songs, {}, &Song::Seed);  // a random order, as if they had come one by one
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

std::string Describe(const Song& song, std::string text) {
    for (auto& [gap, words] :
        {std::pair<std::string, std::string>("{0}", song.title), {"{1}", song.artists}, {"\\n", "\n"}}) {
        for (size_t at; (at = text.find(gap)) != text.npos;) text.replace(at, gap.size(), words);
    }
    return text;
}

// A level's background is its cover, out of focus.
Json AddBackground(const Json& level) {
    static const Json data = content.AddResource(Files::Gzip(R"({"fit":"cover","color":"#151b30"})")),
                      configuration = content.AddResource(Files::Gzip(R"({"blur":0.4,"mask":"#0a0c1c90"})"));
    Json background = {{"name", level["name"]}, {"version", 2}, {"title", level["title"]}, {"subtitle", level["artists"]},
        {"author", level["author"]}, {"authorUser", level["authorUser"]}, {"tags", Json::array()},
        {"thumbnail", level["cover"]}, {"image", level["cover"]}, {"data", data}, {"configuration", configuration}};
    content.AddItem("backgrounds", background);
    return background;
}

// A level for which people have left records and replays.
struct PlayedLevel {
    Json level;
    nlohmann::json chart;
    bool isOnPond;
};
std::vector<PlayedLevel> playedLevels;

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
        if (song.IsOnPond()) SpreadOverRows(notes, seed);
        nlohmann::json chart = MakeChart(notes);
        Json level = {{"name", "song-" + std::to_string(seed)}, {"version", 1}, {"rating", rating}, {"title", song.title},
            {"artists", song.artists}, {"tags", {Tag("#" + song.genre), Tag(std::to_string(seed % 400), "heart")}},
            {"engine", song.IsOnPond() ? "vantrel-pond" : "vantrel-road"}, {"cover", content.AddResource(covers[i])}, {"bgm", file},
            {"data", content.AddResource(Files::Gzip(chart.dump()))}};
        if (seed % 3) level["preview"] = file;
        const Person& author = Choose(people, seed, 1);
        SetAuthor(level, author);
        for (const char* use : {"useSkin", "useEffect", "useParticle"}) level[use] = {{"useDefault", true}};
        level["useBackground"] = {{"useDefault", false}, {"item", AddBackground(level)}};
        content.AddItem("levels", level, Describe(song, Quote(descriptions, author.name, seed)));
        playedLevels.push_back({level, chart, song.IsOnPond()});
    }
}

// Adds the sample games' levels to those played. They are in a package of their own, and named after their files.
void FindSampleLevels() {
    std::set<std::filesystem::path> files;  // in the same order everywhere
    for (auto& file : std::filesystem::recursive_directory_iterator(folder.parent_path() / "games")) files.insert(file.path());
    for (auto& file : files) {
        if (file.extension() != ".level") continue;
        Content::Level level = Content::ReadLevel(file);
        Json item = {{"name", file.stem()}, {"title", level.facts["title"]}, {"artists", level.facts["artists"]},
            {"author", "Vantrel"}};
        playedLevels.push_back({item, MakeChart(level), file.parent_path().filename() == "pond"});
    }
}

// ---- Playlists and posts ----

void AddPlaylists() {
    const Json& levels = content.documents.at("vantrel/levels/list")["items"];
    for (auto& row : ReadTable(folder / "playlists.txt")) {
        Json songs = Json::array();
        for (auto& title : Split(row[4], '/')) {
            auto level = std::ranges::find_if(levels, [&](auto& one) { return one["title"] == title; });
            // If it is no song's title, it is the name of one of the sample games' levels.
            songs.push_back(level == levels.end() ? Json(title) : (*level)["name"]);
        }
        Json playlist = {{"name", "list-" + std::to_string(SeedOf(row[0]))}, {"version", 1}, {"title", row[0]},
            {"subtitle", row[1]}, {"tags", Json::array({Tag(std::to_string(songs.size()), "level")})}, {"levels", songs}};
        SetAuthor(playlist, FindPerson(row[2]));
        content.AddItem("playlists", playlist, row[3]);
    }
}

void AddPosts() {
    for (auto& [title, lines] : ReadParts(folder / "posts.txt")) {
        Cells head = Split(title, '|');
        int seed = SeedOf(head[0]);
        std::string text;
        for (auto& line : lines) text += (text.empty() ? "" : "\n") + Localize(line);
        Json post = {{"name", head.size() > 4 ? head[4] : "post-" + std::to_string(seed)}, {"version", 1},
            {"title", Localize(head[0])}, {"time", -std::stoll(head[1]) * Day - seed % Day}, {"tags", Json::array()},
            {"thumbnail", AddPicture(DrawCover(head[3], seed))}};
        SetAuthor(post, FindPerson(head[2]));
        content.AddItem("posts", post, text);
    }
}

// ---- Comments, records and replays ----

// Always gives the same order for the same seed.
template <class T> std::vector<T> Shuffle(std::vector<T> items, int seed) {
    std::vector<std::pair<double, T>> order;
    for (auto& item : items) order.emplace_back(Assets::Chance(seed, static_cast<int>(order.size())), item);
    std::ranges::sort(order, {}, [](auto& entry) { return entry.first; });
    std::ranges::copy(order | std::views::values, items.begin());
    return items;
}

// Spreads the comments over some days, the newest first. The item's own author writes none.
Json MakeComments(const std::vector<std::string>& lines, int seed, int64_t days, const std::string& author = "") {
    auto writers = Shuffle(people, seed + 1);
    Json comments = Json::array();
    for (size_t i = 0; i < lines.size(); ++i) {
        Cells cells = Split(lines[i], '|');
        const Person& writer = cells.size() > 1 ? FindPerson(cells[0]) : writers[i % writers.size()];
        if (writer.FullName() == author) continue;
        int64_t step = days * Day / (std::ssize(lines) + 1), place = static_cast<int64_t>(i);
        Json comment = {{"name", "c" + std::to_string(i)}, {"time", -1 - place * step - (seed + place * 7919) % step},
            {"content", cells.back()}, {"actions", Json::array()}};
        SetAuthor(comment, writer);
        comments.push_back(comment);
    }
    return {{"pageCount", 1}, {"comments", comments}};
}

void AddComments() {
    std::string listPath = "/community/comments/list";
    content.documents["vantrel/*/*" + listPath] = MakeComments({}, 0, 0);  // by default, there are none yet
    for (auto& [place, words] : ReadParts(folder / "comments.txt")) {
        std::string start = "vantrel/" + place;
        if (place.contains('/')) {
            content.documents[start + listPath] = MakeComments(words, SeedOf(place), 9);
            continue;
        }
        for (auto& item : content.documents.at(start + "/list")["items"]) {
            std::string path = start + "/" + Escape(item["name"]);
            int seed = SeedOf(path);
            auto some = Shuffle(words, seed);
            if (seed % 9) some.resize(static_cast<size_t>(seed) % 7);
            int64_t days = item.contains("time") ? -item["time"].get<int64_t>() / Day : 20;
            content.documents[path + listPath] = MakeComments(some, seed, days, item.value("author", ""));
        }
    }
}

// One record for each player. Each is below the one before by at most the share `gap`, so that newcomers can get among them.
Json MakeRecords(const std::vector<Person>& players, int seed, double best, double gap) {
    Json records = Json::array();
    for (auto& player : players) {
        int i = static_cast<int>(records.size());
        records.push_back({{"name", "r" + std::to_string(i)}, {"rank", std::to_string(i + 1)}, {"player", player.FullName()},
            {"playerUser", player.handle}, {"value", std::to_string(static_cast<int>(best))}});
        best *= 1 - gap * Assets::Chance(seed, i);
    }
    return {{"pageCount", 1}, {"records", records}};
}

// Adds a replay by the player who leads the level's leaderboard, and so has hit every note.
Json AddReplay(const PlayedLevel& played, const Person& player, int seed) {
    static const auto words = ReadLines(folder / "replays.txt");
    const Json options = {{"options", {1, 6, 1, 0, 1, 1}},
        {"optionNames", {"#SPEED", "#NOTE_SPEED", "#STAGE_SIZE", "#MIRROR", "#EFFECT", "#NOTE_EFFECT"}}};
    Json replay = {{"name", "replay-" + std::to_string(seed)}, {"version", 1}, {"title", played.level["title"]},
        {"subtitle", Quote(words, player.name, seed)}, {"tags", Json::array({Tag("#PERFECT", "medal")})},
        {"level", played.level["name"]},
        {"data", content.AddResource(Files::Gzip(MakeReplay(played.chart, seed, played.isOnPond).dump()))},
        {"configuration", content.AddResource(Files::Gzip(options.dump()))}};
    SetAuthor(replay, player);
    content.AddItem("replays", replay);
    return replay;
}

void AddRecords() {
    for (auto& played : playedLevels) {
        std::string path = "vantrel/levels/" + Escape(played.level["name"]), boards = path + "/leaderboards/";
        int seed = SeedOf(path);
        auto players = Shuffle(people, seed + 2);
        players.resize(6 + static_cast<size_t>(seed) % (players.size() - 5));
        auto notes = std::ranges::count_if(played.chart["entities"], [](auto& entity) { return entity.contains("name"); });
        content.documents[boards + "score/records/list"] = MakeRecords(players, seed, 1'000'000, 0.1);
        content.documents[boards + "combo/records/list"] = MakeRecords(players, seed + 1, static_cast<double>(notes), 0.4);
        content.documents[boards + "*/records/r0"] = {{"replays", Json::array({AddReplay(played, players[0], seed)})}};

        Json& details = content.documents[path];
        details["leaderboards"] = {
            {{"name", "score"}, {"title", "#ARCADE_SCORE"},
                {"description", Localize("Sent in after a play. <ja> プレイのあとに送信されたスコアです。")}},
            {{"name", "combo"}, {"title", "#COMBO"}}};
        std::string artists = played.level["artists"], author = played.level["author"];
        Json& sections = details["sections"] = Json::array(
            {{{"itemType", "level"}, {"title", "#SAME_ARTISTS"}, {"searchValues", "artists=" + Escape(artists)}}});
        if (author == artists) continue;
        sections.push_back({{"itemType", "level"}, {"title", "#SAME_AUTHOR"}, {"searchValues", "author=" + Escape(author)}});
    }
}

// ---- Overviews ----

// Every kind of items can be searched, and shows what is new.
void AddOverviews() {
    Json overviews = Json::parse(Files::Read(folder / "overviews.json"));
    Content::LocalizeAll(overviews);
    for (auto& [path, added] : overviews.items()) {
        Json& document = content.documents["vantrel/" + path];
        if (path.ends_with("s/info")) {
            Json newest = {{"itemType", path.substr(0, path.size() - 6)}, {"title", "#NEWEST"}, {"searchValues", ""}};
            document = {{"searches", Json::array()}, {"sections", Json::array({newest})}};
        }
        document.update(added);
        if (added.contains("banner")) document["banner"] = AddPicture(DrawBanner(added["banner"], SeedOf(path), 1440, 480));
    }
}

// Adds the themes for the program that its maker's hosts publish.
void AddThemes() {
    Json themes = Json::array();
    for (auto& row : ReadTable(folder / "themes.txt")) {
        auto draw = [&](int width, int height) { return DrawBanner(row[2], SeedOf(row[0]), width, height); };
        Json theme = {{"name", row[0]}, {"title", row[1]}};
        Cells colors = Split(row[3], ' ');
        for (const char* color : {"mainSurface", "mainBackground", "mainBackgroundAltFirst", "mainBackgroundAltSecond",
                 "mainSuccess", "mainWarning", "textNormal", "textDisabled", "buttonNormal", "buttonHighlighted",
                 "buttonPressed", "buttonDisabled"}) {
            theme[color] = colors.at(theme.size() - 2);
        }
        // The backgrounds of the first two are packaged with the program, which finds them by the hash of these very bytes.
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

void AddContributors() {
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
        FindSampleLevels();
        AddLevels();
        AddPlaylists();
        AddPosts();
        AddRecords();
        AddComments();
        AddOverviews();
        AddThemes();
        AddContributors();
        std::filesystem::remove(arguments[2]);
        Files::ZipWriter archive(arguments[2]);
        for (auto& [path, bytes] : content.Entries()) archive.Add(path, bytes);
        archive.Close();
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}

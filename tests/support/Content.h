// The content that a server offers: JSON documents by path, and resources by hash. A package file is a zip archive of the
// same content.
//
//     Content content;
//     content.AddItem("levels", content.MakeItem("levels", "a"), "A description");
//     ContentServer server(content);
#pragma once
#include <functional>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

namespace Vantrel::Testing {

using Json = nlohmann::ordered_json;

// Kept as it is stored in a package. Bytes() decompresses it on demand.
struct Resource {
    std::string stored;
    size_t size = 0;  // of the uncompressed bytes; 0 if `stored` is not compressed

    std::string Bytes() const;
};

struct Content {
    // By path, without the leading "/". Names in a path are percent-encoded; a "*" matches any name.
    std::map<std::string, Json> documents;
    std::map<std::string, Resource> resources;  // by hash

    static Content FromPackage(const std::string& file);
    // One item of each kind, with resources of a few bytes, and a leaderboard.
    static Content Sample();
    // The sample games on a server with many levels, users, comments and replays. Reads the packages that the build puts
    // beside the program.
    static Content SampleServer();
    // All documents and resources as the entries of a package file: bytes by name.
    std::map<std::string, std::string> Entries() const;

    // Returns the reference to it, {"hash":...,"url":...}.
    Json AddResource(const std::string& bytes);
    // `kind` is the word in paths, such as "levels". Adds the item to its kind's list and overview, and creates its details.
    void AddItem(const std::string& kind, const Json& item, const std::string& description = "");
    // A minimal valid item, including the items that it contains, such as a level's engine.
    Json MakeItem(const std::string& kind, const std::string& name);

    const Json* Find(const std::string& path) const;
    Json& Edit(const std::string& path);  // if only a "*" matches the path, it first gets its own copy

    // Documents written by hand may give only the name of an item, such as {"engine":"vantrel-road"}, and a time as a
    // negative offset from now. Replaces these by the whole items and the actual times.
    void Complete();

    // Goes through all objects of all documents, outer ones first.
    void ForEach(const std::function<void(Json&)>& change);
    // Sets the address as the source of all items, including those within other items.
    void SetSource(const std::string& address);
    // Removes the hashes from all references, so that only their URLs are left.
    void ForgetHashes();
};

std::string HashOf(const std::string& bytes);
std::string Escape(const std::string& name);  // percent-encodes it for a path
int64_t Now();  // in milliseconds since 1970
std::vector<std::string> Split(const std::string& text, char mark);
// Compares the pieces between the slashes. A "*" in the pattern matches any piece.
bool Matches(const std::string& pattern, const std::string& path);

}  // namespace Vantrel::Testing

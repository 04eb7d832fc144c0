// What a server has to offer: documents and resources, each under the path that a client asks for. A package file is the
// same, packed.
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

// As a package has it: unpacked only when somebody asks.
struct Resource {
    std::string stored;
    size_t size = 0;  // of what it unpacks to, if it is packed

    std::string Bytes() const;
};

struct Content {
    // By path, without the leading "/". Names in a path are escaped; a "*" stands for any.
    std::map<std::string, Json> documents;
    std::map<std::string, Resource> resources;  // by hash

    static Content FromPackage(const std::string& file);
    // One item of each kind, with resources of a few bytes, and a leaderboard.
    static Content Sample();
    // The sample game on a server with many levels, people and all that they leave there. The build makes the packages.
    static Content SampleServer();
    // What a package holds, by the names of its entries.
    std::map<std::string, std::string> Entries() const;

    // Gives the reference, {"hash":...,"url":...}.
    Json AddResource(const std::string& bytes);
    // `kind` is the path's word, such as "levels". The item joins the kind's list and gets its details.
    void AddItem(const std::string& kind, const Json& item, const std::string& description = "");
    // The smallest complete item, with whatever it contains.
    Json MakeItem(const std::string& kind, const std::string& name);

    const Json* Find(const std::string& path) const;
    Json& Edit(const std::string& path);  // one that a "*" stands for gets a document of its own

    // In documents that people write, an item may stand as its name, such as {"engine":"vantrel-road"}, and a time before
    // 1970 says how long ago something was. This puts in the items and the times.
    void Complete();

    // Goes through all objects of all documents, outer ones first.
    void ForEach(const std::function<void(Json&)>& change);
    // Items, inner ones too, name the server that they come from.
    void SetSource(const std::string& address);
    // References keep their addresses only.
    void ForgetHashes();
};

std::string HashOf(const std::string& bytes);
std::string Escape(const std::string& name);  // as in a path
std::string Gunzip(const std::string& packed);
int64_t Now();  // in milliseconds since 1970
std::vector<std::string> Split(const std::string& text, char mark);
// Whether the path has the pattern's pieces, of which "*" stands for any.
bool Matches(const std::string& pattern, const std::string& path);

}  // namespace Vantrel::Testing

// What members contribute to a server: new items, likes, comments and results. Each begins with a submitted form. If the
// form names files that the server lacks, it asks for them, and acts only after they are uploaded.
#pragma once
#include <filesystem>
#include <set>

#include "support/Content.h"
#include "support/LocalServer.h"

namespace Vantrel::Testing {

struct Visit {
    const Request& request;
    std::vector<std::string> pieces;  // of the path: "levels", "a%20b", "community", "info"
    Json member;                      // the profile of the signed-in user, or null

    std::string Name() const;  // "Ann#0042"
};

class Members {
public:
    explicit Members(Content& content) : content_(content) {}

    // New items name this server as their source.
    void SetSource(const std::string& address) { source_ = address; }
    // Repeats the contributions that are recorded in this folder, and records all later ones there.
    void KeepIn(const std::filesystem::path& folder);

    Answer Submit(const Visit& visit);
    Answer Upload(const Visit& visit);
    // Adds the forms that the visitor may submit for the document's item or comments.
    void OfferForms(Json& document, const Visit& visit) const;

private:
    struct Deed {
        std::vector<std::string> pieces;
        std::string member;
        std::map<std::string, std::string> values;  // of the form
        Json replay;
        int64_t time;
        std::vector<std::string> hashes;  // of the files still to be uploaded

        std::string Item() const { return "vantrel/" + pieces[0] + "/" + pieces[1]; }
    };
    Json Finish(const Deed& deed);
    // Each returns what the client should do next, such as {"shouldUpdateItem":true}.
    Json Do(const Deed& deed);
    Json Create(const Deed& deed);
    Json ActOnItem(const Deed& deed);
    Json Comment(const Deed& deed);
    Json ActOnComment(const Deed& deed);
    Json AddResult(const Deed& deed);

    void RemoveFromLists(const std::string& name);
    void EnterNextBest(const Json& deleted);
    bool EnterBoards(const Json& replay);
    void AddRecord(const std::string& path, const Json& replay, int value);

    // Changes the item in all documents that contain it.
    void ChangeItem(const std::string& name, const std::function<void(Json&)>& change);

    Content& content_;
    std::string source_;
    std::filesystem::path folder_;
    std::map<std::string, Deed> waitingDeeds_;            // by the upload's key
    std::map<std::string, std::set<std::string>> likes_;  // names of the members who like an item, by its path
    int keyCount_ = 0, nameCount_ = 0;
};

}  // namespace Vantrel::Testing

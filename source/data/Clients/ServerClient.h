// One source of items: a server on the web (CustomServerClient.h), a collection of the user, or a package file. Screens speak
// to it and to nothing else; all three answer in the same records.
//
//     auto details = co_await client->GetDetails(level, config);
//     auto cover = co_await client->Get(Resources::LevelCover, level, config);
//
// The RequestConfig is the asking screen's: its loading text and progress tell how the call goes. With a router, a failure
// is shown there, and the user may try again before it reaches the caller; without one it comes at once. What a source does
// not offer fails in the call itself, with NotSupported, before there is a task.
#pragma once
#include "Clients/ItemResources.h"
#include "Core/Server/ServerInfo.h"
#include "Core/Server/ServerItemActions.h"
#include "Core/Server/ServerItemCommunity.h"
#include "Core/Server/ServerItems.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "Web/WebUtils.h"
#include "base/Workers.h"
#include "draw/Texture.h"
#include "files/Zip.h"
#include "web/Uri.h"

namespace Vantrel::Clients {

struct NotSupported : Error {
    NotSupported() : Error("Not supported") {}
};

// An item that a call is about: any item's record, or what is known of one that has not been fetched. Messages name its
// title, which may be the key of a text.
struct ItemTarget {
    Core::ItemType kind;
    String name, title;
    Shared<Core::IItem> item;

    ItemTarget(Core::ItemType itemKind, String itemName, String itemTitle)
        : kind(itemKind), name(std::move(itemName)), title(std::move(itemTitle)) {}
    template <std::derived_from<Core::IItem> T> ItemTarget(const Shared<T>& known)
        : kind(known->GetType()), name(known->Name()), title(known->Title()), item(known) {}
};

// A page of a list, from 0. Lists without an end are walked by the cursor that the page before has given; an empty one counts.
struct Page {
    int32_t number = 0;
    String cursor;
};

using Queries = OrderedMap<String, String>;

// What a server wants after an action, from its answer: the files of these hashes, under this key. Nothing when there are none.
struct WantedFiles {
    String key;
    Array<String> hashes;
};

class ServerClient : public Owner {
public:
    // The title that the user or the source's own record gives, and the one that stands in for a blank one.
    ServerClient(String base, String fallback) : baseTitle(std::move(base)), fallbackTitle(std::move(fallback)) {}

    // ---- Which source this is ----

    String baseTitle, fallbackTitle;
    String Title() const;
    // Null for a package.
    virtual Shared<Core::VL> GetVL() const = 0;
    bool IsCustomServer() const;
    // Whose words tell what it does: I18n::ForSource(client->GetTexts(), kind, ...).
    I18n::Source GetTexts() const;

    // ---- What it tells of itself and its items ----

    using Config = Web::RequestConfig;

    virtual Task<Shared<Core::Server::ServerInfo>> GetServerInfo(Config config);
    // The page of a kind of items; a type names one of several that a server may have, null its main one.
    virtual Task<Shared<Core::Server::ServerItemInfo>> GetInfo(Core::ItemType kind, String type, Config config);
    virtual Task<Shared<Core::Server::ServerItemList>> GetList(Core::ItemType kind, Queries queries, Page page, Config config);
    virtual Task<Shared<Core::Server::ServerItemDetails>> GetDetails(ItemTarget item, Config config);

    // ---- What players do there ----
    // Each action has two steps: its answer names the files that the source wants, and the upload sends them.

    using Form = Core::Server::ServerFormData;

    virtual Task<Shared<Core::Server::ServerCreateItem::Response>> Create(Core::ItemType kind, Form data, Config config);
    virtual Task<Shared<Core::Server::ServerUploadItem::Response>> Upload(
        Core::ItemType kind, Form data, WantedFiles wanted, Config config);

    virtual Task<Shared<Core::Server::ServerSubmitItemAction::Response>> SubmitAction(ItemTarget item, Form data, Config config);
    virtual Task<Shared<Core::Server::ServerUploadItemAction::Response>> UploadAction(
        ItemTarget item, Form data, WantedFiles wanted, Config config);

    // ---- What players say about an item ----
    // An action is on the comment of this name, or on the whole community when it is null.

    virtual Task<Shared<Core::Server::ServerItemCommunityInfo>> GetCommunityInfo(ItemTarget item, Config config);
    virtual Task<Shared<Core::Server::ServerItemCommunityCommentList>> GetCommunityCommentList(
        ItemTarget item, Page page, Config config);
    virtual Task<Shared<Core::Server::ServerSubmitItemCommunityAction::Response>> SubmitCommunityAction(
        ItemTarget item, String comment, Form data, Config config);
    virtual Task<Shared<Core::Server::ServerUploadItemCommunityAction::Response>> UploadCommunityAction(
        ItemTarget item, String comment, Form data, WantedFiles wanted, Config config);

    // ---- How they have played it ----

    virtual Task<Shared<Core::Server::ServerItemLeaderboardDetails>> GetLeaderboardDetails(
        ItemTarget item, String leaderboard, Config config);
    virtual Task<Shared<Core::Server::ServerItemLeaderboardRecordList>> GetLeaderboardRecordList(
        ItemTarget item, String leaderboard, Page page, Config config);
    virtual Task<Shared<Core::Server::ServerItemLeaderboardRecordDetails>> GetLeaderboardRecordDetails(
        ItemTarget item, String leaderboard, String record, Config config);

    // ---- Files of items ----

    // What is in the file (ItemResources.h): a texture, an archive, a document, or numbers. Null, or no numbers, when the
    // item may lack it and does.
    template <class Item, class Content>
    auto Get(const ResourceOf<Item, Content>& resource, std::type_identity_t<Shared<Item>> item, Config config) {
        auto fetch = [=, client = Handle(this), vrl = resource.In(*item)] {
            return client->template Fetch<Content>(vrl, config.progress, config.token);
        };
        return Run(Describe(resource, *item), std::function(fetch), config);
    }
    // Leaves the file in the repository, and gives a reference by its hash alone; null as above.
    Task<Shared<Core::Vrl>> GetVrl(const Resource& resource, Shared<Core::IItem> item, Config config);

    // The picture that stands for an item, which may be that of a level within it; null for none.
    Task<Handle<Draw::Texture>> GetThumbnail(Shared<Core::IItem> item, Config config);
    // The picture that the source's info or the page of a kind names; null for none.
    Task<Handle<Draw::Texture>> GetServerBanner(Shared<Core::Vrl> banner, Config config);
    Task<Shared<Core::Vrl>> GetServerBannerVrl(Shared<Core::Vrl> banner, Config config);

    // Fails when this program cannot use the item.
    Task<> CheckCompatibility(Shared<Core::IItem> item, Config config);

    // ---- How each source fetches a file ----
    // These show nothing. A package has GetVrl alone: its files are used from the repository.

    // Where a file is. A server may write its own addresses without their beginning.
    virtual Core::RL ToRL(const Core::Vrl& vrl) const { return {vrl.hash, vrl.url}; }
    virtual Task<Handle<Draw::Texture>> GetTexture2D(
        Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);
    virtual Task<std::shared_ptr<const Files::ZipReader>> GetZip(
        Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);
    virtual Task<Bytes> GetBinary(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);  // unpacked
    virtual Task<Shared<Core::Vrl>> GetVrl(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);

protected:
    // The words for a task on something whose title may be the key of a text.
    static Web::WebUtils::TaskTexts TextsOf(const I18n::TaskI18n& task, const String& title);

private:
    // The words for a file that is fetched, unless there is none.
    struct FetchTexts {
        bool isAbsent;
        Web::WebUtils::TaskTexts texts;
    };
    FetchTexts Describe(const Resource& resource, const Core::IItem& item) const;
    FetchTexts DescribeBanner(const Shared<Core::Vrl>& banner) const;
    template <class T> Task<T> Run(FetchTexts fetched, std::function<Task<T>()> fetch, Config config) {
        if (fetched.isAbsent) co_return T();
        co_return co_await Web::WebUtils::RunTask<T>(fetched.texts, config, fetch);
    }

    template <class Content> auto Fetch(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) {
        Core::RL place = ToRL(*vrl);
        return NameForLog(FetchFile<Content>(vrl, progress, token), place.url.IsNullOrEmpty() ? place.hash : place.url);
    }
    // What makes no sense is only known by the file that it was in.
    template <class T> static Task<T> NameForLog(Task<T> file, String place) {
        try {
            co_return co_await file;
        } catch (Error& error) {
            if (error.subject.empty()) error.subject = Web::ForLog(place.ViewOrEmpty());
            throw;
        }
    }
    template <class Content> auto FetchFile(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) {
        if constexpr (std::same_as<Content, Picture>) return GetTexture2D(vrl, progress, token);
        else if constexpr (std::same_as<Content, Sounds>) return GetZip(vrl, progress, token);
        else if constexpr (std::same_as<Content, Numbers>) return ReadNumbers(GetBinary(vrl, progress, token));
        else return ReadDocument<Content>(GetBinary(vrl, progress, token), token);
    }
    static Task<std::vector<float>> ReadNumbers(Task<Bytes> file);
    // Large documents do not hold up a frame.
    template <class T> static Task<Shared<T>> ReadDocument(Task<Bytes> file, CancellationToken token) {
        Bytes bytes = co_await file;
        auto document = co_await RunOnWorker([bytes] { return Validator::Validate(Json::Deserialize<T>(bytes)); });
        token.ThrowIfCancelled();
        co_return document;
    }
};

}  // namespace Vantrel::Clients

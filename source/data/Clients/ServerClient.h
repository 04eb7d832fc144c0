// One source of items: a server on the web (CustomServerClient.h), one of the user's collections, or a package file. Screens
// use no other way to get items, and all three answer with the same records.
//
//     auto details = co_await client->GetDetails(level, config);
//     auto cover = co_await client->Get(Resources::LevelCover, level, config);
//
// The RequestConfig comes from the calling screen, whose loading text and progress show how the call goes. With a router, a
// failure is shown there first, and the user may retry before the caller gets it; without one, the caller gets it at once. A
// call that the source does not support throws NotSupported itself, instead of returning a task that fails.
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

// The item that a call is about: its record, or only its name and title if it has not been fetched yet. Messages show the
// title, which may be a text key.
struct ItemTarget {
    Core::ItemType kind;
    String name, title;
    Shared<Core::IItem> item;

    ItemTarget(Core::ItemType itemKind, String itemName, String itemTitle)
        : kind(itemKind), name(std::move(itemName)), title(std::move(itemTitle)) {}
    template <std::derived_from<Core::IItem> T> ItemTarget(const Shared<T>& known)
        : kind(known->GetType()), name(known->Name()), title(known->Title()), item(known) {}
};

// A page of a list, counted from 0. A list without an end is read with cursors instead: each page brings the one for the
// next. An empty cursor is valid; if it is null, the number counts.
struct Page {
    int32_t number = 0;
    String cursor;
};

using Queries = OrderedMap<String, String>;

// The files that a server's answer to an action asks for, by their hashes, and the key to send with them. Without hashes
// there is nothing to upload.
struct WantedFiles {
    String key;
    Array<String> hashes;
};

class ServerClient : public Owner {
public:
    // `base` is the title that the user or the source's own record gives; `fallback` is shown if that is blank.
    ServerClient(String base, String fallback) : baseTitle(std::move(base)), fallbackTitle(std::move(fallback)) {}

    // ---- Which source this is ----

    String baseTitle, fallbackTitle;
    String Title() const;
    // Null for a package.
    virtual Shared<Core::VL> GetVL() const = 0;
    bool IsCustomServer() const;
    // Which texts describe what this source does: I18n::ForSource(client->GetTextSource(), kind, ...).
    I18n::Source GetTextSource() const;

    // ---- Information about the source and its items ----

    using Config = Web::RequestConfig;

    virtual Task<Shared<Core::Server::ServerInfo>> GetServerInfo(Config config);
    // The page for a kind of items. A server may have several for one kind: `type` names one of them, null the main one.
    virtual Task<Shared<Core::Server::ServerItemInfo>> GetInfo(Core::ItemType kind, String type, Config config);
    virtual Task<Shared<Core::Server::ServerItemList>> GetList(Core::ItemType kind, Queries queries, Page page, Config config);
    virtual Task<Shared<Core::Server::ServerItemDetails>> GetDetails(ItemTarget item, Config config);

    // ---- Actions ----
    // Each action has two steps: the answer to the first names the files that the source wants, and the second uploads them.

    using Form = Core::Server::ServerFormData;

    virtual Task<Shared<Core::Server::ServerCreateItem::Response>> Create(Core::ItemType kind, Form data, Config config);
    virtual Task<Shared<Core::Server::ServerUploadItem::Response>> Upload(
        Core::ItemType kind, Form data, WantedFiles wanted, Config config);

    virtual Task<Shared<Core::Server::ServerSubmitItemAction::Response>> SubmitAction(ItemTarget item, Form data, Config config);
    virtual Task<Shared<Core::Server::ServerUploadItemAction::Response>> UploadAction(
        ItemTarget item, Form data, WantedFiles wanted, Config config);

    // ---- Community: comments on an item ----
    // `comment` names the comment that an action applies to; null stands for the whole community.

    virtual Task<Shared<Core::Server::ServerItemCommunityInfo>> GetCommunityInfo(ItemTarget item, Config config);
    virtual Task<Shared<Core::Server::ServerItemCommunityCommentList>> GetCommunityCommentList(
        ItemTarget item, Page page, Config config);
    virtual Task<Shared<Core::Server::ServerSubmitItemCommunityAction::Response>> SubmitCommunityAction(
        ItemTarget item, String comment, Form data, Config config);
    virtual Task<Shared<Core::Server::ServerUploadItemCommunityAction::Response>> UploadCommunityAction(
        ItemTarget item, String comment, Form data, WantedFiles wanted, Config config);

    // ---- Leaderboards ----

    virtual Task<Shared<Core::Server::ServerItemLeaderboardDetails>> GetLeaderboardDetails(
        ItemTarget item, String leaderboard, Config config);
    virtual Task<Shared<Core::Server::ServerItemLeaderboardRecordList>> GetLeaderboardRecordList(
        ItemTarget item, String leaderboard, Page page, Config config);
    virtual Task<Shared<Core::Server::ServerItemLeaderboardRecordDetails>> GetLeaderboardRecordDetails(
        ItemTarget item, String leaderboard, String record, Config config);

    // ---- Files of items ----

    // Fetches a file and returns its content (ItemResources.h): a texture, an archive, a document or numbers. Returns null,
    // or no numbers, if the file is optional and the item has none.
    template <class Item, class Content>
    auto Get(const ResourceOf<Item, Content>& resource, std::type_identity_t<Shared<Item>> item, Config config) {
        auto fetch = [=, client = Handle(this), vrl = resource.In(*item)] {
            return client->template Fetch<Content>(vrl, config.progress, config.token);
        };
        return RunUnlessAbsent(DescribeFile(resource, *item), std::function(fetch), config);
    }
    // Puts the file into the repository, and returns a reference by its hash alone; null as above.
    Task<Shared<Core::Vrl>> GetVrl(const Resource& resource, Shared<Core::IItem> item, Config config);

    // The item's thumbnail, which may be that of a level within it; null for none.
    Task<Handle<Draw::Texture>> GetThumbnail(Shared<Core::IItem> item, Config config);
    // The banner that the source's info, or the page for a kind, refers to; null for none.
    Task<Handle<Draw::Texture>> GetServerBanner(Shared<Core::Vrl> banner, Config config);
    Task<Shared<Core::Vrl>> GetServerBannerVrl(Shared<Core::Vrl> banner, Config config);

    // Fails if this program cannot use the item.
    Task<> CheckCompatibility(Shared<Core::IItem> item, Config config);

    // ---- How each source fetches a file ----
    // These do not show anything to the user. A package supports only GetVrl: its files are used from the repository.

    // The locator of a file, with its whole address: a server may leave out its own host.
    virtual Core::RL ToRL(const Core::Vrl& vrl) const { return {vrl.hash, vrl.url}; }
    virtual Task<Handle<Draw::Texture>> GetTexture2D(
        Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);
    virtual Task<std::shared_ptr<const Files::ZipReader>> GetZip(
        Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);
    virtual Task<Bytes> GetBinary(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);  // decompressed
    virtual Task<Shared<Core::Vrl>> GetVrl(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token);

protected:
    // The texts for a task; `title` may be a text key.
    static Web::WebUtils::TaskTexts TextsOf(const I18n::TaskI18n& task, const String& title);

private:
    // The texts for fetching a file, and whether the item has no such file.
    struct FileToFetch {
        bool isAbsent;
        Web::WebUtils::TaskTexts texts;
    };
    FileToFetch DescribeFile(const Resource& resource, const Core::IItem& item) const;
    FileToFetch DescribeBanner(const Shared<Core::Vrl>& banner) const;
    template <class T> Task<T> RunUnlessAbsent(FileToFetch file, std::function<Task<T>()> fetch, Config config) {
        if (file.isAbsent) co_return T();
        co_return co_await Web::WebUtils::RunTask<T>(file.texts, config, fetch);
    }

    template <class Content> auto Fetch(Shared<Core::Vrl> vrl, Ref<float> progress, CancellationToken token) {
        Core::RL locator = ToRL(*vrl);
        return NameForLog(
            FetchFile<Content>(vrl, progress, token), locator.url.IsNullOrEmpty() ? locator.hash : locator.url);
    }
    // An error in a file's content does not say which file that was, so this adds the file's address or hash for the log.
    template <class T> static Task<T> NameForLog(Task<T> file, String addressOrHash) {
        try {
            co_return co_await file;
        } catch (Error& error) {
            if (error.subject.empty()) error.subject = Web::ForLog(addressOrHash.ViewOrEmpty());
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
    // Parses on a worker, so that large documents do not hold up a frame.
    template <class T> static Task<Shared<T>> ReadDocument(Task<Bytes> file, CancellationToken token) {
        Bytes bytes = co_await file;
        auto document = co_await RunOnWorker([bytes] { return Validator::Validate(Json::Deserialize<T>(bytes)); });
        token.ThrowIfCancelled();
        co_return document;
    }
};

}  // namespace Vantrel::Clients

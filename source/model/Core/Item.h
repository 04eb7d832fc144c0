// What all items have in common, whatever their kind: cards, lists, clients and stores handle them as Shared<IItem>.
#pragma once
#include <vector>

#include "Core/ItemType.h"
#include "Core/References.h"
#include "Json/Record.h"

namespace Vantrel::Core {

struct UserItem;

struct Tag {
    RECORD(Tag,
        (String, title, Optional),
        (String, icon, Optional))
};

struct IHasAuthor {
    virtual ~IHasAuthor() = default;
    virtual String Author() const = 0;
    virtual Shared<UserItem> AuthorUser() const = 0;  // null when the source names none
};

using Hashes = std::vector<String>;
using Resources = std::vector<Shared<Vrl>>;

struct IItem : IHasAuthor {
    ITEMS_LEFT_OPEN(IItem)
    RECORD_WITH_KINDS(IItem)

    virtual ItemType GetType() const = 0;
    virtual String Name() const = 0;    // unique among the items of its kind on its source
    virtual String Source() const = 0;  // the custom server that can send it again; null or empty for none
    virtual String Title() const = 0;
    virtual String Subtitle() const = 0;
    virtual Array<Shared<Tag>> Tags() const = 0;
    virtual Shared<Vrl> Thumbnail() const = 0;
    virtual bool IsCompatible() const = 0;  // with this program
    virtual bool CanUpdate() const = 0;     // whether its source can send it, or an item within it, again
    // The hashes of all files that it and the items within it need. A missing file has null, and a file with several uses is
    // listed several times.
    virtual Hashes GetHashes() const = 0;
    // The files that make up the item itself. Two items whose files agree are the same.
    virtual Resources GetResources() const = 0;
};

// Whether both records are of the same item: names are unique only on their own server, whose address may be spelled in
// many ways. Two things go by the name alone: collections, which keep one item of each (CollectionData::FindIndex), and
// choices for engines, which several servers may offer (Configurations.h).
bool IsSameItem(const IItem& a, const IItem& b);

// Implements IItem with the record's members of the same names. If a kind has no such member, the result is null, unless the
// kind overrides the function.
template <class T, ItemType Kind> struct ItemOf : IItem {
    static constexpr ItemType Type = Kind;
    ItemType GetType() const override { return Type; }

#define ITEM_ANSWER(Answer, Name, member)                                                                         \
    Answer Name() const override {                                                                                \
        if constexpr (requires(const T& item) { item.member; }) return static_cast<const T&>(*this).member;       \
        else return {};                                                                                           \
    }
    ITEM_ANSWER(String, Name, name)
    ITEM_ANSWER(String, Source, source)
    ITEM_ANSWER(String, Title, title)
    ITEM_ANSWER(String, Subtitle, subtitle)
    ITEM_ANSWER(String, Author, author)
    ITEM_ANSWER(Shared<UserItem>, AuthorUser, authorUser)
    ITEM_ANSWER(Array<Shared<Tag>>, Tags, tags)
    ITEM_ANSWER(Shared<Vrl>, Thumbnail, thumbnail)
#undef ITEM_ANSWER

    bool IsCompatible() const override {
        if constexpr (requires { T::CurrentVersion; }) return static_cast<const T&>(*this).version == T::CurrentVersion;
        else return true;
    }
    bool CanUpdate() const override { return !Source().IsNullOrEmpty(); }
    Hashes GetHashes() const override {
        Hashes hashes{Vrl::GetHash(Thumbnail())};
        for (auto& resource : GetResources()) hashes.push_back(resource->hash);
        return hashes;
    }
    Resources GetResources() const override { return {}; }
};

// The members that most items begin with.
#define ITEM_MEMBERS                                     \
    (String, name, Needed),                              \
    (String, source, Optional),                          \
    (int32_t, version, Needed),                          \
    (String, title, Needed),                             \
    (String, subtitle, Needed),                          \
    (String, author, Needed),                            \
    (Shared<UserItem>, authorUser, Optional),            \
    (Array<Shared<Tag>>, tags, Needed)

}  // namespace Vantrel::Core

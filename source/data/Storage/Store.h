// A value in a file of its own. There is no file while the value is the default, and a file that is missing or cannot be
// parsed reads as the default, so loading never fails. Save does not wait for the disk: the file is written a moment later,
// but any store that loads it meanwhile gets the new value. A write that fails is logged, and tried again later.
//
//     ListStore<String> tips(DataFolder::Path("Settings", "Tips"));
//     tips.Load();
//     tips.data.Items().push_back("Help");
//     tips.Save();
//
// The kinds are in StoreKinds.h. Main thread only.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "base/Try.h"
#include "files/BackgroundWrites.h"
#include "files/Files.h"

namespace Vantrel::Storage {

// What the next write does to a file that could not be parsed: Replace is for content that can be fetched again, SetAside
// for what the user has collected.
enum class Unreadable { Replace, SetAside };

template <class T> class Store {
public:
    virtual ~Store() = default;

    T data;

    void Load() {
        isUnreadable_ = false;
        data = DefaultValue();
        try {
            if (auto bytes = Files::ReadLatest(path_)) data = Deserialize(*bytes);
        } catch (const std::exception&) {
            isUnreadable_ = true;
        }
    }

    // Whether there was a file that could not be read or parsed. It stays until the next save.
    bool IsUnreadable() const { return isUnreadable_; }

    void Save() {
        Try([this] { Write(); });
    }
    // Await this before telling the user that the value is saved: ends when it is on the disk, and fails if it cannot be.
    Task<> Finish() {
        if (isUnreadable_) Write();  // Save could not set the old file aside
        return Files::Finished(path_);
    }

protected:
    Store(std::string path, T value, Unreadable whenUnreadable = Unreadable::Replace)
        : data(std::move(value)), path_(std::move(path)), whenUnreadable_(whenUnreadable) {}

    virtual T DefaultValue() const = 0;
    virtual std::string Serialize(const T& value) const = 0;
    virtual T Deserialize(std::string_view bytes) const = 0;  // throws if they cannot be parsed
    virtual bool IsDefault(const T& value) const = 0;

private:
    void Write() {
        auto bytes = IsDefault(data) ? std::nullopt : std::optional(Serialize(data));
        if (isUnreadable_ && whenUnreadable_ == Unreadable::SetAside) Files::SetAside(path_);
        isUnreadable_ = false;
        Files::WriteLater(path_, [bytes] { return bytes; });
    }

    std::string path_;
    Unreadable whenUnreadable_;
    bool isUnreadable_ = false;
};

}  // namespace Vantrel::Storage

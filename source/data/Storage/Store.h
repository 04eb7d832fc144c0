// A value that lives in a file of its own. While it is the default there is no file, and a file that is missing or makes no
// sense reads as the default, so loading never fails. What cannot be written is logged, and the value stays in memory.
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

#include "base/Log.h"
#include "files/BackgroundWrites.h"
#include "files/Files.h"

namespace Vantrel::Storage {

// What becomes of a file that makes no sense, when the store writes the next time: some can be had again, others hold what
// the user has gathered.
enum class Unreadable { Replace, SetAside };

template <class T> class Store {
public:
    virtual ~Store() = default;

    T data;

    void Load() {
        Files::FinishWrites(path_);
        isUnreadable_ = false;
        data = DefaultValue();
        if (!Files::Exists(path_)) return;
        try {
            data = Deserialize(Files::Read(path_));
        } catch (const std::exception&) {
            isUnreadable_ = true;
        }
    }

    // Whether there was a file, but one that makes no sense or could not be read. It stays until the next save.
    bool IsUnreadable() const { return isUnreadable_; }

    // The file has changed when this returns.
    void Save() {
        try {
            SaveOrFail();
        } catch (...) {
            LogException(std::current_exception());
        }
    }
    // For whoever goes on to say that the value is kept.
    void SaveOrFail() {
        bool isDefault = IsDefault(data);
        std::string bytes = isDefault ? "" : Serialize(data);
        Files::FinishWrites(path_);  // an older value may still be on its way
        if (isUnreadable_ && unreadable_ == Unreadable::SetAside) Files::SetAside(path_);
        if (isDefault) Files::Delete(path_);
        else Files::Write(path_, bytes);
        isUnreadable_ = false;
    }

    // The file changes a moment later: for what a slider sets in every frame.
    void SaveLater() {
        try {
            auto bytes = IsDefault(data) ? std::nullopt : std::optional(Serialize(data));
            Files::WriteLater(path_, [bytes] { return bytes; });
        } catch (...) {
            LogException(std::current_exception());
        }
    }

protected:
    Store(std::string path, T value, Unreadable unreadable = Unreadable::Replace)
        : data(std::move(value)), path_(std::move(path)), unreadable_(unreadable) {}

    virtual T DefaultValue() const = 0;
    virtual std::string Serialize(const T& value) const = 0;
    virtual T Deserialize(std::string_view bytes) const = 0;  // fails for what makes no sense
    virtual bool IsDefault(const T& value) const = 0;

private:
    std::string path_;
    Unreadable unreadable_;
    bool isUnreadable_ = false;
};

}  // namespace Vantrel::Storage

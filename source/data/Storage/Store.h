// A value that lives in a file of its own. While it is the default there is no file, and a file that is missing or makes no
// sense reads as the default, so loading never fails. Nobody waits for the disk: the file changes a moment after Save, and all
// stores of it have the new value at once. What cannot be written yet is logged, and kept until it can.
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
        isUnreadable_ = false;
        data = DefaultValue();
        try {
            if (auto bytes = Files::ReadLatest(path_)) data = Deserialize(*bytes);
        } catch (const std::exception&) {
            isUnreadable_ = true;
        }
    }

    // Whether there was a file, but one that makes no sense or could not be read. It stays until the next save.
    bool IsUnreadable() const { return isUnreadable_; }

    void Save() {
        try {
            Write();
        } catch (...) {
            LogException(std::current_exception());
        }
    }
    // For whoever goes on to say that the value is kept: ends when it lies on the disk, and fails when it cannot.
    Task<> Finish() {
        if (isUnreadable_) Write();  // Save could not set it aside
        return Files::Finished(path_);
    }

protected:
    Store(std::string path, T value, Unreadable unreadable = Unreadable::Replace)
        : data(std::move(value)), path_(std::move(path)), unreadable_(unreadable) {}

    virtual T DefaultValue() const = 0;
    virtual std::string Serialize(const T& value) const = 0;
    virtual T Deserialize(std::string_view bytes) const = 0;  // fails for what makes no sense
    virtual bool IsDefault(const T& value) const = 0;

private:
    void Write() {
        auto bytes = IsDefault(data) ? std::nullopt : std::optional(Serialize(data));
        if (isUnreadable_ && unreadable_ == Unreadable::SetAside) Files::SetAside(path_);
        isUnreadable_ = false;
        Files::WriteLater(path_, [bytes] { return bytes; });
    }

    std::string path_;
    Unreadable unreadable_;
    bool isUnreadable_ = false;
};

}  // namespace Vantrel::Storage

// A value in a file that several may hold open at once: each sees what the others write at its next look. Setting it writes
// the file. What was read is kept until the file changes. Main thread only.
#pragma once
#include <optional>
#include <unordered_map>

#include "base/Log.h"
#include "files/Files.h"

namespace Vantrel::Storage {

template <class T> class FileStore {
public:
    virtual ~FileStore() = default;

    // The default when there is no file, or one that makes no sense.
    T GetData() {
        // Taken before reading, so that a write in between is seen at the next look.
        State now = Look();
        if (!cache_ || cache_->state != now) {
            cache_ = Cache{GetDefault(), now, false};
            try {
                if (Files::Exists(path_)) cache_->data = Deserialize(Files::Read(path_));
            } catch (const std::exception&) {
                cache_->isUnreadable = true;
            }
        }
        return cache_->data;
    }

    // What cannot be written is logged; this store then goes on with the new value until the file changes. A file that made
    // no sense is set aside first: it may hold what the user has gathered.
    void SetData(T data) {
        GetData();
        bool isUnreadable = cache_->isUnreadable;
        try {
            std::string bytes = Serialize(data);
            if (isUnreadable) Files::SetAside(path_);
            isUnreadable = false;
            Files::Write(path_, bytes);
            ++Writes()[path_];
        } catch (...) {
            LogException(std::current_exception());
        }
        cache_ = Cache{std::move(data), Look(), isUnreadable};
    }

    // Whether there is a file, but one that makes no sense.
    bool IsUnreadable() {
        GetData();
        return cache_->isUnreadable;
    }

    void Delete() {
        try {
            Files::Delete(path_);
        } catch (...) {
            LogException(std::current_exception());
        }
    }

protected:
    explicit FileStore(std::string path) : path_(std::move(path)) {}

    virtual std::string Serialize(const T& data) const = 0;
    virtual T Deserialize(std::string_view bytes) const = 0;  // fails for what makes no sense
    virtual T GetDefault() const = 0;

private:
    // Two writes can fall into one step of the file system's clock, so the program counts its own.
    struct State {
        Files::Stamp stamp;
        int writes;
        bool operator==(const State&) const = default;
    };
    struct Cache {
        T data;
        State state;
        bool isUnreadable;
    };

    static std::unordered_map<std::string, int>& Writes() {
        [[clang::no_destroy]] static std::unordered_map<std::string, int> writes;
        return writes;
    }
    State Look() const { return {Files::GetStamp(path_), Writes()[path_]}; }

    std::string path_;
    std::optional<Cache> cache_;
};

}  // namespace Vantrel::Storage

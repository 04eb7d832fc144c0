#include "Home/CleanRepository.h"

#include <filesystem>

#include "Resources/Cache.h"
#include "Resources/Repository.h"
#include "Resources/RepositoryWhitelist.h"
#include "Settings/Settings.h"
#include "base/Format.h"
#include "base/Log.h"
#include "base/Workers.h"

namespace Vantrel::Routes {

// Returns the number of deleted files.
static int DeleteOldest(
    const std::string& folder, const std::unordered_set<String>& kept, int64_t limit, const CancellationToken& token) {
    auto files = Files::List(folder);
    std::erase_if(files, [&](const Files::Entry& file) { return kept.contains(file.name); });
    std::ranges::sort(files, {}, &Files::Entry::lastAccess);
    int64_t size = 0;
    for (auto& file : files) size += file.size;

    int removed = 0;
    for (auto& file : files) {
        if (token.IsCancelled() || size <= limit) break;
        try {
            Files::Delete(folder + "/" + file.name);
        } catch (const std::exception&) {
            continue;  // deletes the next oldest instead
        }
        size -= file.size;
        ++removed;
    }
    return removed;
}

Task<> CleanRepository(CancellationToken token) {
    std::string folder = AppData::Repository::GetPath().ToStd();
    if (!std::filesystem::exists(folder)) co_return Log(LogLevel::Log, "Cleaned repository: repository is empty");
    int64_t limit = int64_t(Settings::Repository::AutoCleanSize.Value()) << 20;
    auto kept = co_await AppData::RepositoryWhitelist::GetWhitelist();
    int removed = co_await RunOnWorker([=](auto& workerToken) { return DeleteOldest(folder, kept, limit, workerToken); }, token);
    Log(LogLevel::Log, Format("Cleaned repository: removed={0}", removed));
    if (!token.IsCancelled()) co_await AppData::Cache::ForgetLost();
}

}  // namespace Vantrel::Routes

// Runs recipes in parallel, on all cores.
#pragma once
#include <future>
#include <vector>

namespace Content {

// Calls `make` with each item, and returns the results in the items' order.
template <class Items, class Make> auto MakeAll(const Items& items, Make make) {
    std::vector<std::future<decltype(make(*items.begin()))>> making;
    for (auto& item : items) making.push_back(std::async(std::launch::async, make, std::cref(item)));
    std::vector<decltype(make(*items.begin()))> made;
    for (auto& one : making) made.push_back(one.get());
    return made;
}

}  // namespace Content

// Edits of arrays. Arrays never change, so each edit returns a new one, and a reactive value sees the change. Only Move and
// Swap return the same array if nothing changes. An index outside the array throws an error, unless stated otherwise.
#pragma once
#include <algorithm>
#include <concepts>

#include "base/Task.h"
#include "base/Values.h"

namespace Vantrel::Extensions {

// The element, or T's default outside the array.
template <class T> T At(const Array<T>& array, int index) {
    return index >= 0 && index < array.Size() ? array[index] : T();
}

template <class T> Array<T> Concat(const Array<T>& array, const Array<T>& other) {
    std::vector<T> items = array.Items();
    items.insert(items.end(), other.begin(), other.end());
    return items;
}

template <class T> Array<T> Insert(const Array<T>& array, int index, std::type_identity_t<T> element) {
    if (index < 0 || index > array.Size()) throw RangeError("place to insert at");
    std::vector<T> items;
    items.reserve(array.Items().size() + 1);
    items.assign(array.begin(), array.begin() + index);
    items.push_back(std::move(element));
    items.insert(items.end(), array.begin() + index, array.end());
    return items;
}
template <class T> Array<T> Push(const Array<T>& array, std::type_identity_t<T> element) {
    return Insert(array, array.Size(), std::move(element));
}

// Without its last elements.
template <class T> Array<T> Pop(const Array<T>& array, int count = 1) {
    if (count < 0 || count > array.Size()) throw RangeError("number of elements to remove");
    return std::vector<T>(array.begin(), array.end() - count);
}
template <class T> Array<T> Remove(const Array<T>& array, int index) {
    std::vector<T> items = array.Items();
    array[index];
    items.erase(items.begin() + index);
    return items;
}

template <class T> Array<T> Replace(const Array<T>& array, int index, std::type_identity_t<T> element) {
    array[index];
    std::vector<T> items = array.Items();
    items[index] = std::move(element);
    return items;
}

// Moves an element so that its index is `to` afterwards.
template <class T> Array<T> Move(const Array<T>& array, int from, int to) {
    array[from], array[to];
    if (from == to) return array;
    std::vector<T> items = array.Items();
    auto first = items.begin() + std::min(from, to), last = items.begin() + std::max(from, to);
    std::rotate(first, from < to ? first + 1 : last, last + 1);
    return items;
}
template <class T> Array<T> Swap(const Array<T>& array, int a, int b) {
    array[a], array[b];
    if (a == b) return array;
    std::vector<T> items = array.Items();
    std::swap(items[a], items[b]);
    return items;
}

template <class T> Array<T> NonNulls(const Array<T>& array) {
    std::vector<T> items = array.Items();
    std::erase_if(items, [](const T& item) { return item.IsNull(); });
    return items;
}

// The function's result for each element; the function may also take the element's index.
template <class T, class Function>
requires(std::invocable<Function&, const T&> || std::invocable<Function&, const T&, int>)
auto Map(const Array<T>& array, Function function) {
    auto call = [&](int index) {
        if constexpr (std::invocable<Function&, const T&, int>) return function(array[index], index);
        else return function(array[index]);
    };
    std::vector<decltype(call(0))> items;
    items.reserve(array.Items().size());
    for (int i = 0; i < array.Size(); ++i) items.push_back(call(i));
    return Array(std::move(items));
}

// All texts in one, with the separator between them.
String JoinAll(const std::ranges::range auto& texts, std::string_view separator) {
    std::string joined;
    for (bool isFirst = true; std::string_view text : texts) {
        if (!std::exchange(isFirst, false)) joined += separator;
        joined += text;
    }
    return joined;
}

// Map for an asynchronous function: each call begins when the previous one has ended, and a failure ends the sequence.
template <class T, class Function> auto MapInTurn(Array<T> array, Function function)
    -> Task<Array<decltype(function(array[0]).Result())>> {
    std::vector<decltype(function(array[0]).Result())> items;
    for (const T& element : array) items.push_back(co_await function(element));
    co_return items;
}

}  // namespace Vantrel::Extensions

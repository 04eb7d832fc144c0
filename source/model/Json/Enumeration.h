// Enumerations that documents and settings hold, declared with everything that depends on their names:
//
//     ENUMERATION(Grade, Fail, AllPerfect, FullCombo, Pass);
//
// is `enum class Grade : int32_t`, numbered from 0 in this order, with its companion:
//
//     GradeUtils::Values()                    every member, in order; always the same array
//     GradeUtils::Validate("fullCombo")       whether this is a member's text, letter for letter
//     GradeUtils::FromString("fullCombo")     Grade::FullCombo; fails for any other text
//     GradeUtils::ToString(Grade::FullCombo)  "fullCombo", as documents hold it; fails for a value that is no member
//
// Where players choose among the members, name the group of texts that labels them:
//
//     ENUMERATION_WITH_TEXTS(AutoExit, "Common.AutoExit.Options", Off, Pass, FullCombo, AllPerfect);
//     AutoExitUtils::Options()                from each member to its label; always the same map
//
// The companion is a namespace, so more functions may join it. Documents are read less strictly: Json accepts any letter
// case, and numbers, even those that no member has.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Json/Labels.h"
#include "base/String.h"
#include "base/Values.h"

namespace Vantrel::Json {

// The names of an enumeration's members.
class Enumeration {
public:
    Enumeration(std::string_view name, const std::vector<std::string_view>& members);
    // The members as they stand in the declaration, with commas between them.
    Enumeration(std::string_view name, std::string_view members);

    int Size() const { return static_cast<int>(members_.size()); }
    bool Has(int32_t value) const { return value >= 0 && value < Size(); }
    // The member's name as declared; for a value that is no member, its number.
    String NameOf(int32_t value) const;
    // The member's text in documents; fails for a value that is no member.
    const String& TextOf(int32_t value) const;
    // Both return the member's value, or -1.
    int32_t Find(std::string_view text) const;
    int32_t FindInAnyCase(std::string_view text) const;
    // Like Find, but fails if there is none.
    int32_t FromText(const String& text) const;

private:
    struct Member {
        String name, text;
    };
    std::string name_;
    std::vector<Member> members_;
    std::unordered_map<std::string, int32_t> values_;  // by the name in lower case
};

// A declared name as documents write it, whether of a type or of a member: UseSkin becomes "useSkin", and VL "vl".
std::string CamelCase(std::string_view name);

template <class E> const Array<E>& EnumerationValues() {
    [[clang::no_destroy]] static const Array<E> values = [] {
        std::vector<E> all;
        for (int i = 0; i < DescribeEnumeration(E()).Size(); ++i) all.push_back(E(i));
        return all;
    }();
    return values;
}

template <class E> using EnumerationOptions = OrderedMap<E, Dep<String>>;
template <class E> const EnumerationOptions<E>& GetEnumerationOptions(const char* group) {
    [[clang::no_destroy]] static const EnumerationOptions<E> options = [group] {
        EnumerationOptions<E> all;
        for (E value : EnumerationValues<E>()) {
            all.Set(value, Labels::catalogue->At(Join(group, ".", DescribeEnumeration(value).NameOf(int32_t(value)))));
        }
        return all;
    }();
    return options;
}

}  // namespace Vantrel::Json

// Values and Options are templates, so that only files that ask for them compile their tables.
#define ENUMERATION(Name, ...)                                                                                        \
    enum class Name : int32_t { __VA_ARGS__ };                                                                        \
    inline const ::Vantrel::Json::Enumeration& DescribeEnumeration(Name) {                                            \
        [[clang::no_destroy]] static const ::Vantrel::Json::Enumeration description(#Name, #__VA_ARGS__);             \
        return description;                                                                                           \
    }                                                                                                                 \
    [[maybe_unused]] inline ::Vantrel::String ToText(Name value) {                                                    \
        return DescribeEnumeration(value).NameOf(int32_t(value));                                                     \
    }                                                                                                                 \
    namespace Name##Utils {                                                                                           \
    template <class E = Name> const ::Vantrel::Array<E>& Values() {                                                   \
        return ::Vantrel::Json::EnumerationValues<E>();                                                               \
    }                                                                                                                 \
    [[maybe_unused]] inline bool Validate(const ::Vantrel::String& text) {                                            \
        return !text.IsNull() && DescribeEnumeration(Name()).Find(text) >= 0;                                         \
    }                                                                                                                 \
    [[maybe_unused]] inline Name FromString(const ::Vantrel::String& text) {                                          \
        return Name(DescribeEnumeration(Name()).FromText(text));                                                      \
    }                                                                                                                 \
    [[maybe_unused]] inline ::Vantrel::String ToString(Name value) {                                                  \
        return DescribeEnumeration(value).TextOf(int32_t(value));                                                     \
    }                                                                                                                 \
    }                                                                                                                 \
    static_assert(true)

#define ENUMERATION_WITH_TEXTS(Name, group, ...)                                                                      \
    ENUMERATION(Name, __VA_ARGS__);                                                                                   \
    namespace Name##Utils {                                                                                           \
    template <class E = Name> const ::Vantrel::Json::EnumerationOptions<E>& Options() {                               \
        return ::Vantrel::Json::GetEnumerationOptions<E>(group);                                                      \
    }                                                                                                                 \
    }                                                                                                                 \
    static_assert(true)

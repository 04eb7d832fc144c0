// Checks a record that was read: all required values are there, down to the last element, and each record's own rule holds.
// Every document is checked right after it was read:
//
//     auto level = Validator::Validate(Json::Deserialize<LevelItem>(bytes));
//
// The message names the place of the first fault: "$.Tags[2] is null". An array or list by itself is only checked for null;
// its elements are checked if a record holds it.
#pragma once
#include "Json/Type.h"
#include "base/Error.h"

namespace Vantrel {

struct ValidationException : Error {
    using Error::Error;
};

namespace Validator {

// Null when all is well, otherwise the place and the fault, without the "$".
String GetValidationResult(const Json::Type& type, const void* value);
template <class T> String GetValidationResult(const T& value) { return GetValidationResult(Json::TypeOf<T>, &value); }

template <class T> bool IsValid(const T& value) { return GetValidationResult(value).IsNull(); }
template <class T> T Validate(T value) {
    if (String fault = GetValidationResult(value); !fault.IsNull()) throw ValidationException("$" + fault.ToStd());
    return value;
}

}  // namespace Validator

}  // namespace Vantrel

// Where the program keeps the bytes of resources: one file each, named by the hash of its bytes. Equal resources are kept
// once, and a file never changes, so whoever knows a hash needs no server.
#pragma once
#include "base/Task.h"
#include "base/Values.h"

namespace Vantrel::AppData::Repository {

// SHA-1 as 40 lowercase hexadecimal digits. Any thread may ask.
String GetHash(std::string_view bytes);
// Whether a text could be a hash at all. Texts from outside become file names only if so.
bool IsHash(const String& text);

String GetPath();
// Fails for a text that is no hash.
String GetPath(const String& hash);
bool Has(const String& hash);

// Gives the hash, or null when the file cannot be written.
Task<String> Save(Bytes bytes);

}  // namespace Vantrel::AppData::Repository

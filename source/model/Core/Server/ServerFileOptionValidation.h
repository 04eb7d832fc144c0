// What a server requires of a file: its kind, and limits, which are inclusive.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core::Server {

struct ServerFileOptionValidation {
    RECORD_WITH_KINDS(ServerFileOptionValidation,
        (String, type, Needed.Decisive()),  // its purpose, such as "levelCover"; the record's kind says what it must be
        (int32_t, minSize, Optional, 0),  // in bytes
        (int32_t, maxSize, Optional, INT32_MAX))
};

struct ServerFileOptionValidationFile : ServerFileOptionValidation {
    RECORD_KIND(ServerFileOptionValidationFile)
};

struct ServerFileOptionValidationImage : ServerFileOptionValidation {
    RECORD_KIND(ServerFileOptionValidationImage,
        (int32_t, minWidth, Optional, 0),
        (int32_t, maxWidth, Optional, INT32_MAX),
        (int32_t, minHeight, Optional, 0),
        (int32_t, maxHeight, Optional, INT32_MAX))
};

struct ServerFileOptionValidationAudio : ServerFileOptionValidation {
    RECORD_KIND(ServerFileOptionValidationAudio,
        (float, minLength, Optional, 0),  // in seconds
        (float, maxLength, Optional, std::numeric_limits<float>::max()))
};

struct ServerFileOptionValidationZip : ServerFileOptionValidation {
    RECORD_KIND(ServerFileOptionValidationZip)
};

// A document as resources hold them: JSON, compressed with gzip.
struct ServerFileOptionValidationJson : ServerFileOptionValidation {
    RECORD_KIND(ServerFileOptionValidationJson)
};

}  // namespace Vantrel::Core::Server

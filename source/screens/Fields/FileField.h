// Lets the user pick a file from the device. It is named by the hash of its bytes, and accepted only if it meets the form's
// requirements.
#pragma once
#include "Core/Server/ServerFileOptionValidation.h"
#include "Fields/Field.h"

namespace Vantrel::UI::Common::Fields {

struct ChosenFile {
    String name;  // the hash of a file that was picked, or what the form had before; empty for none
    Bytes bytes;  // of a file that was picked
    bool operator==(const ChosenFile&) const = default;
};

class FileField : public Field {
public:
    PROPERTY(Ref<ChosenFile>, value, Value)
    PROPERTY(Dep<String>, defaultValue, DefaultValue, "")
    PROPERTY(Shared<Core::Server::ServerFileOptionValidation>, validation, Validation)  // null: any file
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(Dep<bool>, enabled, Enabled, true)

protected:
    Parts SetupField() override;

private:
    Task<> Select();
};

}  // namespace Vantrel::UI::Common::Fields

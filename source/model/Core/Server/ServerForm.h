// What a server asks players for. A form is a titled list of options: a search, an action on an item, the creation of one,
// the submission of a result. The server's own settings are options as well. Titles, names and placeholders may be keys of
// texts (Internationalization/TextKeys.h).
#pragma once
#include "Core/ItemType.h"
#include "Core/References.h"
#include "Core/Server/ServerFileOptionValidation.h"
#include "Json/Record.h"
#include "Values/MultiValue.h"

namespace Vantrel::Core::Server {

struct ServerOption {
    RECORD_WITH_KINDS(ServerOption,
        (String, query, Needed),  // the name under which the answer is sent
        (String, name, Needed),
        (String, description, Optional),
        (bool, required, Needed))
};

struct ServerTextOption : ServerOption {
    RECORD_KIND(ServerTextOption,
        (String, def, Needed),
        (String, placeholder, Needed),
        (int32_t, limit, Needed),  // of characters; 0 for none
        (Array<String>, shortcuts, Needed))  // texts that can be inserted with a tap
};

// A text of several lines.
struct ServerTextAreaOption : ServerOption {
    RECORD_KIND(ServerTextAreaOption,
        (String, def, Needed),
        (String, placeholder, Needed),
        (int32_t, limit, Needed),
        (Array<String>, shortcuts, Needed))
};

struct ServerSliderOption : ServerOption {
    RECORD_KIND(ServerSliderOption,
        (float, def, Needed),
        (float, min, Needed),
        (float, max, Needed),
        (float, step, Needed),
        (String, unit, Optional))
    String GetValidationResult() const;
};

struct ServerToggleOption : ServerOption {
    RECORD_KIND(ServerToggleOption, (bool, def, Needed))
};

struct ServerOptionValue {
    RECORD(ServerOptionValue,
        (String, name, Needed),  // what is sent
        (String, title, Needed))
};

struct ServerSelectOption : ServerOption {
    RECORD_KIND(ServerSelectOption,
        (String, def, Needed),  // the name of a value
        (Array<Shared<ServerOptionValue>>, values, Needed))
    String GetValidationResult() const;
};

// Any number of choices.
struct ServerMultiOption : ServerOption {
    RECORD_KIND(ServerMultiOption,
        (Array<bool>, def, Needed),
        (Array<Shared<ServerOptionValue>>, values, Needed))
    String GetValidationResult() const;

    // The names of the chosen values, with commas between them, and back. A name with a comma does not survive this.
    String Serialize(const MultiValue& chosen) const;
    MultiValue Deserialize(const String& names) const;
};

// An item on a server: this one, unless others are allowed.
struct ServerServerItemOption : ServerOption {
    RECORD_KIND(ServerServerItemOption,
        (ItemType, itemType, Needed),
        (String, infoType, Optional),  // which of the server's pages for this kind of items to choose from
        (Shared<Vil>, def, Present),
        (bool, allowOtherServers, Needed))
    String GetValidationResult() const;
};

struct ServerServerItemsOption : ServerOption {
    RECORD_KIND(ServerServerItemsOption,
        (ItemType, itemType, Needed),
        (String, infoType, Optional),
        (Array<Shared<Vil>>, def, Needed),
        (bool, allowOtherServers, Needed),
        (int32_t, limit, Needed))  // 0 for none
    String GetValidationResult() const;
};

// An item that the player has saved; its files are sent with it.
struct ServerCollectionItemOption : ServerOption {
    RECORD_KIND(ServerCollectionItemOption, (ItemType, itemType, Needed))
    String GetValidationResult() const;
};

struct ServerFileOption : ServerOption {
    RECORD_KIND(ServerFileOption,
        (String, def, Needed),
        (Shared<ServerFileOptionValidation>, validation, Optional))
};

// Every kind of option, by its name in documents. Code that must know all kinds uses this list.
#define SERVER_OPTION_KINDS \
    ("text", ServerTextOption), \
    ("textArea", ServerTextAreaOption), \
    ("slider", ServerSliderOption), \
    ("toggle", ServerToggleOption), \
    ("select", ServerSelectOption), \
    ("multi", ServerMultiOption), \
    ("serverItem", ServerServerItemOption), \
    ("serverItems", ServerServerItemsOption), \
    ("collectionItem", ServerCollectionItemOption), \
    ("file", ServerFileOption)

struct ServerForm {
    RECORD(ServerForm,
        (String, type, Needed),  // sent with the answers
        (String, title, Needed),
        (String, icon, Optional),
        (String, description, Optional),
        (String, help, Optional),
        (bool, requireConfirmation, Needed),
        (Array<Shared<ServerOption>>, options, Needed))

    // Whether there is nothing to read and nothing to fill in, so that no screen is needed.
    bool CanQuickSubmit() const;
};

// The answers to a form. The values are sent as one text, and the files follow if the server asks for them.
struct ServerFormData {
    OrderedMap<String, String> values;  // by query; without options that have their defaults
    OrderedMap<String, Bytes> files;    // by hash; null for files that are in the repository

    // As in a URL: type=quick&keywords=a%20b
    String SerializedValues() const;
};

}  // namespace Vantrel::Core::Server

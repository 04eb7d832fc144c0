// The options of a server's forms and settings: each kind knows how its value is written for the server, how it reads back,
// what sums it up, and which field edits it. Forms, settings of sources, the words over a list and rooms all ask here.
#pragma once
#include "Clients/ServerClient.h"
#include "Fields/Field.h"
#include "text/TextField.h"

namespace Vantrel::Routes {

// What the fields of a screen take from it.
struct OptionFrame {
    Handle<Clients::ServerClient> client;
    Handle<Routing::Router> router;
    Routing::RouteId id;
    CancellationToken token;
    Dep<bool> validate = false;  // for what must be filled in
    Dep<bool> enabled = true;
    Handle<Draw::Texture> inputIcon;
    Text::KeyboardType keyboard = Text::KeyboardType::Default;
};

using Files = OrderedMap<String, Bytes>;
// Gets each new value as the server reads it, null for the option's default; with the files that belong to it.
using WriteOption = std::function<void(const String& text, const Files& files)>;

// Begins with the value that the text stands for; with the default when it is null.
Handle<UI::Common::Fields::Field> MakeOptionField(
    const Shared<Core::Server::ServerOption>& option, const String& text, const OptionFrame& frame, WriteOption write);

// What the user has chosen, in words; null for the default, and for what makes no sense.
String SummarizeOption(const Core::Server::ServerOption& option, const String& text);

}  // namespace Vantrel::Routes

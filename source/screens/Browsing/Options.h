// The options of a server's forms and settings. Each kind knows how to write its value for the server, how to read it back,
// how to summarize it, and which field edits it. Used by forms, source settings, the search summary over a list, and rooms.
#pragma once
#include "Clients/ServerClient.h"
#include "Fields/Field.h"
#include "text/TextField.h"

namespace Vantrel::Routes {

// What a screen passes to its fields.
struct OptionContext {
    Handle<Clients::ServerClient> client;
    Handle<Routing::Router> router;
    Routing::RouteId id;
    CancellationToken token;
    Dep<bool> validate = false;  // marks required options that are still empty
    Dep<bool> enabled = true;
    Handle<Draw::Texture> inputIcon;
    Text::KeyboardType keyboard = Text::KeyboardType::Default;
};

using Files = OrderedMap<String, Bytes>;
// Called with each new value in the server's format, null for the option's default, and with the files that belong to it.
using WriteOption = std::function<void(const String& text, const Files& files)>;

// `text` is the initial value in the server's format, null for the default. Returns null for an unknown kind of option.
Handle<UI::Common::Fields::Field> MakeOptionField(
    const Shared<Core::Server::ServerOption>& option, const String& text, const OptionContext& context, WriteOption write);

// The chosen value in words; null for the default, and for a text that cannot be read.
String SummarizeOption(const Core::Server::ServerOption& option, const String& text);

}  // namespace Vantrel::Routes

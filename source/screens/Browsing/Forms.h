// Shows the forms that a source describes: a section for each, with a field for every option and a button that submits it.
// Purpose has the icons and texts of a screen; derived screens may add sections of their own above the forms.
#pragma once
#include "Browsing/Browsing.h"
#include "Routing/Layout.h"
#include "text/TextField.h"

namespace Vantrel::Routes {

class FormsRoute : public Routing::Form<Routing::StepRoute<ServerFormData>> {
public:
    struct Purpose {
        Handle<Draw::Texture> icon;
        Dep<String> title;
        Handle<Draw::Texture> formIcon;   // for forms without one of their own
        Handle<Draw::Texture> inputIcon;  // in text fields of one line
        Text::KeyboardType keyboard;
        Handle<Draw::Texture> submitIcon;
        Dep<String> submitTitle;
    };
    FormsRoute(Purpose purpose, FormsContent content) : purpose_(std::move(purpose)), content_(std::move(content)) {}

    Handle<Draw::Texture> MenuIcon() override { return purpose_.icon; }
    Dep<String> MenuTitle() override { return purpose_.title; }
    Task<Routing::RouteContent> Setup() override { co_return Sections(MakeSections()); }

protected:
    virtual std::vector<Routing::RouteSection> MakeSections();
    // Whether the screen's initial values belong to the form of this type.
    bool HasValuesOf(const String& type) const;
    const FormsContent& Content() const { return content_; }

private:
    // What the user has filled in so far.
    struct Answers {
        Clients::Queries values;
        OrderedMap<String, OrderedMap<String, Bytes>> files;  // by the option's query
        Ref<bool> validate{false};
    };
    Routing::RouteSection MakeSection(const Shared<ServerForm>& form);
    UI::Widgets MakeFields(const ServerForm& form, const std::shared_ptr<Answers>& answers);
    Task<> Submit(Shared<ServerForm> form, std::shared_ptr<Answers> answers);

    Purpose purpose_;
    FormsContent content_;
};

}  // namespace Vantrel::Routes

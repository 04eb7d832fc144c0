#include "Browsing/Forms.h"

#include "Assets/Assets.h"
#include "Browsing/Options.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Stacks.h"
#include "UI/Popup/PopupExtensions.h"

namespace Vantrel::Routes {

using namespace UI::Common;

bool FormsRoute::HasValuesOf(const String& type) const {
    const String* stored = content_.values.Find("type");
    return stored && *stored == type;
}

std::vector<Routing::RouteSection> FormsRoute::MakeSections() {
    std::vector<Routing::RouteSection> sections;
    for (auto& form : content_.forms) sections.push_back(MakeSection(form));
    return sections;
}

Routing::RouteSection FormsRoute::MakeSection(const Shared<ServerForm>& form) {
    auto answers = std::make_shared<Answers>();
    answers->values = HasValuesOf(form->type) ? content_.values : Clients::Queries{{"type", form->type}};
    auto showHelp = [form, router = router] { UI::Popup::ShowHelp(router, [form] { return I18n::MultilineText(form->help); }); };
    bool hasHelp = !form->help.IsBlank();
    Handle<UI::Widget> help;
    if (hasHelp) help = MakeButton(Assets::Question, I18n::Common.Help, showHelp);

    auto icon = Assets::GetIcon(form->icon);
    auto titleButtons = [hasHelp, showHelp] {
        std::vector<Handle<UI::Widget>> buttons;
        if (hasHelp) buttons.push_back(New<ImgBtn>()->Icon(Assets::Question.Get())->OnClick(showHelp));
        return UI::Widgets(std::move(buttons));
    };
    return {icon ? icon : purpose_.formIcon, I18n::Text(form->title), titleButtons, {
        New<Rows>()->PreferredHeight()->Gap(20)->Children(MakeFields(*form, answers)),
        New<Cols>()->Main(UI::Alignment::End)->Gap(20)->Height(60)->Children({
            help,
            MakeButton(purpose_.submitIcon, purpose_.submitTitle, [=, this] { return Submit(form, answers); }),
        }),
    }};
}

UI::Widgets FormsRoute::MakeFields(const ServerForm& form, const std::shared_ptr<Answers>& answers) {
    std::vector<Handle<UI::Widget>> rows;
    if (!form.description.IsBlank()) {
        rows.push_back(New<RichTxtV>()->Text(I18n::MultilineText(form.description))->Client(content_.source)->Router(router));
    }
    OptionContext context{.client = content_.source, .router = router, .id = id, .token = token, .validate = answers->validate,
        .inputIcon = purpose_.inputIcon, .keyboard = purpose_.keyboard};
    for (auto& option : form.options) {
        const String* initial = answers->values.Find(option->query);
        auto write = [answers, query = option->query](const String& text, const Files& files) {
            if (text.IsNull()) answers->values.Remove(query);
            else answers->values.Set(query, text);
            if (files.IsEmpty()) answers->files.Remove(query);
            else answers->files.Set(query, files);
        };
        if (auto field = MakeOptionField(option, initial ? *initial : String(), context, write)) rows.push_back(field);
    }
    return rows;
}

Task<> FormsRoute::Submit(Shared<ServerForm> form, std::shared_ptr<Answers> answers) {
    const auto& texts = I18n::Routes.Server.Forms;
    answers->validate.Set(true);
    for (auto& option : form->options) {
        if (!option->required || answers->values.Has(option->query)) continue;
        Spawn(router->ShowErrorCancel(texts.ValidationError));
        co_return;
    }
    auto question = [form] { return I18n::Routes.Server.Forms.Confirmation(I18n::Text(form->title)); };
    if (form->requireConfirmation && !co_await router->ShowConfirmation(question, token)) co_return;
    ServerFormData data{answers->values, {}};
    for (auto& [query, files] : answers->files) {
        for (auto& [name, bytes] : files) data.files.Set(name, bytes);
    }
    onNext(std::move(data));
}

}  // namespace Vantrel::Routes

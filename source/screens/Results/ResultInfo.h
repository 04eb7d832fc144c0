// The result of a run that was played or watched: the level, the grade, and scores and judgments with their percentages.
#pragma once
#include "Clients/ServerClient.h"
#include "Core/GameplayResult.h"
#include "Core/LevelItem.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Routes {

// The grade, and below it each number with its percentage. The rows are as wide as their parent.
struct ResultRowStyle {
    float height;
    int fontSize;
    float gap;  // between the scores and the judgments
};
std::vector<Handle<UI::Widget>> MakeResultRows(const Core::GameplayResult& result, const ResultRowStyle& style);

class ResultInfo : public UI::CompositeWidget {
public:
    ResultInfo() { height = UI::Size::Preferred; }
    PROPERTY(Core::GameplayResult, result, Result)
    PROPERTY(Shared<Core::LevelItem>, item, Item)
    PROPERTY(Handle<Clients::ServerClient>, client, Client)
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(std::vector<String>, nonStandardOptionTexts, NonStandardOptionTexts)  // such as changed options, or a pause
    PROPERTY(Handle<UI::Widget>, button, Button)

protected:
    Handle<UI::Widget> Setup() override;
};

}  // namespace Vantrel::Routes

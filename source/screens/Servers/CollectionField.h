// Chooses one of the user's collections. The value is its id, and is cleared when the collection no longer exists.
#pragma once
#include "Fields/Field.h"
#include "Internationalization/Text.h"

namespace Vantrel::Routes {

class CollectionField : public UI::Common::Fields::Field {
public:
    PROPERTY(Ref<String>, value, Value)  // empty for none
    PROPERTY(std::optional<I18n::DescribedI18n>, texts, Texts)  // of the screen on which one is chosen
    PROPERTY(Routing::RouteId, id, Id)  // of the screen that the field is on
    PROPERTY(CancellationToken, token, Token)

protected:
    Parts SetupField() override;

private:
    void Select();
};

}  // namespace Vantrel::Routes

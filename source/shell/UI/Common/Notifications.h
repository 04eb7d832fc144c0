// Short banners in the middle of the screen that say what has happened. They appear at once, soon fade, and let touches
// pass.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/CompositeWidget.h"
#include "Web/PopupHost.h"

namespace Vantrel::UI::Common {

class Notification : public CompositeWidget {
public:
    PROPERTY(MakeText, title, Title)
    PROPERTY(Handle<Draw::Texture>, icon, Icon)
    PROPERTY(Dep<Vantrel::Color>, color, Color, Theme::Main::OverlaySurface)

    Task<> Show();  // ends when the banner has gone
    Layer GetLayer() const override { return Layer::Popup; }

protected:
    Handle<Widget> Setup() override;

private:
    Ref<WidgetGroup> group_;
};

class SuccessNotification : public Notification {
public:
    SuccessNotification();
};

}  // namespace Vantrel::UI::Common

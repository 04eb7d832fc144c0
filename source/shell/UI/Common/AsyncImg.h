// A picture that is fetched at each mount. A loading ring is shown first; then the picture fades in, or an icon if there is
// no picture.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/Common/PictureLoader.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Common {

class AsyncImg : public CompositeWidget {
public:
    PROPERTY(GetPicture, get, Get)
    PROPERTY(Deps, deps, Deps)  // the picture is fetched again whenever one of them changes
    PROPERTY(Handle<Draw::Texture>, defaultTexture, DefaultTexture)  // the icon if there is no picture
    PROPERTY(float, defaultSize, DefaultSize, 0.5f)                  // its side, in fractions of the widget's height
    PROPERTY(Dep<Color>, defaultColor, DefaultColor, Theme::Text::Disabled)
    PROPERTY(float, aspectRatio, AspectRatio, 1)  // the widget's width / height, which keeps the icon and the ring square
    PROPERTY(bool, showLoading, ShowLoading, true)
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(bool, maskable, Maskable)

protected:
    Handle<Widget> Setup() override;

private:
    WidgetTransform PlaceSquare(float size) const;
};

}  // namespace Vantrel::UI::Common

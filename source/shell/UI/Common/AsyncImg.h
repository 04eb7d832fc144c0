// A picture that has yet to be fetched: a loading ring, then the picture fades in, or an icon when there is none.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/Common/PictureLoader.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Common {

class AsyncImg : public CompositeWidget {
public:
    PROPERTY(GetPicture, get, Get)
    PROPERTY(Deps, deps, Deps)  // whenever one of them changes, the picture is fetched anew
    PROPERTY(Handle<Draw::Texture>, defaultTexture, DefaultTexture)  // the icon when there is no picture
    PROPERTY(float, defaultSize, DefaultSize, 0.5f)                  // its side, in fractions of the widget's height
    PROPERTY(Dep<Color>, defaultColor, DefaultColor, Theme::Text::Disabled)
    PROPERTY(float, aspectRatio, AspectRatio, 1)  // the widget's, so that what stands in its middle is square
    PROPERTY(bool, showLoading, ShowLoading, true)
    PROPERTY(CancellationToken, token, Token)
    PROPERTY(bool, maskable, Maskable)

protected:
    Handle<Widget> Setup() override;

private:
    WidgetTransform PlaceSquare(float size) const;
};

}  // namespace Vantrel::UI::Common

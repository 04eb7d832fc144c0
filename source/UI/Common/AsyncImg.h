// A picture that has yet to be fetched: a loading ring, then the picture fades in, or an icon when there is none.
#pragma once
#include "Loader.h"
#include "Theme/ThemeSystem.h"
#include "UI/CompositeWidget.h"
#include "draw/Texture.h"

namespace Vantrel::UI::Common {

class AsyncImg : public CompositeWidget {
public:
    // Gives a texture of the widget's own, which is freed when the next one is fetched or the widget is unmounted.
    using GetPicture = std::function<Task<Handle<Draw::Texture>>(CancellationToken)>;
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
    Task<> Fetch(CancellationToken run);
    void Free();
    WidgetTransform PlaceSquare(float size) const;

    std::optional<Loader> loader_;
    Ref<Handle<Draw::Texture>> picture_;
};

}  // namespace Vantrel::UI::Common

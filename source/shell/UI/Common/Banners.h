// A wide picture at the top of a screen that fades out towards its lower edge. BannerBg lies under it in the theme's
// background colour and fades in the same way, so that the picture dissolves into the screen.
#pragma once
#include "UI/NativeWidget.h"

namespace Vantrel::UI::Common {

class BannerBg : public NativeWidget {
protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
};

class BannerImg : public NativeWidget {
public:
    PROPERTY(Dep<Handle<Draw::Texture>>, texture, Texture)
    PROPERTY(Dep<Rect>, uv, UV)  // the part of the picture that has the banner's shape, in fractions
    PROPERTY(bool, maskable, Maskable)

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
};

}  // namespace Vantrel::UI::Common

#include "UI/Common/Texts.h"

namespace Vantrel::UI::Common {

void TextWidget::Bind() {
    auto& shown = Shown();
    shown.font = {fontSize, fontStyle};
    shown.anchor = alignment;
    shown.isMaskable = maskable;
    WatchAndTrigger(color, [&shown](Vantrel::Color now) { shown.color = now; });
    WatchAndTrigger(text, [&shown](String now) { shown.text = std::move(now); });
}

void Lbl::Bind() {
    Shown().smallestSize = fontSize / 2;
    TextWidget::Bind();
}

void TxtH::Bind() {
    Shown().smallestSize = fontSize / 2;
    TextWidget::Bind();
    Watch(text, [this] { ReportPreferredSize(); });
}

// Ignores the height: a single line is equally wide in any room.
float TxtH::GetPreferredWidth(float) { return Shown().PreferredWidth(); }

void TxtV::Bind() {
    if (shrinks) Shown().smallestSize = fontSize / 2;
    TextWidget::Bind();
    Watch(text, [this] { ReportPreferredSize(); });
}

float TxtV::GetPreferredHeight(float room) {
    return shrinks ? Shown().LeastHeight(room) : Shown().PreferredHeight(room);
}

void OverflowH::Bind() {
    Shown().isWrapped = false;
    TextWidget::Bind();
}

}  // namespace Vantrel::UI::Common

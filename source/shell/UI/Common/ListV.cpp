#include "UI/Common/ListV.h"

#include "UI/Common/Containers.h"
#include "base/Numbers.h"
#include "base/Try.h"
#include "loop/Display.h"

namespace Vantrel::UI::Common {

void ListV::Bind() {
    Watch(count, [this] { ReportPreferredSize(); });
}

void ListV::Unbind() {
    for (auto& [row, item] : std::exchange(items_, {})) item->Unmount();
}

void ListV::Layout() {
    for (auto& [row, item] : std::map(items_)) item->Layout();
}

// Building, laying out or unmounting a row may change the count or cull this list again. So the range of rows is computed
// first, and each row is looked up again before it is used.
void ListV::Cull() {
    Rect box = GetObject().Place().Bounds();
    float top = box.Max().y, length = GetPreferredHeight(0), seenFrom = 0, seenTo = 0;
    if (box.height > 0) {
        seenFrom = length * std::clamp((top - Display::Height()) / box.height, 0.0f, 1.0f);
        seenTo = length * std::clamp(top / box.height, 0.0f, 1.0f);
    }
    int first = std::max(ToInt(std::ceil((seenFrom - itemHeight) / (itemHeight + Gap))), 0);
    int last = std::min(ToInt(std::floor(seenTo / (itemHeight + Gap))), count.Value() - 1);

    for (auto& [row, item] : std::map(items_)) {
        if (row >= first && row <= last) continue;
        if (items_.erase(row)) item->Unmount();
    }
    for (int row = first; row <= last && row < count.Value(); ++row) {
        if (auto place = items_.find(row); place != items_.end()) {
            Handle<Widget>(place->second)->Cull();
            continue;
        }
        Handle<Widget> item;
        // Build rows in the list's lifetime, or their watches would end with whichever widget triggered this call.
        BuildWithin([&] { Try([&] { item = createItem(row); }); });
        if (!item) item = New<Div>();
        items_.emplace(row, item->Transform({0, 1}, {1, 1}, {0, -Top(row) - itemHeight}, {0, -Top(row)}));
        MountLate(*item);
    }
}

}  // namespace Vantrel::UI::Common

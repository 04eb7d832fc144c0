// The icon of a bucket, which the engine composes from sprites of the skin. Its size follows the height of the widget.
#pragma once
#include "Running/Runtime.h"
#include "UI/NativeWidget.h"

namespace Vantrel::Runtimes {

class BucketDisplay : public UI::NativeWidget {
public:
    BucketDisplay(const IResultRuntime& runtime, int index) : runtime_(runtime), index_(index) {}

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;

private:
    const IResultRuntime& runtime_;
    int index_;
};

}  // namespace Vantrel::Runtimes

// The icon of a bucket, as the engine puts it together from sprites of the skin. It is as large as the widget is high.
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

// The small graphs under a result. Each shows a ring while a worker draws it, and then becomes a button.
#include "Assets/Assets.h"
#include "Display/BucketDisplay.h"
#include "I18n/Common.h"
#include "I18n/Runtimes.h"
#include "Results/GraphScreens.h"
#include "Stats/Graphs.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/Workers.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
namespace Graphs = Runtimes::Graphs;

class GraphBtn : public UI::CompositeWidget {
public:
    GraphBtn() { height = 320; }
    // Runs on a worker.
    using SamplesOf = std::function<Graphs::Samples(int width)>;
    PROPERTY(SamplesOf, makeSamples, MakeSamples)
    PROPERTY(UI::Widgets, axes, Axes)
    PROPERTY(Handle<UI::Widget>, title, Title)
    PROPERTY(Handler<Handle<Draw::Texture>>, onClick, OnClick)

protected:
    Handle<UI::Widget> Setup() override {
        auto place = New<Div>()->Children({
            New<Bg>()->Color(Theme::Button::Disabled),
            New<Loading>()->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-50, -50}, {50, 50}),
        });
        OnMounted([=, this] { return Draw(place); });
        return place;
    }

private:
    Task<> Draw(Handle<Div> place) {
        auto texture = Graphs::CreateTexture();
        auto work = [make = makeSamples, width = texture->Width(), height = texture->Height()] {
            std::vector<uint8_t> pixels(static_cast<size_t>(width) * height);
            Graphs::Fill(width, height, make(width), pixels);
            return pixels;
        };
        auto pixels = co_await RunOnWorker(work);
        if (!place->IsMounted()) co_return;
        std::ranges::copy(pixels, texture->Pixels().begin());
        texture->Apply();
        place->UpdateChildren({New<Btn>()->OnClick([=, this] { onClick(texture); })->Children({
            New<Rows>()->Margin(10)->Gap(10)->Children({
                New<Div>()->Children({
                    New<Img>()->Texture(texture)->Color(Theme::Text::Soften)->Margin(5),
                    New<Div>()->Children(axes),
                }),
                title,
            }),
        })});
    }
};

auto MakeAxis() { return New<Bg>()->Color(Theme::Text::Normal); }

// Has one axis at the left, and one at the height where the bars begin.
Handle<GraphBtn> MakeInputGraph(const Dep<String>& title, float origin) {
    return New<GraphBtn>()->Title(New<Lbl>()->Text(title)->Height(40))->Axes({
        MakeAxis()->Transform({0, 0}, {0, 1}, {}, {5, 0}),
        MakeAxis()->Transform({0, origin}, {1, origin}, {5, -5 * origin}, {0, 5 - 5 * origin}),
    });
}

// Has one axis at the bottom, and one at the value 0.
Handle<GraphBtn> MakeBucketGraph(const IResultRuntime& runtime, const Graphs::Bucket& bucket) {
    float range = bucket.max - bucket.min, zero = range == 0 ? 0 : std::clamp(-bucket.min / range, 0.0f, 1.0f);
    return New<GraphBtn>()->Title(New<Runtimes::BucketDisplay>(runtime, bucket.index)->Height(40))->Axes({
        MakeAxis()->Transform({zero, 0}, {zero, 1}, {-5 * zero, 5}, {5 - 5 * zero, 0}),
        MakeAxis()->Transform({0, 0}, {1, 0}, {}, {0, 5}),
    });
}

}  // namespace

Routing::RouteSection MakeGraphSection(const Handle<Routing::Router>& router, const IResultRuntime& runtime) {
    auto results = runtime.InputResults();
    auto inputs = std::make_shared<const std::vector<Runtimes::InputResult>>(results.begin(), results.end());
    int count = runtime.InputCount();
    std::vector<Handle<UI::Widget>> graphs{
        MakeInputGraph(I18n::Common.Judgment, 0)->MakeSamples([=](int) { return Graphs::OfJudgments(*inputs, count); })
            ->OnClick([=, &runtime](auto&&) { router->Push([&runtime] { return JudgmentGraph(runtime); }); }),
        MakeInputGraph(I18n::Common.Accuracy, 0.5f)->MakeSamples([=](int) { return Graphs::OfAccuracies(*inputs, count); })
            ->OnClick([=, &runtime](auto&&) { router->Push([&runtime] { return AccuracyGraph(runtime); }); }),
    };
    for (int i = 0; i < runtime.Buckets().Size(); ++i) {
        auto windows = runtime.LevelBucket().subspan(static_cast<size_t>(i) * 6, 6);
        Graphs::Bucket bucket{i, windows[4], windows[5]};
        graphs.push_back(MakeBucketGraph(runtime, bucket)
            ->MakeSamples([=](int width) { return Graphs::OfBucket(*inputs, bucket, width); })
            ->OnClick([=, &runtime](const Handle<Draw::Texture>& texture) {
                router->Push([=, &runtime] { return BucketGraph(runtime, i, texture); });
            }));
    }
    return {Assets::Graph.Get(), I18n::Runtimes.Level.Result.Graphs.Title, std::move(graphs)};
}

}  // namespace Vantrel::Routes

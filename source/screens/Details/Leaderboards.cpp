// The leaderboards of an item: first the best records of each; a button shows all, page by page.
#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Canvas/CanvasSystem.h"
#include "Core/Items.h"
#include "Details/Details.h"
#include "Details/Parts.h"
#include "Fields/ChoiceFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Routing/Layout.h"
#include "Theme/ContentSystem.h"
#include "UI/Common/AsyncImg.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/ListV.h"
#include "UI/Common/Loading.h"
#include "UI/Common/RichTxtV.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Text::Anchor;
using Core::Server::ServerItemLeaderboard, Core::Server::ServerItemLeaderboardRecord;
using Core::Server::ServerItemLeaderboardDetails, Core::Server::ServerItemLeaderboardRecordDetails;
using Record = Shared<ServerItemLeaderboardRecord>;

const auto& Texts = I18n::Routes.Server.Details.Leaderboard;

// A record's row, which expands to show its replays. They are fetched when it is first expanded.
class RecordView : public UI::CompositeWidget {
public:
    RecordView(const ItemPage& page, String leaderboard, Record shown)
        : page_(page), leaderboard_(std::move(leaderboard)), record_(std::move(shown)) {
        height = UI::Size::Preferred;
    }

protected:
    Handle<UI::Widget> Setup() override {
        isExpanded_ = Ref(false);
        isLoading_ = Ref(true);
        details_ = Ref(Shared<ServerItemLeaderboardRecordDetails>());
        auto rows = New<Rows>()->PreferredHeight()->Children({MakeRow()});
        Watch(isExpanded_, [this, rows = rows.Get(), isBuilt = false](bool isExpanded) mutable {
            if (!isExpanded || std::exchange(isBuilt, true)) return;
            rows->AppendChild(MakeBody());
            Spawn(Load());
        });
        return rows;
    }

private:
    Handle<UI::Widget> MakeRow() {
        auto player = ViewAuthor(record_);
        auto banner = New<AsyncImg>()->Get([handle = player.handle](CancellationToken run) {
            return GetUserBanner(ThemeImage::MultiplayerBanner, handle, run);
        })->Deps({player.handle, Content::ContentSystem::Themes()})->DefaultTexture(Assets::Transparent)->ShowLoading(false)
            ->AspectRatio(9)->Token(page_.route->token)->Maskable(true)->Group(0.4f, false, false);
        auto angle = Computed(isExpanded_, [](bool now) { return now ? Assets::AngleUp.Get() : Assets::AngleDown.Get(); });
        auto makeText = [](const Dep<String>& text, Anchor anchor) {
            return New<TxtH>()->Text(text)->Shrinks(true)->Alignment(anchor);
        };
        auto rank = New<Lbl>()->Text(TextUnless(player.isBlacklisted, record_->rank))->Alignment(Anchor::MiddleLeft);
        auto isNarrow = Computed(Canvas::CanvasSystem::Size(), [](Vector2 canvas) { return canvas.x < 760; });
        WatchAndTrigger(isNarrow, [rank](bool now) { rank->Width(now ? 60 : 120); });  // names need the room
        return New<Btn>()->Height(60)->OnClick([this] { isExpanded_.Set(!isExpanded_.Value()); })->Children({
            New<Mask>()->Transform({0, 0}, {0, 1}, {0, 0}, {540, 0})->Children({New<Lazy>()->Child(banner)}),
            New<Cols>()->Margin(15, 10, 10, 10)->Gap(20)->Children({
                rank,
                makeText(player.name, Anchor::MiddleLeft),
                MakeTags(player.tags, UI::Alignment::Start)->Margin(-10, 0, 0, 0),
                makeText(TextUnless(player.isBlacklisted, record_->value), Anchor::MiddleRight),
                New<Img>()->Texture(angle)->Width(40),
            }),
        });
    }

    Handle<UI::Widget> MakeBody() {
        auto content = Computed({isLoading_, details_}, [this] { return UI::Widgets(MakeReplays()); });
        return New<Fields::FieldBody>()->IsExpanded(isExpanded_)->Children({
            New<Bg>()->Color(Theme::Button::Pressed)->Maskable(true),
            New<Rows>()->PreferredHeight()->Main(UI::Alignment::Start)->Gap(20)->Margin(60)->ChildrenReactive(content),
        });
    }

    WidgetList MakeReplays() {
        if (isLoading_.Value()) return MakeWaiting(loading_);
        if (!details_.Value()) return {MakeFailure()};
        auto replays = details_.Value()->replays;
        if (replays.IsEmpty()) return {MakeNote(Texts.NoReplays)};
        return {New<ListV>()->ItemHeight(ItemCard::GetHeight(ItemType::Replay))->Count(replays.Size())->CreateItem([=, this](int i) {
            auto replay = replays[i];
            return New<ItemCard>(ItemType::Replay)->Item(replay)->Client(page_.source)->Token(page_.route->token)->Maskable(true)
                ->OnClick([page = page_, replay] { OpenItem(page.route->router, page.source, replay, page.onItem); });
        })};
    }

    Task<> Load() {
        try {
            details_.Set(co_await page_.source->GetLeaderboardRecordDetails(page_.item, leaderboard_, record_->name,
                {.loading = loading_, .token = page_.route->token, .router = page_.route->router}));
        } catch (const std::exception&) {  // the error has been shown
        }
        isLoading_.Set(false);
    }

    ItemPage page_;
    String leaderboard_;
    Record record_;
    Ref<bool> isExpanded_, isLoading_;
    Ref<String> loading_{String("")};
    Ref<Shared<ServerItemLeaderboardRecordDetails>> details_;
};

class LeaderboardsView : public SummarySection<ServerItemLeaderboardDetails, ServerItemLeaderboardRecord> {
public:
    LeaderboardsView(const ItemPage& shownOn, Array<Shared<ServerItemLeaderboard>> leaderboards)
        : SummarySection(shownOn), leaderboards_(std::move(leaderboards)) {}

protected:
    Handle<UI::Widget> Setup() override {
        LoadWhileMounted();
        page.route->layout->Keep("leaderboard", chosen_);
        if (chosen_.Get() >= leaderboards_.Size()) chosen_.Set(0);  // there are fewer now
        Watch({chosen_, SubmittedResults()}, [this] { BeginAnew(); });
        Watch(page.route->layout->isInFront, [this](bool isInFront) {  // behind a play, a failed request offers no retry
            if (isInFront && std::exchange(hasBegunBehind_, false) && !isLoading.Get() && !summary) loader.Load();
        });
        Fields::Options<int> titles;
        for (int i = 0; i < leaderboards_.Size(); ++i) titles.Set(i, I18n::Text(leaderboards_[i]->title));
        auto description = Computed({chosen_, I18n::Update()}, [this] { return UI::Widgets(MakeDescription()); });
        auto content = Computed({isLoading, isListShown, list->isLoading}, [this] { return UI::Widgets(MakeContent()); });
        return New<Rows>()->PreferredHeight()->Children({
            New<Fields::SimpleSelect>(Fields::MakeChoices(chosen_, titles)),
            New<Rows>()->PreferredHeight()->ChildrenReactive(description),
            New<Rows>()->PreferredHeight()->Gap(20)->Margin(0, 60, 0, 0)->ChildrenReactive(content),
        });
    }

    Task<Shared<ServerItemLeaderboardDetails>> FetchSummary(Web::RequestConfig config) override {
        return page.source->GetLeaderboardDetails(page.item, ChosenLeaderboard().name, config);
    }
    Task<Answer> FetchPage(Clients::Page wanted, Web::RequestConfig config) override {
        auto answer = co_await page.source->GetLeaderboardRecordList(page.item, ChosenLeaderboard().name, wanted, config);
        co_return Answer{answer->pageCount, answer->cursor, answer->records};
    }

private:
    const ServerItemLeaderboard& ChosenLeaderboard() const { return *leaderboards_[chosen_.Value()]; }

    void BeginAnew() {
        hasBegunBehind_ = !page.route->layout->isInFront.Get();
        isListShown.Set(false);
        list->cache = {};
        loader.Load();
        list->Cancel();
    }

    WidgetList MakeDescription() {
        if (ChosenLeaderboard().description.IsBlank()) return {};
        return {New<RichTxtV>()->Text(I18n::MultilineTextValue(ChosenLeaderboard().description))->Client(page.source)
            ->Router(page.route->router)->Margin(0, 60, 0, 0)};
    }

    WidgetList MakeContent() {
        auto makeRecord = [this](const Record& record) { return New<RecordView>(page, ChosenLeaderboard().name, record); };
        if (isListShown.Value()) return list->MakeWidgets(Texts.NoRecords, makeRecord);
        if (isLoading.Value()) return MakeWaiting(loading);
        if (!summary) return {MakeFailure()};
        return MakeTopItems(summary->topRecords, Texts.NoRecords, makeRecord);
    }

    Array<Shared<ServerItemLeaderboard>> leaderboards_;
    Ref<int> chosen_{0};
    bool hasBegunBehind_ = false;  // to load again, while another screen or a play covered this one
};

}  // namespace

Handle<UI::Widget> MakeLeaderboards(const ItemPage& page, const Array<Shared<ServerItemLeaderboard>>& leaderboards) {
    return New<LeaderboardsView>(page, leaderboards);
}

}  // namespace Vantrel::Routes

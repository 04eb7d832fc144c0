// What players write about an item: first the comments that its source has put on top; a button shows all, page by page.
#include "Assets/Assets.h"
#include "Browsing/ItemViews.h"
#include "Core/Server/ServerItemCommunity.h"
#include "Details/Actions.h"
#include "Details/Details.h"
#include "Details/Parts.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "UI/Common/Avatars.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/RichTxtV.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/WallClock.h"
#include "loop/Window.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;
using Text::Anchor;
using Core::Server::ServerItemCommunityComment, Core::Server::ServerItemCommunityInfo;
using Comment = Shared<ServerItemCommunityComment>;

const auto& Texts = I18n::Routes.Server.Details.Community;

Handle<Draw::Texture> GetFormIcon(const ServerForm& form) {
    auto icon = Assets::GetIcon(form.icon);
    return icon ? icon : Assets::Community.Get();
}

class CommentView : public UI::CompositeWidget {
public:
    CommentView(const ItemPage& page, Comment shown, Handler<Shared<ServerForm>> onAction)
        : page_(page), comment_(std::move(shown)), onAction_(std::move(onAction)) {
        height = UI::Size::Preferred;
    }

protected:
    Handle<UI::Widget> Setup() override {
        auto author = ViewAuthor(comment_);
        auto avatar = New<UserAvatarByHandle>()->IsBlacklisted(author.isBlacklisted)->Handle(author.handle)->Token(page_.route->token);
        auto text = Computed({author.isBlacklisted, I18n::Update()}, [comment = comment_, author] {
            return author.isBlacklisted.Get() ? String("-") : I18n::MultilineTextValue(comment->content);
        });
        return New<Container>()->Children({
            New<Bg>()->Color(Theme::Button::Disabled),
            New<Div>()->Transform({0, 1}, {0, 1}, {20, -100}, {100, -20})->Children({New<Lazy>()->Child(avatar)}),
            New<Rows>()->PreferredHeight()->Margin(120, 20, 20, 20)->Children({
                MakeHead(author),
                New<RichTxtV>()->Text(text)->Client(page_.source)->Router(page_.route->router)->Margin(0, 10),
                MakeButtons(),
            }),
        });
    }

private:
    Handle<UI::Widget> MakeHead(const AuthorView& author) {
        auto makeText = [](Dep<String> text, Anchor anchor) {
            return New<TxtH>()->Text(std::move(text))->Color(Theme::Text::Soften)->FontSize(24)->Alignment(anchor)->Shrinks(true);
        };
        return New<Cols>()->Height(30)->Gap(30)->Children({
            New<Container>()->FullHeight()->Children({
                MakeAuthorButton(comment_, page_.source, page_.route->router),
                makeText(author.name, Anchor::MiddleLeft),
            }),
            MakeTags(author.tags, UI::Alignment::Start)->Margin(-15, -5, 0, -5),
            makeText(WallClock::ToText(comment_->time), Anchor::MiddleRight),
        });
    }

    Handle<UI::Widget> MakeButtons() {
        WidgetList buttons;
        for (auto& form : comment_->actions) {
            buttons.push_back(New<ImgBtn>()->Icon(GetFormIcon(*form))->OnClick(IgnoreDoubleTap([onAction = onAction_, form] {
                onAction(form);
            })));
        }
        buttons.push_back(New<ImgBtn>()->Icon(Assets::Copy.Get())->Enabled(!comment_->content.IsBlank())->OnClick([this] {
            Loop::SetClipboard(I18n::MultilineTextValue(comment_->content).ToStd());
            page_.route->router->ShowSuccess([] { return I18n::Common.CopySuccess.Title; });
        }));
        return New<Cols>()->Height(60)->Gap(10)->Main(UI::Alignment::End)->Margin(0, 10, 0, 0)->Children(std::move(buttons));
    }

    ItemPage page_;
    Comment comment_;
    Handler<Shared<ServerForm>> onAction_;
};

class CommunityView : public SummarySection<ServerItemCommunityInfo, ServerItemCommunityComment> {
public:
    using SummarySection::SummarySection;

protected:
    Handle<UI::Widget> Setup() override {
        LoadWhileMounted();
        auto content = Computed({isLoading, isListShown, list->isLoading}, [this] { return UI::Widgets(MakeContent()); });
        return New<Rows>()->PreferredHeight()->Gap(60)->ChildrenReactive(content);
    }
    Task<Shared<ServerItemCommunityInfo>> FetchSummary(Web::RequestConfig config) override {
        return page.source->GetCommunityInfo(page.item, config);
    }
    Task<Answer> FetchPage(Clients::Page wanted, Web::RequestConfig config) override {
        auto answer = co_await page.source->GetCommunityCommentList(page.item, wanted, config);
        co_return Answer{answer->pageCount, answer->cursor, answer->comments};
    }

private:
    WidgetList MakeContent() {
        if (isLoading.Value()) return {New<Rows>()->PreferredHeight()->Gap(20)->Children(MakeWaiting(loading))};
        if (!summary) return {MakeFailure()};
        WidgetList content;
        if (!summary->actions.IsEmpty()) content.push_back(MakeActions());
        auto makeComment = [this](const Comment& comment) { return MakeComment(comment); };
        auto comments = isListShown.Value() ? list->MakeWidgets(Texts.NoComments, makeComment)
                                            : MakeTopItems(summary->topComments, Texts.NoComments, makeComment);
        content.push_back(New<Rows>()->PreferredHeight()->Gap(20)->Children(std::move(comments)));
        return content;
    }

    Handle<UI::Widget> MakeActions() {
        WidgetList buttons;
        for (auto& form : summary->actions) {
            buttons.push_back(MakeButton(GetFormIcon(*form), I18n::Text(form->title), IgnoreDoubleTap([this, form] {
                return RunFormAction(form, nullptr);
            })));
        }
        return New<Grd>()->Children(std::move(buttons));
    }

    Handle<UI::Widget> MakeComment(const Comment& comment) {
        return New<CommentView>(
            page, comment, [this, comment](const Shared<ServerForm>& form) { return RunFormAction(form, comment->name); });
    }

    // ---- Actions on comments and the community ----

    // What the source wants to be reloaded. The answer to an upload adds to the first one.
    struct Outcome {
        bool shouldUpdateCommunity = false, shouldUpdateComments = false;
        int page = -1;
        void Add(const auto& answer) {
            shouldUpdateCommunity |= answer.shouldUpdateCommunity;
            shouldUpdateComments |= answer.shouldUpdateComments;
            if (answer.shouldNavigateCommentsToPage >= 0) page = answer.shouldNavigateCommentsToPage;
        }
    };
    static Task<Clients::WantedFiles> Submit(
        ItemPage page, String comment, std::shared_ptr<Outcome> outcome, ServerFormData data, Web::RequestConfig config) {
        auto answer = co_await page.source->SubmitCommunityAction(page.item, comment, data, config);
        *outcome = {};  // drops the answers of an earlier attempt, whose upload failed
        outcome->Add(*answer);
        co_return Clients::WantedFiles{answer->key, answer->hashes};
    }
    static Task<> UploadFiles(ItemPage page, String comment, std::shared_ptr<Outcome> outcome, ServerFormData data,
        Clients::WantedFiles wanted, Web::RequestConfig config) {
        outcome->Add(*co_await page.source->UploadCommunityAction(page.item, comment, data, wanted, config));
    }

    // Acts on the comment of this name, or on the whole community if it is null.
    Task<> RunFormAction(Shared<ServerForm> form, String comment) {
        auto outcome = std::make_shared<Outcome>();
        return RunAction({{form}, ForConfirming(Assets::Community, Texts.Title), page.source, Handle(page.route),
            std::bind_front(&Submit, page, comment, outcome), std::bind_front(&UploadFiles, page, comment, outcome),
            GetActionSuccess(page.item->GetType()), [=, self = Handle(this)] { self->ApplyOutcome(*outcome); }});
    }

    void ApplyOutcome(const Outcome& outcome) {
        bool isListWanted = outcome.shouldUpdateComments || outcome.page >= 0;
        if (outcome.shouldUpdateCommunity || isListWanted) page.showSection();
        if (outcome.shouldUpdateCommunity) loader.Load();
        if (!isListWanted) return;
        auto& cache = list->cache;
        if (outcome.page >= 0 && cache.HasEnd()) cache.page = outcome.page;
        else if (outcome.page >= 0) cache.Clear();
        cache.ForgetChanged();
        isListShown.Set(true);
        list->Load();
    }
};

}  // namespace

Handle<UI::Widget> MakeCommunity(const ItemPage& page) { return New<CommunityView>(page); }

}  // namespace Vantrel::Routes

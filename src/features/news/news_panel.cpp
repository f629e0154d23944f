/*
 * Fills a page with one article and carries out what its buttons ask for. setUp() stores the
 * article, has the page draw itself through the virtual setAssets(), and then listens to the
 * article and its scheduler row so that the button goes away when there is nothing left to take.
 * The article's own button either opens a dialog or sends takePresent() to the server. Replies and
 * purchases can arrive after the page is gone, so their handlers carry copies of what they need
 * instead of reaching back to it.
 */
#include "features/news/news_panel.hpp"

#include "base/text/strings.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/localization/string_localized.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/settings.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/minigames/games/mini_game_invoker.hpp"
#include "features/news/modal_news.hpp"
#include "features/news/news_live_operation.hpp"
#include "features/puzzles/area/modal_puzzle_area.hpp"
#include "features/store/purchase/publishing_iap.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/live/schedule.hpp"

const ClassInfo NewsPanel::info(
    "NewsPanel", &MonoStateMachine::info, makes<NewsPanel>(),
    {field("_promoArt", &NewsPanel::_promoArt), field("_description", &NewsPanel::_description),
     field("_textTitle", &NewsPanel::_textTitle), field("_button", &NewsPanel::_button),
     field("_buttonText", &NewsPanel::_buttonText), field("_saleBanner", &NewsPanel::_saleBanner),
     field("_saleText", &NewsPanel::_saleText)},
    {method("tapButton", &NewsPanel::tapButton), method("openPuzzle", &NewsPanel::openPuzzle),
     method("openDailySale", &NewsPanel::openDailySale), method("openMiniGame", &NewsPanel::openMiniGame),
     method("openDailySpin", &NewsPanel::openDailySpin), method("openFacebook", &NewsPanel::openFacebook),
     method("openPlayStore", &NewsPanel::openPlayStore), method("openShop", &NewsPanel::openShop),
     method("openEventModal", &NewsPanel::openEventModal), method("openClub", &NewsPanel::openClub),
     method("directPurchase", &NewsPanel::directPurchase)});

// The purchase comes to its end also when the news are closed.
class NewsPanel::Buyer : public IIAPDelegate {
public:
    explicit Buyer(int32_t purchaseId) : _purchaseId(purchaseId) {}

private:
    // The ways a purchase can go wrong end in a message, and success ends in the dialog of
    // received items, looked up by the purchase id among "iaps".
    void onRefused() override { apologize(); }
    void onTranscationAlreadyInProgress() override { explain("purchase_on_its_way"); }
    void onTransactionFailed(const Text& reason) override { explain(ExplanationOf(reason)); }
    void onServerFailed(const ServerRequest&) override { apologize(); }
    void onServerSuccess(const ServerRequest&, const Value&) override { ModalItemsReceived::Make(_purchaseId, "iaps"); }
    static void apologize() { explain("purchase_failed"); }
    // An empty explanation opens no dialog at all.
    static void explain(const Text& why) {
        if (!why.empty()) ModalMessage::Make(StringLocalized(why));
    }

    int32_t _purchaseId;
};

// The article must be stored before setAssets(), which reads its texts from _newsLiveOp.
void NewsPanel::setUp(NewsLiveOperation& article) {
    _newsLiveOp = &article;
    setAssets();
    if (auto* button = _button ? _button->get<Button>() : nullptr)
        restWhileAsked(*button, "NewsPayout", {{"scheduler_id", article.id()}});
    article.onEnded.add(this, [this] {
        if (_button) _button->setActive(false);
    });
    // The row changes when the server's payment comes in, so the button disappears without the
    // page being drawn again.
    article.schedulerDataRow()->onUpdate.add(this, [this](TabulonRow*) {
        if (_button && _newsLiveOp->hasPaid()) _button->setActive(false);
    });
}

// The dialog goes first, and a present is fetched just when there is no dialog. An article with
// neither, or one already paid, leaves the tap without effect.
void NewsPanel::tapButton() {
    if (!_newsLiveOp->prefabKey().empty()) return MonoModal::Make(_newsLiveOp->prefabKey());
    if (_newsLiveOp->holdsPresent()) takePresent([] {});
}

// He sees what he got also when he has left the news meanwhile.
void NewsPanel::takePresent(Action then, Action answered, Ref<MonoModal> closesNext) {
    // Set before the reply and not cleared by a refusal: it tells that he asked, not that he was
    // paid.
    _hasAsked = true;
    // The payout and the row are captured here because the reply may come when the page has
    // closed; the handler uses no member of the panel.
    ServerBase::NewsPayout(_newsLiveOp->id(), [=, payout = _newsLiveOp->payout(),
                                               mine = _newsLiveOp->schedulerDataRow()](const ServerRequest& reply) {
        // Runs on success and on refusal alike, before any dialog is made, while `then` waits
        // until that dialog is done with.
        if (answered) answered();
        if (reply.wasSuccessful())
            return afterClosing(
                ModalItemsReceived::Make(TabulonML::Make(payout), {.autoClaim = true, .closesNext = closesNext}), then);
        mine->getInt("has_paid") == 0 ? apologizeForReward(then) : then();  // else he has asked twice
    });
}

void NewsPanel::openPuzzle() {
    ModalPuzzleArea::Make();
}
void NewsPanel::openDailySale() {
    constexpr int32_t news = 14;
    RollCallLocation::Make(news, {}, &object())->fire();
}
void NewsPanel::openMiniGame() {
    MiniGameInvoker::PlayMiniGame();
}
void NewsPanel::openDailySpin() {
    ModalDailySpinV2::Make();
}
void NewsPanel::openFacebook() {
    Helpers::OpenUrl(Helpers::settingString("FB Url", "").view());
}
void NewsPanel::openPlayStore() {
    Helpers::OpenAppStore();
}
// The tab comes from the template as text: "3" is passed on as 3, an empty one as -1.
void NewsPanel::openShop(const Text& tab) {
    Helpers::OpenShop(tab.empty() ? -1 : Helpers::ToInt32(tab));
}
void NewsPanel::openClub() {
    Helpers::OpenClub();
}

// The event is looked up when `open` runs, not at the tap. If the page lies in the news dialog,
// that dialog leaves first, and an event that cannot be found by then opens nothing. The id is
// captured by value, so it outlasts the page's text.
void NewsPanel::openEventModal(const Text& schedulerId) {
    Action open = [schedulerId] {
        LiveOperation* event =
            schedulerId.empty() ? nullptr : LiveOps::FindItemByContentId(Helpers::ToInt32(schedulerId));
        if (event) event->openLiveOp();
    };
    auto* news = object().getAbove<ModalNews>();
    news ? news->leave(open) : open();
}

// The delegate holds the purchase id and no pointer to the page. An empty id is turned away before
// it can be converted into a number.
void NewsPanel::directPurchase(const Text& iap) {
    if (iap.empty()) return;
    int32_t purchaseId = Helpers::ToInt32(iap);
    PublishingIAP::Purchase(purchaseId, std::make_shared<Buyer>(purchaseId));
}

// A single article

class SharedSingleNewsPanel::ParentState : public StateOf<SharedSingleNewsPanel> {};
// Neither state does anything on its own; they mark whether the page has been filled.
class SharedSingleNewsPanel::StateLoading : public ParentState {};
class SharedSingleNewsPanel::StateReady : public ParentState {};

const ClassInfo SharedSingleNewsPanel::info("SharedSingleNewsPanel", &NewsPanel::info, makes<SharedSingleNewsPanel>(),
                                            {field("_scrollRect", &SharedSingleNewsPanel::_scrollRect)});

// Loading must be entered before the base's setUp(), because that calls setAssets(), which ends in
// Ready. The other way round the page would stay in Loading.
void SharedSingleNewsPanel::setUp(NewsLiveOperation& article) {
    toState<StateLoading>();
    NewsPanel::setUp(article);
}

void SharedSingleNewsPanel::setAssets() {
    auto words = [](const Text& written) { return StringLocalized(written).value(); };
    _canvasGroup = object().get<CanvasGroup>();
    _textTitle->setText(words(_newsLiveOp->title()));
    // The banner is only ever switched on here, so without a sale text it stays as the template
    // has it.
    if (!_newsLiveOp->saleText().empty()) {
        _saleBanner->setActive(true);
        _saleText->setText(words(_newsLiveOp->saleText()));
    }
    // Replaced after localizing, so that a "<br>" within the translated text becomes a line break
    // too.
    _description->setText(Strings::replace(words(_newsLiveOp->description()).view(), "<br>", "\n"));
    bool paysOnly = _newsLiveOp->prefabKey().empty() && !_newsLiveOp->payout().none();
    // A button with something to do is shown and labelled. An article with a payout, no
    // "prefab_key" and has_paid 1 hides it, since nothing is left to fetch; with a "prefab_key" it
    // stays, paid or not, as the dialog can be opened again.
    if (!_newsLiveOp->prefabKey().empty() || paysOnly) {
        _button->setActive(!(paysOnly && _newsLiveOp->hasPaid()));
        _buttonText->setText(words(_newsLiveOp->buttonText()));
    }
    Helpers::SetContent(_promoArt.get(), _newsLiveOp->promoArt());
    toState<StateReady>();
}

// The group is found in setAssets(), so a call before that, or on a template without one, changes
// nothing.
void SharedSingleNewsPanel::setTransparent(bool transparent) {
    if (!_canvasGroup) return;
    _canvasGroup->object().setActive(!transparent);
    _canvasGroup->setAlpha(transparent ? 0 : 1);
}

void SharedSingleNewsPanel::toActive() {
    toState<StateReady>();
}

/*
 * Runs the education dialog from its opening to what follows it. On opening it reads its row,
 * fills pictures and looks, reports the education as seen and then sets up pages and dots. Turning
 * by button or swipe ends in showPanel(), as does a tap on another dot, so page, index and dot
 * stay in step. The server's answer may arrive at any time, even after closing; what it pays is
 * kept in _payout until the player taps ready. educationClose() then closes the dialog and starts
 * whatever comes next.
 */
#include "features/tutorial/education/modal_education1.hpp"

#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/looks/look_items.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/shared_supply_item_display.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/tutorial/education/education_pictures.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/tabs/tab_control.hpp"
#include "net/commands/live/operations.hpp"
#include "net/pipeline/server_request.hpp"

using Education = ModalEducation1;

template <>
const std::vector<Field> ConvertStruct<Education::supplyDisplayCollection>::fields = {
    field("_chickletsWithSupplies", &Education::supplyDisplayCollection::_chickletsWithSupplies),
    field("_fillIndexCounter", &Education::supplyDisplayCollection::_fillIndexCounter)};

const ClassInfo Education::info(
    "ModalEducation1", &MonoModalAnimated::info, makes<Education>(),
    {field("_panels", &Education::_panels), field("_tabControl", &Education::_tabControl),
     field("_loadingStateController", &Education::_loadingStateController),
     field("_displayItemSets", &Education::_displayItemSets), field("_swipeSoundEffect", &Education::_swipeSoundEffect),
     field("_eventPanel1", &Education::_eventPanel1), field("_eventPanel2", &Education::_eventPanel2),
     field("_eventPanel3", &Education::_eventPanel3), field("_eventPanel4", &Education::_eventPanel4),
     field("_eventPanel5", &Education::_eventPanel5), field("_eventPanel6", &Education::_eventPanel6),
     field("_eventPanel7", &Education::_eventPanel7), field("_eventLogo", &Education::_eventLogo),
     field("_customization1", &Education::_customization1), field("_customization2", &Education::_customization2),
     field("_switching", &Education::_switching), field("_premiumMilestone", &Education::_premiumMilestone),
     field("_vovudiVevov", &Education::_vovudiVevov), field("_vovudiVevovPremium", &Education::_vovudiVevovPremium)},
    {method("tapNext", &Education::tapNext), method("tapPrev", &Education::tapPrev),
     method("tapReady", &Education::tapReady), method("educationClose", &Education::educationClose)});

namespace {
constexpr float intoTheRoomOfDots = -40;  // where a single page stands
}

class Education::ParentState : public StateOf<Education> {};
class Education::StateSingle : public ParentState {};
class Education::StateMultiple : public ParentState {};
// Loading and ready belong to _loadingStateController, a machine of its own, while single and
// multiple are states of the dialog. The two pairs therefore change independently.
class Education::StateLoading : public MonoState {};
class Education::StateReady : public MonoState {};

void Education::Make(bool canOpenLiveOpModal, Action callback, Step<Education> initialization, const Text& key) {
    MonoModal::Make<Education>(
        [=](Education& dialog) {
            // The caller's own initialization comes last, so it can overrule the flag and the
            // callback set here. It may be empty.
            dialog.initCanOpenLiveOp(canOpenLiveOpModal).initCallback(callback);
            if (initialization) initialization(dialog);
        },
        key);
}

Education& Education::initCanOpenLiveOp(bool canOpenModal) {
    _canOpenLiveOpModal = canOpenModal;
    return *this;
}

Education& Education::initCallback(Action callback) {
    _callback = std::move(callback);
    return *this;
}

// Opening

void Education::make() {
    MonoModalAnimated::make();
    Map own = data().value_or(Map());
    // Has to come before markSeen(), which needs the live operation and the education's id.
    readData(own);
    fillPictures(own);
    showCustomizations(own);
    markSeen();
    // No page at all counts as single too, which turns swiping off.
    _panels.size() < 2 ? void(toState<StateSingle>()) : void(toState<StateMultiple>());
    // Only the first page starts visible, matching _currentPanel at 0. With no pages the loop body
    // never runs, so front() is not called on an empty list.
    for (const Ref<Object>& page : _panels) page->setActive(page == _panels.front());
    if (_panels.size() == 1) _panels.front()->setAnchoredPosition({0, intoTheRoomOfDots});
    if (_tabControl) {
        // Connected before the tabs are added. Should adding them report the first tab as
        // selected, tapTab() ignores it, since that page is already the current one.
        _tabs = _tabControl->onTabSelected.add(this, &Education::tapTab);
        _tabControl->addTabs(static_cast<int>(_panels.size()));
    }
    if (own.has("supply_items")) fillSupplies();
}

void Education::readData(const Map& data) {
    // Without a scheduler_id there is no live operation, and then neither a request is sent nor
    // another dialog opened.
    if (data.has("scheduler_id")) _liveOp = LiveOps::FindItemByContentId(Helpers::ToInt32(data["scheduler_id"]));
    _educationId = Helpers::ToInt32(data["education_id"]);
    _openLiveOpModal = _liveOp && Helpers::ToInt32(_liveOp->data()["open_liveop"]) == 1;
}

void Education::fillPictures(const Map& data) {
    EducationPictures pictures;
    // The flags are tried in this order, and a later one only as long as there are no pages. If
    // two are set, the second serves as a fallback for a row that lacks the words of the first.
    if (_premiumMilestone) pictures = EducationPictures::ofMilestones(data);
    if (_vovudiVevov && pictures.pages.empty()) pictures = EducationPictures::ofDecorating(data);
    if (_vovudiVevovPremium && pictures.pages.empty()) pictures = EducationPictures::ofMoreDecorating(data);
    if (_eventLogo && !pictures.logo.empty()) Helpers::SetContent(_eventLogo.get(), pictures.logo);
    // The longest set, that of ofDecorating(), has seven pages and just fits. The loop below goes
    // by the number of pages, so a longer set needs more slots here. A slot that is not authored
    // is skipped.
    const std::array slots{_eventPanel1, _eventPanel2, _eventPanel3, _eventPanel4,
                           _eventPanel5, _eventPanel6, _eventPanel7};
    for (size_t page = 0; page < pictures.pages.size(); ++page)
        if (slots[page]) Helpers::SetContent(slots[page].get(), pictures.pages[page]);
}

// Only daubers can be looked at here.
void Education::showCustomizations(const Map& data) {
    constexpr int32_t daubers = 1;
    // The previews are handled as a pair: if one of them or one of the keys is missing, both stay
    // as authored. Past this point each is judged by itself, and one whose look is unknown or no
    // dauber is hidden.
    if (!_customization1 || !_customization2) return;
    if (!data.has("customization_id_1") || !data.has("customization_id_2")) return;
    for (auto [preview, key] :
         {std::pair{_customization1, "customization_id_1"}, {_customization2, "customization_id_2"}}) {
        int32_t id = Helpers::ToInt32(data[key]);
        TypeRowPtr look = TypeSelect::Select("customizations", id);
        bool shown = look && look->getInt("group") == daubers;
        preview->object().setActive(shown);
        if (shown) preview->init(id);
    }
}

void Education::fillSupplies() {
    for (const supplyDisplayCollection& set : _displayItemSets) {
        // Fetched anew for each set, and each set begins at the front of its list.
        auto supplies = ProgressCraftingLiveOperation::GetChickletSupplies(ProgressCraftingLiveOperation::Sort::Full);
        int32_t next = 0;
        for (const Ref<Object>& holder : set._chickletsWithSupplies) {
            auto* display = holder ? holder->getBelow<SharedSupplyItemDisplay>() : nullptr;
            if (!display) continue;
            display->initSupplyItemsRandomRange(supplies, next);
            // With a counter of 2 the displays start at 0, 2 and 4. With a counter of 0 and
            // displays of three supplies they start at 0, 3 and 6. A holder without a display does
            // not move the start.
            next += set._fillIndexCounter >= 1 ? set._fillIndexCounter : display->supplyCount();
        }
    }
}

// Seen

void Education::markSeen() {
    // Without an operation, or when it was seen before, nothing is sent and the dialog is ready at
    // once.
    if (!_liveOp || _liveOp->hasSeen()) return setReady();
    if (_loadingStateController) _loadingStateController->toState(StateClass::of<StateLoading>());
    // Who has closed it before the answer finds what it has paid on his counters.
    auto answered = [dialog = Ref(this), liveOp = _liveOp](const ServerRequest& reply) {
        // The operation is told even when the dialog has gone, but only on success, so a failed
        // request does not count as played.
        if (liveOp && reply.wasSuccessful()) liveOp->educationPlayed();
        if (dialog && !dialog->closing())
            dialog->afterSeenRequest(reply);
        else
            SharedInventoryToast1::ResetAmounts(*Helpers::ServerRequestPayout(reply));
    };
    Server::LiveOpsEducationSeen(_liveOp->id(), _educationId, answered);
    // With an education id of 0 the player need not wait for the answer. The request is sent all
    // the same, and its answer can still bring a payout.
    if (_educationId == 0) setReady();
}

// A failed reply or one without a payout leaves _payout as it is, but ready is set in either case;
// otherwise the player would be stuck in the loading state.
void Education::afterSeenRequest(const ServerRequest& reply) {
    if (reply.wasSuccessful() && !reply["payout"].none()) _payout = Helpers::ServerRequestPayout(reply);
    setReady();
}

void Education::setReady() {
    if (_loadingStateController) _loadingStateController->toState(StateClass::of<StateReady>());
}

// Turning pages

Object* Education::currentPanel() const {
    // Null when there are no pages, which showPanel() tests for.
    return _currentPanel < _panels.size() ? _panels[_currentPanel].get() : nullptr;
}

// The old page must be hidden before the index changes, since currentPanel() goes by the index.
// The dot comes last: if selecting it calls tapTab(), that finds the index already current and
// stops, so the two don't call each other in a circle.
void Education::showPanel(size_t index) {
    if (Object* page = currentPanel()) page->setActive(false);
    _currentPanel = index;
    if (Object* page = currentPanel()) page->setActive(true);
    if (_tabControl) _tabControl->selectById(static_cast<int32_t>(index));
}

void Education::tapNext() {
    if (!_panels.empty()) showPanel((_currentPanel + 1) % _panels.size());
}

void Education::tapPrev() {
    // The size is added before 1 is taken away because the index is unsigned: on page 0 of 3 this
    // gives (0 + 3 - 1) % 3 = 2, the last page.
    if (!_panels.empty()) showPanel((_currentPanel + _panels.size() - 1) % _panels.size());
}

void Education::tapTab(int32_t tabId) {
    // A negative id becomes a huge number here and fails the test against the size below.
    auto index = static_cast<size_t>(tabId);
    if (index != _currentPanel && index < _panels.size()) showPanel(index);
}

void Education::dragTap(SwipeDirection swipe) {
    if (!state<StateMultiple>() || _switching) return;
    SoundPlayer::PlaySoundClip(_swipeSoundEffect);
    // Every direction other than left turns back.
    swipe == SwipeDirection::Left ? tapNext() : tapPrev();
}

// Leaving

void Education::tapReady() {
    // Only the first tap goes through the payout and what follows. A later one just closes the
    // dialog, without the callback or the operation's dialog.
    if (std::exchange(_hasSeen, true)) return close();
    if (!_payout || _payout->tokens().empty()) return educationClose();
    // What was paid is shown first, and educationClose() waits until that dialog has closed.
    afterClosing(ModalItemsReceived::Make(_payout, {.closesNext = this}),
                 whileAlive(this, [this] { educationClose(); }));
}

void Education::educationClose() {
    _tabs.disconnect();
    // Both sides must agree: the caller by _canOpenLiveOpModal and the operation's data by
    // _openLiveOpModal.
    Ref<LiveOperation> own = _openLiveOpModal && _canOpenLiveOpModal ? _liveOp : Ref<LiveOperation>();
    // Taken out before close(), so the callback no longer depends on the dialog's fields and a
    // second call finds none to run. The operation's dialog is opened before the callback runs.
    Action callback = std::exchange(_callback, {});
    close();
    if (own) own->openLiveOp();
    if (callback) callback();
}

#include "features/decorating/boxes/modal_supply_box_open.hpp"

#include "base/value/convert.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/deferred.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/leaves/cell.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token_supply_box.hpp"
#include "display/tokens/crafting_item_seen_manager.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/decorating/boxes/opening_box.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/side/season_art.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "fx/flight/flying_art.hpp"

using BoxDialog = ModalSupplyBoxOpen;

const ClassInfo BoxDialog::info("ModalSupplyBoxOpen", &ModalItemsConverted::info, makes<BoxDialog>(),
                                {field("_boxAnchor", &BoxDialog::_boxAnchor),
                                 field("_summary", &BoxDialog::_summary),
                                 field("_summaryImages", &BoxDialog::_summaryImages),
                                 field("_inventoryStateControl", &BoxDialog::_inventoryStateControl),
                                 field("_button", &BoxDialog::_button),
                                 field("_rewards", &BoxDialog::_rewards),
                                 field("_canvasRoot", &BoxDialog::_canvasRoot),
                                 field("_heading", &BoxDialog::_heading),
                                 field("_scrolRect", &BoxDialog::_scrolRect),
                                 field("_display", &BoxDialog::_display),
                                 field("_count", &BoxDialog::_count),
                                 field("_logo", &BoxDialog::_logo),
                                 field("_figure", &BoxDialog::_figure),
                                 field("_logoPath", &BoxDialog::_logoPath),
                                 field("_classicBoxOpenSound", &BoxDialog::_classicBoxOpenSound),
                                 field("_superBoxOpenSound", &BoxDialog::_superBoxOpenSound),
                                 field("_splendidBoxOpenSound", &BoxDialog::_splendidBoxOpenSound),
                                 field("_stupendousBoxOpenSound", &BoxDialog::_stupendousBoxOpenSound),
                                 field("_suppliesAppearSound", &BoxDialog::_suppliesAppearSound),
                                 field("_suppliesTweenSound", &BoxDialog::_suppliesTweenSound),
                                 field("_backingAreaTransform", &BoxDialog::_backingAreaTransform),
                                 field("_backingAreaTweenSpeed", &BoxDialog::_backingAreaTweenSpeed),
                                 field("_scalingEase", &BoxDialog::_scalingEase),
                                 field("_canvasFadeOutDuration", &BoxDialog::_canvasFadeOutDuration),
                                 field("_atoBDuration", &BoxDialog::_atoBDuration),
                                 field("_shedCloseInterval", &BoxDialog::_shedCloseInterval),
                                 field("_maxDisplay", &BoxDialog::_maxDisplay)},
                                {method("tapCollect", &BoxDialog::tapCollect), method("hurry", &BoxDialog::hurry),
                                 method("playAnimation", &BoxDialog::playAnimation),
                                 method("playAnimation2", &BoxDialog::playAnimation2),
                                 method("callCallback", &BoxDialog::callCallback)});

class BoxDialog::StateClosed : public MonoState {};
class BoxDialog::StateOpen : public MonoState {};

namespace {
constexpr float offStage = 356;

const DialogSample boxSample("modal_supply_box_open*", [] {
    TabulonMLPtr supplies = TabulonML::Make(List());
    for (int32_t id : {27, 17, 19, 11, 2, 1, 6, 4})
        supplies->merge(Helpers::CreatePayoutZML("crafting_items", id, "+=", 1 + id % 4));
    BoxDialog::Make([=](BoxDialog& dialog) { dialog.payStarterSupplyBox2(supplies, {}); });
});
}  // namespace

// What is in it

void BoxDialog::Make(Step<BoxDialog> initialization, const Text& key) {
    MonoModal::Make<BoxDialog>(std::move(initialization), key);
}

void BoxDialog::init(const TypeRowPtr& typeRow, int32_t itemsConvered, const TabulonMLPtr& itemsCharged,
                     const TabulonMLPtr& itemsAcquired, Action callback) {
    ModalItemsConverted::init(typeRow, itemsConvered, itemsCharged, itemsAcquired, {});
    begin(itemsAcquired, std::move(callback));
    if (typeRow && typeRow->hasColumn("display_content")) _displayContent = typeRow->getJson("display_content");
    _op = dynamic_cast<ProgressCraftingLiveOperation*>(LiveOps::FindItemByData(data().value_or(Map())));
    if (_op) preparePayout();
    for (const SupplyCell& rest : _listRest) CraftingItemSeenManager::setSeen(rest.supply->id());
    Helpers::SetContent(_logo.get(), _logoPath.empty() ? seasonArt(*this, "Logo") : Value(_logoPath));
    anchorDisplay();
    // Only then has the dialog its place on the screen.
    nextFrame([this] {
        Object* box = _originObject ? _originObject.get() : Scene::current().find("SupplyBox");
        box ? flyBoxIn(*box) : playAnimation();
    });
}

// Its giver stands beside it already.
void BoxDialog::payStarterSupplyBox(const TabulonMLPtr& payout, Action callback) {
    _figure->setActive(false);
    beginStarter(payout, std::move(callback));
    playAnimation();
}

void BoxDialog::payStarterSupplyBox2(const TabulonMLPtr& payout, Action callback) {
    beginStarter(payout, std::move(callback));
    playAnimation2();
}

void BoxDialog::begin(const TabulonMLPtr& payout, Action callback) {
    setLayer(CanvasManager::Layer::Modal);  // below what flies
    _itemsAquired = _payout = payout;
    _callback = std::move(callback);
    _backingAreaTransform->setScale({1, 0});
    _inventoryStateControl->toState<StateClosed>();
    _button->setInteractable(false);
    _rewards->setTakesTaps(false);
}

void BoxDialog::beginStarter(const TabulonMLPtr& payout, Action callback) {
    begin(payout, std::move(callback));
    _itemsConverted = 1;
    isStarter = true;
    preparePayout();
    anchorDisplay();
}

// What the player has never seen comes first, and among equals the rarest.
void BoxDialog::preparePayout() {
    TabulonMLPtr merged = TabulonML::Make(List());
    for (const TabulonMLPtr& token : _itemsAquired->tokens()) merged->merge(token);
    _listRest = SupplyCell::allOf(*merged);
    std::ranges::stable_sort(_listRest, {},
                             [](const SupplyCell& one) { return std::pair(hasSeen(*one.supply), -one.rarity()); });
    auto rest = _listRest.begin() + std::min<ptrdiff_t>(_maxDisplay, std::ssize(_listRest));
    _payout = TabulonML::Make(List());
    for (auto shown = _listRest.begin(); shown != rest; ++shown) _payout->merge(shown->cell);
    _listRest.erase(_listRest.begin(), rest);
}

// A few kinds are shown larger, and on a panel: on a band across the screen they would look lost.
void BoxDialog::anchorDisplay() {
    constexpr size_t few = 3, mostAtAGlance = 6;
    constexpr float panelWidth = 1060, larger = 1.1f;
    size_t kinds = _payout->tokens().size();
    if (kinds <= few) {
        _backingAreaTransform->setAnchor({0.5f, 0.5f});
        _backingAreaTransform->setSize({panelWidth, _backingAreaTransform->size().y});
        _display->object().setScale({larger, larger});
    }
    bool scrolls = kinds > mostAtAGlance;
    Vec2 anchor{scrolls ? 0 : 0.5f, 0.5f};
    _display->object().setAnchor(anchor);
    _display->object().setPivot(anchor);
    _display->object().setAnchoredPosition({});
    _scrolRect->setEnabled(scrolls);
}

// Opening

Tween BoxDialog::scaleBacking(float height) {
    return tween::scaleYTo(_backingAreaTransform, height, _backingAreaTweenSpeed).ease(_scalingEase);
}

// A copy flies, so that the box itself never leaves the dialog that it belongs to.
void BoxDialog::flyBoxIn(Object& box) {
    constexpr float opened = 470;
    Object& flying = FlyingArt(&box).make(_boxAnchor.get());
    flying.setAnchor({0.5f, 0.5f});
    flying.setSize(box.size());
    flying.setWorldPosition(box.worldPosition());
    Ref left = box.get<CanvasGroup>() ? box.get<CanvasGroup>() : &box.add<CanvasGroup>();
    left->setAlpha(0);
    Action comeBack = once([left] {
        if (left) tween::fadeTo(left, 1, 1.5);
    });
    onClose.add(comeBack);

    scaleBacking(1);
    Sequence(this)
        .append(tween::scaleTo(&flying, flying.scale() + Vec2{0.5f, 0.5f}, 0.4).ease(Ease::OutBack))
        .append(tween::jumpTo(&flying, {}, 120, 1, 0.7, tween::Space::Local).ease(Ease::InOutQuad))
        .join(tween::scaleTo(&flying, opened / std::max(box.size().y, 1.f), 0.7).ease(Ease::InQuad))
        .call([this, comeBack, flown = Ref(&flying)] {
            flown->destroy();
            playAnimation();
            comeBack();
        });
}

void BoxDialog::playAnimation() {
    const Value& own = _displayContent["prefab"];
    openBox(own.none() ? Helpers::settingString("supply_box_path", {}) : Convert::text(own));
}

void BoxDialog::playAnimation2() {
    openBox(Helpers::settingString("supply_box_path2", {}));
}

const SoundClipPtr& BoxDialog::openingSound(std::string_view key) const {
    auto named = [key](std::string_view word) { return key.find(word) != key.npos; };
    if (named("Stupendous") && _stupendousBoxOpenSound) return _stupendousBoxOpenSound;
    if (named("Splendid") && _splendidBoxOpenSound) return _splendidBoxOpenSound;
    if ((named("Super") || named("Premium")) && _superBoxOpenSound) return _superBoxOpenSound;
    return _classicBoxOpenSound;
}

void BoxDialog::openBox(const Text& key) {
    scaleBacking(1);
    if (auto* box = Helpers::CreatePrefab<OpeningBox>(key, _boxAnchor.get()))
        box->open(SupplyCell::allOf(*_payout), openingSound(key));
    _count->setText("x" + std::to_string(_itemsConverted));
    _count->object().setActive(true);
    _count->object().toFront();
    Sequence(this).wait(2.5).call([this] { _count->object().setActive(false); }).wait(1).call([this] {
        showRewards();
    });
}

void BoxDialog::hurry() {
    constexpr double speed = 4;
    if (!_button->interactable()) Tweens::current().setSpeed(speed, this);
}

void BoxDialog::showRewards() {
    Tweens::current().setSpeed(1);
    _display->show(_payout);
    showSummary();
    Sequence(this)
        .append(tween::moveLocalYTo(_boxAnchor, -1000, 0.5).ease(Ease::InBack))
        .join(tween::fadeTo(_boxAnchor, 0, 0.5).ease(Ease::InQuad))
        .call([this] { _boxAnchor->setActive(false); });
    for (auto& group : {_heading, _button}) {
        group->object().setActive(true);
        tween::moveLocalYTo(&group->object(), 0, 0.7).ease(Ease::OutBack);
    }
    for (auto& group : {_heading, _button, _rewards}) tween::fadeTo(group, 1, 0.5);
    _button->setInteractable(true);
    _rewards->setTakesTaps(true);
    SoundPlayer::PlaySoundClip(_suppliesAppearSound);
    for (auto* token : _display->object().getAllBelow<ChickletMLTokenSupplyBox>()) {
        if (token->tRow()) token->find<Label>("name")->setText(token->tRow()->getString("name"));
        token->getGridPos(_rewards->object());
    }

    if (isStarter || BingoPrepare::prepareStarted()) return;
    callCallback();
    // Once heading and button stand where they stay, so that it finds a place beside them.
    constexpr double arrived = 0.8;
    Action leave = whileAlive(this, [this] { close(); });
    Game::DelayedCallback(
        [payout = _itemsAquired, leave] { ProgressCraftingLiveOperation::TryShowToast(payout, leave); }, arrived);
}

void BoxDialog::showSummary() {
    int32_t countRest = 0;
    for (const SupplyCell& rest : _listRest) countRest += rest.amount();
    if (countRest <= 0) return;
    _summary->object().setActive(true);
    _summary->object().toFront();
    for (size_t i = 0; i < _summaryImages.size(); ++i) {
        _summaryImages[i]->object().setActive(i < _listRest.size());
        if (i < _listRest.size())
            Helpers::SetContent(_summaryImages[i].get(), _listRest[i].supply->getString("sprite"));
    }
    Text any = _op ? Convert::text(_op->displayContent()["supply_default"]) : Text();
    _summary->overrideContent(any.empty() ? _listRest.front().supply->getString("sprite") : any,
                              StringLocalized("supplies_more", {countRest}).value(), countRest);
}

// Putting it away

void BoxDialog::tapCollect() {
    if (!_button->interactable()) return;
    _button->setInteractable(false);
    _rewards->setTakesTaps(false);  // who taps on now does not ask what one of them is
    // Who is quick taps them as they still come in.
    for (CanvasGroup* group : {_heading.get(), _button.get()}) {
        Tweens::current().kill(group);
        Tweens::current().kill(&group->object());
    }
    Object* shed = &_inventoryStateControl->object();
    Sequence(this)
        .append(tween::moveLocalYTo(shed, 0, 0.5).ease(Ease::OutBack))
        .join(tween::fadeTo(shed, 1, 0.25))
        .join(tween::moveLocalYTo(&_heading->object(), offStage, 0.5))
        .join(tween::moveLocalYTo(&_button->object(), -offStage, 0.5))
        .join(tween::fadeTo(_heading, 0, 0.25))
        .join(tween::fadeTo(_button, 0, 0.25))
        .call([this] { fillShed(); });
}

void BoxDialog::fillShed() {
    _inventoryStateControl->toState<StateOpen>();
    Sequence filling(this);
    for (auto* token : _display->object().getAllBelow<ChickletMLToken2>())
        if (std::optional<Sequence> flight = token->atobCustom("shedIcon", {}, false, _atoBDuration))
            filling.insert(0, *flight);
    filling.insertCall(filling.duration() * _atoBDuration, [this] { SoundPlayer::PlaySoundClip(_suppliesTweenSound); })
        .call([this] { _inventoryStateControl->toState<StateClosed>(); })
        .wait(_shedCloseInterval)
        .append(tween::fadeTo(_canvasRoot, 0, _canvasFadeOutDuration))
        .join(tween::moveLocalYTo(&_inventoryStateControl->object(), 350, _canvasFadeOutDuration))
        .call([this] { close(); });
    scaleBacking(0);
    tween::fadeTo(_rewards, 0, 0.45).ease(Ease::InQuad);
}

void BoxDialog::callCallback() {
    if (Action callback = std::exchange(_callback, {})) callback();
}

void BoxDialog::close() {
    callCallback();
    if (blocker()) blocker()->outlive();
    MonoModal::close();
}

// How much a decoration is wanted

int32_t BoxDialog::factorial(int32_t num) {
    uint32_t product = 1;
    for (; num > 1; --num) product *= static_cast<uint32_t>(num);
    return static_cast<int32_t>(product);
}

int32_t BoxDialog::getNodePriority(const std::vector<CraftingNode>& nodes) const {
    int32_t highest = 0;
    for (const CraftingNode& decoration : nodes) {
        std::optional<CraftingNode> room = decoration.getParentNode();
        if (decoration.crafts() > 0 || !room || !room->isUnlocked()) continue;
        int32_t weight = _op && _op->isPremiumRoot(decoration) && _op->onFinalArea() ? 100 : 1;
        highest = std::max(highest, decoration.getSequenceNumber() * factorial(room->getSequenceNumber()) * weight);
    }
    return highest;
}

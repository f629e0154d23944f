#include "features/liveops/panels/modal_events1.hpp"

#include "base/value/convert.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/panels/live_ops_panel1.hpp"
#include "framework/root/game.hpp"
#include "framework/touch/drag_simple1.hpp"

const ClassInfo ModalEvents1::info(
    "ModalEvents1", &MonoModalAnimated::info, makes<ModalEvents1>(),
    {field("_currentBanner", &ModalEvents1::_currentBanner), field("_movingBanner", &ModalEvents1::_movingBanner),
     field("_content", &ModalEvents1::_content), field("_panelsParent", &ModalEvents1::_panelsParent),
     field("_promoArea", &ModalEvents1::_promoArea), field("_arrows", &ModalEvents1::_arrows),
     field("_dragComponent", &ModalEvents1::_dragComponent), field("_eventIdText", &ModalEvents1::_eventIdText)},
    {method("tapLeft", &ModalEvents1::tapLeft), method("tapRight", &ModalEvents1::tapRight),
     method("setSwipeEnabled", &ModalEvents1::setSwipeEnabled),
     method("setInteractable", &ModalEvents1::setInteractable)});

void ModalEvents1::Make(Step<ModalEvents1> afterMake, const Text& prefabKey) {
    MonoModal::Make<ModalEvents1>({}, prefabKey, std::move(afterMake));
}

void ModalEvents1::make() {
    MonoModalAnimated::make();
    const List* keys = data() ? (*data())["event_tray"].ifList() : nullptr;
    if (!keys) throw GameError("the carousel of events has no \"event_tray\"");
    for (const Value& key : *keys) _prefabKeysList.push_back(Convert::text(key));
    _dragComponent->OnDrag.add(this, &ModalEvents1::dragScreen);
}

void ModalEvents1::init(const Text& contentKey, bool disabledArrows, Action callback) {
    if (callback) onClose.add(std::move(callback));
    _contentKey = contentKey;
    if (disabledArrows) _dragComponent->setEnabled(false);
    _movingBanner->setActive(false);
    _arrows->setActive(false);
    _filling = true;
    int32_t coming = setUpLiveOps();
    _filling = false;
    if (coming == 0) return close();
    if (!_currentPanel && panelAt(0)) activatePanel(0);
}

int32_t ModalEvents1::setUpLiveOps() {
    int32_t coming = 0;
    for (const Text& key : _prefabKeysList) {
        Map panelData = Helpers::GetPrefabData(key).value_or(Map());
        if (!panelData.has("active_ml") || !TabulonML::Make(panelData["active_ml"])->canAfford()) continue;
        if (!LiveOps::FindItemByData(panelData)) continue;
        ++coming;
        auto add = [this, row = Helpers::GetPrefabRow(key)](Object& made) { addPanel(made, row); };
        Helpers::CreatePrefab(key, std::function<void(Object&)>(add), _panelsParent.get());
    }
    return coming;
}

// One from a content pack comes after the others, and may still be the one that was asked for.
void ModalEvents1::addPanel(Object& made, const TypeRowPtr& row) {
    auto* panel = made.get<LiveOpsPanel1>();
    if (!panel) {
        made.destroy();
        throw GameError("\"" + row->getString("key").string() + "\" is no panel of an event");
    }
    panel->init(row, this);
    made.setActive(false);
    _arrows->setActive(_content->childCount() > 1);
    bool wanted = !_panelActive && panel->panelKeyName() == _contentKey;
    _panelActive |= wanted;
    if (wanted || (!_filling && !_currentPanel)) activatePanel(made.siblingIndex());
}

LiveOpsPanel1* ModalEvents1::panelAt(size_t index) const {
    Object* child = _content->childAt(index);
    return child ? child->get<LiveOpsPanel1>() : nullptr;
}

void ModalEvents1::activatePanel(size_t index) {
    if (_currentPanel) {
        _currentPanel->setActive(false);
        _currentPanel->get<LiveOpsPanel1>()->onExitFocus();
    }
    _currentIndex = index;
    LiveOpsPanel1& panel = *panelAt(index);
    panel.object().setActive(true);
    focus(panel);
}

void ModalEvents1::focus(LiveOpsPanel1& panel) {
    _currentPanel = &panel.object();
    showBanner(panel, *_currentBanner);
    panel.onFocus();
    if (!_eventIdText) return;
    _eventIdText->object().setActive(Game::Me()->isDev());
    _eventIdText->setText("id: " + std::to_string(panel.operation().id()));
}

void ModalEvents1::showBanner(const LiveOpsPanel1& panel, Object& holder) {
    holder.destroyChildren();
    Text path = panel.getBannerPath();
    if (path.empty()) return;
    // The place of a banner that comes too late has gone with the others by then.
    Object& place = Object::make("banner", &holder);
    place.stretch();
    auto entitle = [heading = panel.heading()](Object& banner) {
        if (auto* title = banner.getBelow<Label>()) title->setText(heading);
    };
    Helpers::CreateSceneObject(path, entitle, &place);
}

void ModalEvents1::dragScreen(bool left) {
    if (_swipeEnabled) toPanel(left ? -1 : 1);
}

void ModalEvents1::toPanel(int32_t step) {
    size_t count = _content->childCount();
    if (_switching || count < 2) return;
    _switching = _panelActive = true;
    LiveOpsPanel1& oldPanel = *panelAt(_currentIndex);
    _currentIndex = (_currentIndex + (step > 0 ? 1 : count - 1)) % count;
    if (step > 0)
        shiftPanels(oldPanel, *panelAt(_currentIndex), Side::OffScreenRight, Side::OffScreenLeft);
    else
        shiftPanels(oldPanel, *panelAt(_currentIndex), Side::OffScreenLeft, Side::OffScreenRight);
}

// A page may fill the dialog or stand in its middle.
std::pair<Vec2, Vec2> ModalEvents1::anchorsAt(const Object& page, Side side) {
    float width = page.anchorMax().x - page.anchorMin().x, left = (1 - width) / 2 + static_cast<float>(side);
    return {{left, page.anchorMin().y}, {left + width, page.anchorMax().y}};
}
void ModalEvents1::put(Object& page, Side side) {
    auto [min, max] = anchorsAt(page, side);
    page.setAnchors(min, max);
}
Tween ModalEvents1::slide(Object& page, Side side) {
    auto [min, max] = anchorsAt(page, side);
    return tween::anchorsTo(page, min, max, 0.5);
}

void ModalEvents1::shiftPanels(LiveOpsPanel1& oldPanel, LiveOpsPanel1& newPanel, Side from, Side to) {
    if (_promo) _promo->destroy();
    _oldPanelData = &oldPanel;
    _newPanelData = &newPanel;
    put(newPanel.object(), from);
    put(*_movingBanner, from);
    showBanner(newPanel, *_movingBanner);
    _movingBanner->setActive(true);
    newPanel.object().setActive(true);
    Sequence(this)
        .append(slide(oldPanel.object(), to))
        .join(slide(*_currentBanner, to))
        .join(slide(*_movingBanner, Side::OnScreen))
        .join(slide(newPanel.object(), Side::OnScreen))
        .call([this] { endOfPanelMovement(); });
}

void ModalEvents1::endOfPanelMovement() {
    _switching = false;
    put(*_currentBanner, Side::OnScreen);
    _movingBanner->setActive(false);
    if (_newPanelData) focus(*_newPanelData);
    if (!_oldPanelData) return;
    _oldPanelData->object().setActive(false);
    _oldPanelData->onExitFocus();
}

void ModalEvents1::setPromoArea(Object& promo) {
    if (_promo && _promo.get() != &promo) _promo->destroy();
    _promo = &promo;
    promo.setParent(_promoArea.get(), Placement::KeepWorld);
    promo.setScale(1);
    promo.setAnchoredPosition({});
}

void ModalEvents1::setInteractable(bool setButton) {
    rootCanvasGroup().setInteractable(setButton);
}

#include "features/decorating/items/chicklet_vovudi_vevov.hpp"

#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/constants.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/event/crafting_alerts.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/items/room_art.hpp"
#include "features/decorating/progress/payout_view.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/alert_manager.hpp"

using NodeItem = ChickletVovudiVevov;

const ClassInfo NodeItem::info("ChickletVovudiVevov", &MonoChicklet::info, makes<NodeItem>(),
                               {field("_listenChildren", &NodeItem::_listenChildren),
                                field("_imageParent", &NodeItem::_imageParent),
                                field("_tags", &NodeItem::_tags),
                                field("_payoutML", &NodeItem::_payoutML),
                                field("_completedChicklet", &NodeItem::_completedChicklet),
                                field("_canvasGroup", &NodeItem::_canvasGroup),
                                field("_notifReady", &NodeItem::_notifReady),
                                field("_readyCount", &NodeItem::_readyCount),
                                field("_notifNew", &NodeItem::_notifNew),
                                field("_lit", &NodeItem::_lit),
                                field("_finished", &NodeItem::_finished),
                                field("_waiting", &NodeItem::_waiting),
                                field("_lockedDescription", &NodeItem::_lockedDescription),
                                field("_textLocked", &NodeItem::_textLocked),
                                field("_name", &NodeItem::_name),
                                field("_unCraftedColor", &NodeItem::_unCraftedColor),
                                field("_glow", &NodeItem::_glow),
                                field("_shine", &NodeItem::_shine),
                                field("_roomOpenSfx", &NodeItem::_roomOpenSfx),
                                field("_roomDescriptionSfx", &NodeItem::_roomDescriptionSfx),
                                field("_arrivalSfx", &NodeItem::_arrivalSfx),
                                field("_bundleReq", &NodeItem::_bundleReq)},
                               {method("tapOpenNode", &NodeItem::tapOpenNode),
                                method("setAlertReady", &NodeItem::setAlertReady),
                                method("playPremeiumVFX", &NodeItem::playPremeiumVFX)});

// Looks again at the player's rows whenever they change, but not while the dialog's listeners are paused.
class NodeItem::ParentState : public StateOf<NodeItem> {
public:
    virtual void checkListeners() {}

protected:
    void listenTo(auto& event) {
        event.add(this, [this](auto&&...) {
            if (!_m->paused()) checkListeners();
        });
    }
};

class NodeItem::StateLocked : public ParentState {
    void enter() override {
        _unlock = _m->_node->unlockML()->getClone();
        _unlock->activateEvents();
        listenTo(_unlock->onProgress);
        listenTo(_m->_modal->listenerPauseUpdated);
    }
    void checkListeners() override {
        bool open = _m->_op->hasReset() && _m->_op->active() && _m->_node->isUnlocked();
        if (open && !_m->_unlockAnimationPlayed) _m->requestAnimation();
    }
    TabulonMLPtr _unlock;
};

class NodeItem::StateUnlocked : public ParentState {
    void enter() override {
        createAlerts();
        listenTo(Game::Me()->getRowSet("crafting_recipes")->onUpdate);
        listenTo(_m->_modal->listenerPauseUpdated);
        checkListeners();
    }
    void checkListeners() override {
        bool crafted = _m->_node->crafts() > 0;
        if (_m->_isRoom) {
            _m->showMiniature();
            _m->updateBadges();
        }
        if (!crafted && !_m->_isRoom) _m->enableDim();
        if (!crafted || std::exchange(_crafted, true)) return;
        _m->_isRoom ? _m->showFinished() : _m->disableDim();
        if (_m->_hasPremiumEffect) _m->playPremeiumVFX();
    }
    void exit() override {
        if (_alert) _alert->dispose();
    }

    // By their keys anybody can ask whether it, or its counterpart in the other area, can be made.
    void createAlerts() {
        const CraftingNode& node = *_m->_node;
        bool premium = _m->_op->isPremiumRoot(node);
        std::optional<CraftingNode> alternate =
            _m->_isRoom ? _m->_op->getAlternateVersionNode(node, premium) : _m->_op->getAlternateDecor(node, premium);
        std::vector both{node};
        if (alternate) both.push_back(*alternate);
        std::string id = std::to_string(node.nodeId());
        _alert = std::dynamic_pointer_cast<AlertCraftAvailable>(AlertManager::GetOrCreateAlert(
            id + "_node", Constants::Alerts::AlertCraftAvailable,
            {Value::box(node), alternate ? Value::box(*alternate) : Value(), _m->_isRoom}));
        AlertManager::GetOrCreateAlert(id + "_vovudi_vevov", Constants::Alerts::AlertVovudiVevov,
                                       {Value::box(both), {}});
    }

    bool _crafted = false;
    std::shared_ptr<AlertCraftAvailable> _alert;
};

class NodeItem::StateLoading : public ParentState {
    void enter() override { _m->enableDim(); }
};

// Setting up

void NodeItem::setupChicklet(const Data& data, SharedInventoryToast1* wallet) {
    _op = &data.op;
    _node = data.node;
    _modal = &data.modal;
    _isRoom = data.isRoom;
    _hasPremiumEffect = data.premiumEffect;
    _wallet = wallet;

    _displayPayout = PayoutView::condensed(*_node->nodeRow()->getZML("payout"), Constants::Currencies::CommonPowerUpId);
    setPayout(_displayPayout);
    if (_name) _name->setText(_node->nodeRow()->getString("name"));
    if (_isRoom)
        _smallPieces = RoomArt::furnishMiniature(*_imageParent, *_node);
    else
        standInRoom();

    auto update = [this](auto&&...) {
        if (!paused()) updateBadges();
    };
    if (_listenChildren) {
        _vovudiVevovAlert =
            AlertManager::GetOrCreateAlert(std::to_string(_node->nodeId()) + "_vovudi_vevov",
                                           Constants::Alerts::AlertVovudiVevov, {Value::box(std::vector{*_node}), {}});
        _vovudiVevovAlert->onUpdate.add(this, update);
    } else
        Game::Me()->getRowSet("crafting_items")->onUpdate.add(this, update);
    _modal->listenerPauseUpdated.add(this, update);
    updateBadges();

    _t = TickingTimer(
        this, std::max(_op->endTime() - ServerTime::Now(), 1), [this] { _canvasGroup->setInteractable(false); }, 1);
}

void NodeItem::standInRoom() {
    PiecePlace place(*_node);
    object().setAnchoredPosition(place.middle);
    object().setSize(place.size);
    _imageParent->setSize(place.size);
    _imageParent->setPivotInPlace({0.5f, place.hangs ? 0.5f : 0.08f});
    Helpers::SetContent(_imageParent->get<Image>(), _node->getSprite());
    _tags->setAnchoredPosition(place.tag - place.middle);
}

void NodeItem::onStarted() {
    if (!_op) return;
    if (_op->hasReset()) return determineState();
    toState<StateLocked>();
    _setupFlag = _op->onReady.add(this, [this] {
        _setupFlag.disconnect();
        determineState();
    });
}

// Pause or not: back from a room, the player has seen all that was made there.
void NodeItem::onEnabled() {
    MonoChicklet::onEnabled();
    if (ParentState* open = state<StateUnlocked>()) open->checkListeners();
    if (_vovudiVevovAlert) updateBadges();
}

void NodeItem::determineState() {
    _node->isUnlocked() && _op->active() ? (void)toState<StateUnlocked>() : (void)toState<StateLocked>();
    if (!_isRoom) _node->crafts() < 1 ? enableDim() : disableDim();
}

bool NodeItem::paused() const {
    return _animating || !_modal || !_op || _modal->listenersPaused();
}

// What it shows

Object& NodeItem::picture() const {
    return *_imageParent;
}

void NodeItem::updateBadges() {
    bool ready = _vovudiVevovAlert ? _vovudiVevovAlert->count() > 0 : _node->worthMaking() > 0;
    if (_isRoom) ready |= _node->canCraft();  // its last piece came after he had left: a look into it finishes it
    bool locked = _isRoom && (_dimmed || _animating);  // it is new from when it can be entered
    ready &= !locked;
    bool isNew = ready && _op->checkNodeNew(*_node);
    _notifNew->setActive(isNew);
    if (_notifReady) _notifReady->setActive(ready && !isNew);
    if (_readyCount) _readyCount->setText(std::to_string(std::max(_vovudiVevovAlert->count(), 1)));
    if (_lit) _lit->setActive(_isRoom ? !locked && _node->crafts() == 0 : isNew);
}

void NodeItem::setAlertReady() {
    if (_notifReady) _notifReady->setActive(!_notifReady->activeSelf());
}

void NodeItem::showMiniature() {
    for (size_t i = 0; i < _smallPieces.size(); ++i) paint(*_smallPieces[i], _node->childNodes()[i].crafts() == 0);
}

void NodeItem::showFinished() {
    _finished->setActive(true);
    if (!_completedChicklet) return;
    _payoutML->setChickletTemplateDefault(_completedChicklet);
    setPayout(_displayPayout);
}

// The first room of an area waits for the last of the area before.
void NodeItem::setDescriptionText() {
    TypeRowPtr previous = Recipes::childAt(_node->nodeRow()->getInt("parent_node"), _node->getSequenceNumber() - 1);
    if (!previous && Recipes::rootOf(_node->nodeRow())->id() != _op->getStarterArea().nodeId())
        previous = Recipes::row(_node->nodeId() - 1);
    Text name = _node->nodeRow()->getString("name");
    _textLocked.apply({previous ? previous->getString("name") : name, name});
    _lockedDescription->setActive(false);
}

void NodeItem::setPayout(const TabulonMLPtr& expression) {
    _payoutML->show(expression);
}

std::vector<ChickletMLToken2*> NodeItem::payoutTokens() const {
    return _payoutML->object().getAllBelow<ChickletMLToken2>();
}

void NodeItem::flyPayout(const SoundClipPtr& landing) {
    for (ChickletMLToken2* token : payoutTokens()) {
        token->atob({.resetAtob = true});
        afterSeconds(0.6, [landing] { SoundPlayer::PlaySoundClip(landing); });
    }
}

void NodeItem::fadeTags(float alpha, double seconds) {
    tween::fadeTo(_tags, alpha, seconds);
}

void NodeItem::centreTags(bool centred) {
    constexpr float lowest = -440, gap = 24;
    PiecePlace place(*_node);
    tween::moveTo(_tags, centred ? Vec2{0, std::max(-place.size.y / 2 - gap, lowest)} : place.tag - place.middle, 0.4);
}

// Grey and colour

void NodeItem::paint(Object& art, bool dimmed, double seconds) const {
    Image* image = art.get<Image>();
    if (seconds == 0) return image->setGrey(dimmed), image->setOverlay(dimmed ? _unCraftedColor : Colour{1, 1, 1, 0});
    tween::greyTo(image, dimmed, seconds);
    tween::overlayTo(image, dimmed ? _unCraftedColor.a : 0, seconds);
}

void NodeItem::enableDim() {
    _dimmed = true;
    if (!_isRoom) return paint(*_imageParent, true);
    for (Object* small : _imageParent->children()) paint(*small, true);
    updateBadges();
}

void NodeItem::disableDim() {
    if (!std::exchange(_dimmed, false)) return;
    if (!_isRoom) return arrive();
    paint(*_imageParent->childAt(0), false, 2);
    updateBadges();
}

// It ducks, springs up in a flash of light, and comes down in its colours among stars and petals.
void NodeItem::arrive() {
    Image* image = _imageParent->get<Image>();
    _notifNew->setActive(false);
    Sequence(this)
        .append(tween::scaleTo(_imageParent, {1.1f, 0.84f}, 0.16))
        .call([this, image] {
            image->setGrey(0);
            image->setOverlay(Colour::white);
            if (_lit) _lit->setActive(false);
            Vec2 middle = _imageParent->toWorld(_imageParent->rect().centre());
            Particles::burst("piece-arrives", object(), middle);
            SoundPlayer::PlaySoundClip(_arrivalSfx);
            if (_modal) _modal->onPieceArrived(*_node);
        })
        .append(tween::scaleTo(_imageParent, {0.94f, 1.18f}, 0.14))
        .append(tween::scaleTo(_imageParent, 1, 0.9).ease(Ease::OutElastic))
        .join(tween::overlayTo(image, 0, 0.55));
}

void NodeItem::hop() {
    Sequence(this)
        .append(tween::scaleTo(_imageParent, {1.05f, 0.93f}, 0.1))
        .append(tween::scaleTo(_imageParent, {0.97f, 1.09f}, 0.14))
        .append(tween::scaleTo(_imageParent, 1, 0.6).ease(Ease::OutElastic));
    Particles::burst("petals", object(), object().worldPosition());
}

void NodeItem::playPremeiumVFX() {
    for (auto& effect : {_glow, _shine})
        if (effect) effect->restart();
}

// Opening

void NodeItem::tapOpenNode() {
    if (_animating || !_modal) return;
    if (!_isRoom) {
        if (paused()) return;  // another finger was quicker
        _modal->setPause();
        return openCraftingModal();
    }
    if (!_modal->isStateArea()) return;
    if (state<StateUnlocked>()) return enterRoom();
    disableDescription();
    SoundPlayer::PlaySoundClip(_roomDescriptionSfx);
}

void NodeItem::enterRoom() {
    if (_node->childNodes().empty() || _waiting->activeSelf()) return;
    SoundPlayer::PlaySoundClip(_roomOpenSfx);
    if (_bundleReq.empty()) return _modal->switchToRoom(*_node);
    _waiting->setActive(true);
    Action loaded = whileAlive(this, [this] {
        _waiting->setActive(false);
        if (!AssetBundleLoader::BundleExists(_bundleReq)) return (void)SoundPlayer::PlaySoundClip(_roomDescriptionSfx);
        if (!paused() && _modal->isStateArea()) _modal->switchToRoom(*_node);
    });
    AssetBundleLoader::LoadAssetBundle(_bundleReq, loaded, loaded);
}

void NodeItem::requestAnimation() {
    _unlockAnimationPlayed = true;
    _modal->setPause();
    animateUnlockRoom();
}

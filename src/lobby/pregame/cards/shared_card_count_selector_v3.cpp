#include "lobby/pregame/cards/shared_card_count_selector_v3.hpp"

#include "bingo/caller/ball.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "data/live/row.hpp"
#include "data/user/user.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "framework/canvas/transform_extensions.hpp"

using Selector = SharedCardCountSelectorV3;

const ClassInfo Selector::info(
    "SharedCardCountSelectorV3", &MonoStateMachine::info, makes<Selector>(),
    {field("_backgrounds", &Selector::_backgrounds), field("_images", &Selector::_images),
     field("_cardLocks", &Selector::_cardLocks),
     field("_tutorialLoopButtonTransforms", &Selector::_tutorialLoopButtonTransforms),
     field("_cardIcons", &Selector::_cardIcons), field("_cardButtons", &Selector::_cardButtons),
     field("_cardSelectSound", &Selector::_cardSelectSound), field("_scaleUpSize", &Selector::_scaleUpSize),
     field("_scaleDefaultSize", &Selector::_scaleDefaultSize), field("_scaleUpDuration", &Selector::_scaleUpDuration)},
    {method("tapCardNum", &Selector::tapCardNum), method("setCardNumLocks", &Selector::setCardNumLocks),
     method("jiggleCard", &Selector::jiggleCard), method("setTopMost", &Selector::setTopMost),
     method("setToLayer", &Selector::setToLayer), method("loopTutorialTransforms", &Selector::loopTutorialTransforms),
     method("returnToLobby", &Selector::returnToLobby)});

void Selector::onCreated() {
    MonoStateMachine::onCreated();
    updateCardCount();
}

void Selector::updateCardCount() {
    constexpr int32_t usualCards = 2;
    int32_t last = *CardCountLocal;
    if (last < 1 && Game::Me()) last = Game::Me()->personal()->getInt("last_bingo_card_amount");
    _cardCount = last > 0 ? std::min(last, bingo::mostCards) : usualCards;
    showCount();
}

void Selector::showCount() {
    int32_t cards = 0;
    for (const Ref<Object>& background : _backgrounds) background->setActive(++cards == _cardCount);
    if (auto* twin = _placeholder ? _placeholder->get<Selector>() : nullptr) twin->updateCardCount();
}

void Selector::tapCardNum(int32_t cardNum) {
    cardNum = std::clamp(cardNum, 1, bingo::mostCards);
    if (cardNum != _cardCount) {
        _cardCount = *CardCountLocal = cardNum;
        showCount();
        SoundPlayer::PlaySoundClip(_cardSelectSound);
        onUpdate();
    }
    stopPulse();
}

void Selector::setCardImages(const TypeRow& row) {
    size_t next = 0;
    for (const auto& [name, picture] : row.getJsonDictionary("play_bingo_sprites").value_or(Map()))
        if (next < _images.size()) Helpers::SetContent(_images[next++].get(), picture);
}

void Selector::setCardImages(const LiveOperation& operation) {
    for (size_t i = 0; i < _images.size(); ++i)
        if (const Value* picture = operation.displayContent().find("card_select_sprite" + std::to_string(i + 1)))
            Helpers::SetContent(_images[i].get(), *picture);
}

void Selector::setCardNumLocks(int32_t cardUnlocked) {
    for (size_t i = 0; i < _cardLocks.size() && i < _cardButtons.size(); ++i) {
        bool open = std::cmp_less(i, cardUnlocked);
        _cardButtons[i]->setInteractable(open);
        _cardLocks[i]->setActive(!open);
    }
}

// Tutorials

void Selector::jiggleCard(int32_t cardNum) {
    if (auto index = static_cast<size_t>(cardNum - 1); index < _cardIcons.size()) playAnim(_cardIcons[index].get(), 3);
}

void Selector::playAnim(Object* target, int32_t jiggleAmount) {
    Sequence(target)
        .append(tween::scaleTo(target, 1.2f, 0.2).ease(Ease::InOutCubic))
        .append(tween::scaleTo(target, 0.85f, 0.1).ease(Ease::InOutCubic))
        .append(tween::scaleTo(target, 1, 0.1).ease(Ease::InOutCubic))
        .loops(jiggleAmount);
}

void Selector::setToLayer(CanvasManager::Layer layer) {
    if (!_parent) {
        _parent = object().parent();
        _siblingIndex = object().siblingIndex();
        _placeholder = &object().copy(_parent.get(), "PlaceHolder");
        // It is no longer the dialog's child, and must not stay behind when that closes.
        eachFrame([this, home = _parent] {
            if (!home) object().destroy();
            return home && _placeholder;
        });
    }
    TransformExtensions::SetCanvasLayer(object(), layer, Placement::KeepWorld);
}

void Selector::loopTutorialTransforms() {
    _loopSeq.kill();
    _loopSeq = Sequence(this);
    for (const Ref<Object>& each : _tutorialLoopButtonTransforms)
        _loopSeq.join(tween::scaleTo(each, _scaleUpSize, _scaleUpDuration).ease(Ease::Linear));
    _loopSeq.loops(-1, Loop::Yoyo);
}

void Selector::stopPulse() {
    if (!_loopSeq.active()) return;
    _loopSeq.kill();
    for (const Ref<Object>& each : _tutorialLoopButtonTransforms) tween::scaleTo(each, _scaleDefaultSize, 0.15);
}

void Selector::returnToLobby() {
    if (!_parent) return object().destroy();
    if (_placeholder) _placeholder->destroy();
    stopPulse();
    object().setParent(std::exchange(_parent, {}).get(), Placement::KeepWorld);
    object().setSiblingIndex(_siblingIndex);
}

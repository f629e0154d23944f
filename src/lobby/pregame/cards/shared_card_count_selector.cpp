#include "lobby/pregame/cards/shared_card_count_selector.hpp"

#include "base/text/format.hpp"
#include "bingo/caller/ball.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/slider.hpp"

using Stepper = SharedCardCountSelector;

const ClassInfo Stepper::info(
    "SharedCardCountSelector", &MonoStateMachine::info, makes<Stepper>(),
    {field("_cardCount", &Stepper::_cardCount), field("_cardCountDisplay", &Stepper::_cardCountDisplay),
     field("_hightlightColor", &Stepper::_hightlightColor), field("_numbers", &Stepper::_numbers),
     field("_highLightMat", &Stepper::_highLightMat), field("_defaultMat", &Stepper::_defaultMat),
     field("_fillPoints", &Stepper::_fillPoints), field("_fill", &Stepper::_fill),
     field("_buttonDecrease", &Stepper::_buttonDecrease), field("_buttonIncrease", &Stepper::_buttonIncrease),
     field("_slider", &Stepper::_slider), field("_buttonPress", &Stepper::_buttonPress)},
    {method("tapCardNum", &Stepper::tapCardNum), method("tapIncrementCards", &Stepper::tapIncrementCards)});
const ClassInfo SharedCardIconDisplay::info("SharedCardIconDisplay", &MonoStateMachine::info,
                                            makes<SharedCardIconDisplay>(),
                                            {field("_icon", &SharedCardIconDisplay::_icon)});

void Stepper::onStarted() {
    if (_cardCount == 0) _cardCount = bingo::mostCards;
    updateDisplay();
    updateButtons();
}

void Stepper::tapCardNum(int32_t cardNum) {
    cardNum = std::clamp(cardNum, 1, bingo::mostCards);
    if (std::exchange(_cardCount, cardNum) == cardNum) return;
    updateButtons();
    updateDisplay();
    onUpdate();
}

void Stepper::updateDisplay() {
    _cardCountDisplay->setText(Format::grouped(_cardCount));
    int32_t number = 0;
    for (Label* label : _numbers->getAllBelow<Label>()) {
        bool reached = ++number <= _cardCount;
        label->setColour(reached ? _hightlightColor : Colour::white);
        label->setFontMaterial(reached ? _highLightMat : _defaultMat);
    }
    auto point = static_cast<size_t>(_cardCount - 1);
    if (point >= _fillPoints.size()) return;
    if (_fill) _fill->setFillAmount(_fillPoints[point]);
    if (_slider) _slider->setValue(_fillPoints[point]);
}

void Stepper::updateButtons() {
    _buttonDecrease->setInteractable(_cardCount > 1);
    _buttonIncrease->setInteractable(_cardCount < bingo::mostCards);
    SoundPlayer::PlaySoundClip(_buttonPress);
}

void SharedCardIconDisplay::init(BingoRoomSettingsPtr room, SharedCardCountSelector& cardCountSelector) {
    _room = std::move(room);
    _cardCountSelector = &cardCountSelector;
    _following = cardCountSelector.onUpdate.add([this] { setIcon(); });
    setIcon();
}

Text SharedCardIconDisplay::cardKey(int32_t cardCount) {
    return cardCount == 1 ? "card_one" : cardCount == 2 ? "card_two" : cardCount == 3 ? "card_three" : "card_four";
}

void SharedCardIconDisplay::setIcon() {
    if (!_room || !_cardCountSelector) return;
    if (Text icon = _room->getIcon(_cardCountSelector->cardCount()); !icon.empty())
        Helpers::SetContent(_icon.get(), icon);
}

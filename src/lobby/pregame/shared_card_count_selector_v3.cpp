#include "lobby/pregame/shared_card_count_selector_v3.hpp"

const ClassInfo SharedCardCountSelectorV3::info("SharedCardCountSelectorV3", &MonoStateMachine::info,
                                                makes<SharedCardCountSelectorV3>(), {},
                                                {method("tapCardNum", &SharedCardCountSelectorV3::tapCardNum)});

void SharedCardCountSelectorV3::tapCardNum(int32_t cardNum) {
    constexpr int32_t mostCards = 4;
    cardNum = std::clamp(cardNum, 1, mostCards);
    if (std::exchange(_cardCount, cardNum) != cardNum) onUpdate();
}

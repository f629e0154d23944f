#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Label;
class MLDisplay;

// One prize in a list: the "name" and the "payout" of a row.
class ChickletPrizeInfo : public MonoChicklet {
    REGISTERED_CLASS
public:
    using MonoChicklet::initData;
    void initData(const TypeRowPtr& prize) override;

private:
    Ref<Label> _prizeName;
    Ref<MLDisplay> _prizeDisplay;
};

// A compact tile of a bingo room: always four cards, and straight into the round, without roll calls or auto play.
// Whoever places it calls `initialize`.
class ChickletProgressionCardBoost : public MonoChicklet {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateLocked;
    class StateUnlocked;

    void initialize(TypeRowPtr bingoRoomRow, TypeRowPtr bingoTemplateRow);
    void detectState();
    void tapPlay();
    void startGame();

private:
    void showUnlockLevel();

    // Authored.
    Ref<MLDisplay> _costMLDisplay;
    bool _alwaysLocked = false;
    Ref<Label> _unlockLevel;
    int32_t _cardAmount = 4;

    TypeRowPtr _bingoRoomRow, _bingoTemplateRow;
    TabulonMLPtr _costML;
};

#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Label;
class MLDisplay;

// What a round has paid, and the ways on from there: another round, or back to the lobby. It only shows; the server
// has paid when it took the report.
class ModalRoundResults : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(const Value& bingoGameEnd);

    void tapPlayAgain();
    void close() override;  // leaves the room

private:
    void show(const Value& bingoGameEnd);

    Ref<Label> _bingos, _daubs;
    Ref<MLDisplay> _rewards;
    bool _leaving = false;
};

#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;
class LiveOperation;
class MLDisplay;
class ServerRequest;

// A pop-up about a single thing: an article of the news, or an offer of the shop. Its button hands over what that pays,
// and then opens the dialog that the article names. Its template says which; data opens it by its key.
class ModalSimpleNewsPop : public MonoModal {
    REGISTERED_CLASS
public:
    void make() override;
    void processInput() override {}  // the button is the way out
    void tapButton();

private:
    void showPayout(const Value& payout);
    void afterPayout(const ServerRequest& req);
    void afterMIR();

    // Authored.
    Ref<MLDisplay> _payout;
    int32_t _schedulerId = 0, _shopItem = 0;  // 0: none
    Ref<Button> _mainButton;

    LiveOperation* _liveOp = nullptr;
    TabulonMLPtr _zml;
    Text _followUp;
};

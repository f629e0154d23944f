#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class LiveOperation;
class MonoModal;

// Base of the panels in the carousel of events, each made from a row of "prefabs". It finds the live operation that
// the row's data names, and shows the time that is left. A kind starts `_t` with `updateTimer` as its tick.
class LiveOpsPanel1 : public MonoChicklet {
    REGISTERED_CLASS
public:
    // Throws GameError when the row leads to no operation.
    virtual void init(const TypeRowPtr& row, MonoModal* owner);

    // By the carousel. Nobody calls `onBeforeFocus`, `startAction` or `endAction`.
    virtual void onBeforeFocus() {}
    virtual void onFocus() {}
    virtual void onExitFocus() {}
    virtual void startAction(Action) {}
    virtual void endAction(Action) {}
    Text panelKeyName() const { return _typeRow->getString("key"); }
    Text getBannerPath() const;  // empty when it has none
    virtual Text heading() const;
    LiveOperation& operation() const { return *_op; }

    void updateTimer();
    void tapPreGame();

protected:
    void onDestroyed() override;

    TextLocalized _textEventEnded, _textEventEnd;
    Ref<Object> _promoArea;
    Ref<Label> _timeLeft;
    Ref<Button> _buttonPlayEvent;

    Action _startCallback, _endCallback;
    int32_t _startTime = 0, _endTime = 0;
    TickingTimer _t;
    Ref<MonoModal> _modal;
    Text _contentType;
    LiveOperation* _op = nullptr;
    TypeRowPtr _typeRow;
    Map _dataColumn;

private:
    void showTimeLeft();
};

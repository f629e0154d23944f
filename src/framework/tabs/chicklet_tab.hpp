#pragma once

#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "framework/tabs/counted.hpp"
#include "framework/tabs/tab_control.hpp"

class ScheduledOperation;

// A tab with a name and a badge that counts.
class ChickletTab : public TabControl::Tab {
    REGISTERED_CLASS
public:
    // "id" and "name"; "reciever_name": how the place is called that prizes fly to. As boxed Ref<Tracked>, which the
    // caller keeps: "alert" or "alerts", what the badge counts; "liveOp", outside of which the badge is hidden.
    void initData(const Map& data) override;
    void initData(const TypeRowPtr& type) override;
    void setAlert(ICounted* alert);

protected:
    void onCreated() override;
    void onStarted() override;

private:
    void setNotif();
    void showName(const Value& name);

    Ref<Object> _counter;  // the badge
    Ref<Label> _text;      // … and its number
    std::vector<Ref<Label>> _nameDisplays;
    Ref<Object> _reciever;
    Ref<Image> _tabImage;  // shows a currency
    int32_t _currencyId = 0;
    Ref<ICounted> _alert;
    Ref<ScheduledOperation> _op;
    ScopedConnection _counts;
};

// A tab of the leaderboards. The row has round ends, so its first tab and the one for friends, its last, have edges of
// their own.
class ChickletTabLeaderboard : public ChickletTab {
    REGISTERED_CLASS
private:
    void onStarted() override;

    Ref<Image> _inActive, _active;
    std::vector<SpritePtr> _edgeTabs;  // of the first tab inactive and active, and of the last
};

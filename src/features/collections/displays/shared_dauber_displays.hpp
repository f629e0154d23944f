#pragma once

#include "display/counters/shared_inventory_rows.hpp"
#include "features/collections/displays/shared_customization.hpp"
#include "room/daub/shared_daub.hpp"

class DauberView;

// The dauber that somebody uses. A tap leads to the others.
class SharedActiveDauberDisplay : public SharedCustomization {
    REGISTERED_CLASS
public:
    static SharedActiveDauberDisplay* Make();
    void tapDaubShop();

private:
    void onStarted() override;
    void show();

    Ref<DauberView> _view;  // authored
    ScopedConnection _slotChanges;
};

// The same with a count of the player's. Its mark moves for a while after each change.
class SharedActiveDauberDisplay1 : public SharedInventoryTabulonRow {
    REGISTERED_CLASS
public:
    void updateDisplayValue(Action onComplete = {}, float duration = 0.25f) override;
    void tapDaubShop();

private:
    Ref<DauberView> _view;  // authored
    Routine _rest;
};

// A dauber that shows off without end, to be wished for. A template's record may say which one.
class SharedAnimatedDaubPromo : public Component {
    REGISTERED_CLASS
public:
    void process(const Value& data);
    void setDaub(int32_t daub);

private:
    void onStarted() override;
    void onEnabled() override;

    // Authored.
    int32_t _daubId = 0;
    Ref<Object> _daubLocation;

    Ref<SharedDaub> _daub;
};

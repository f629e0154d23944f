#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class DragSimple1;
class Label;
class LiveOpsPanel1;

// Pages through the panels of the events that are on offer, one at a time and each under its banner, by arrows or by a
// swipe. After the last comes the first again. Its data lists the panels' keys under "event_tray".
//
//   ModalEvents1::Make([](ModalEvents1& events) { events.init("chicklet_league_panel"); });
class ModalEvents1 : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalEvents1> afterMake, const Text& prefabKey = "modal_events");
    void make() override;
    // Fills it, and turns to the panel with that key, or to the first. When none is on offer it closes.
    void init(const Text& contentKey, bool disabledArrows = false, Action callback = {});

    void tapLeft() { toPanel(-1); }
    void tapRight() { toPanel(1); }
    void dragScreen(bool left);

    // For its panels.
    Object* currentPanel() const { return _currentPanel.get(); }
    void setPromoArea(Object& promo);  // until the page is turned
    void setSwipeEnabled(bool swipe) { _swipeEnabled = swipe; }
    void setInteractable(bool setButton);

private:
    // Where a panel or a banner lies, in widths of the dialog.
    enum class Side { OffScreenLeft = -1, OnScreen = 0, OffScreenRight = 1 };
    static std::pair<Vec2, Vec2> anchorsAt(const Object& page, Side side);
    static void put(Object& page, Side side);
    static Tween slide(Object& page, Side side);

    int32_t setUpLiveOps();
    void addPanel(Object& made, const TypeRowPtr& row);
    LiveOpsPanel1* panelAt(size_t index) const;
    void activatePanel(size_t index);
    void focus(LiveOpsPanel1& panel);
    void showBanner(const LiveOpsPanel1& panel, Object& holder);
    void toPanel(int32_t step);
    void shiftPanels(LiveOpsPanel1& oldPanel, LiveOpsPanel1& newPanel, Side from, Side to);
    void endOfPanelMovement();

    // Authored.
    Ref<Object> _currentBanner, _movingBanner, _content, _panelsParent, _promoArea;
    Ref<Object> _arrows;  // shown when there is more than one panel
    Ref<DragSimple1> _dragComponent;
    Ref<Label> _eventIdText;

    std::vector<Text> _prefabKeysList;
    Text _contentKey;
    Ref<Object> _promo, _currentPanel;
    Ref<LiveOpsPanel1> _newPanelData, _oldPanelData;
    size_t _currentIndex = 0;
    bool _switching = false, _swipeEnabled = true;
    bool _panelActive = false;  // the one that was asked for has come, or the player has chosen another
    bool _filling = false;
};

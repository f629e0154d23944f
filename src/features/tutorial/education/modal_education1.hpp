#pragma once

#include <array>

#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/touch/drag_simple.hpp"

class ChickletTokenCustomization;
class Image;
class LiveOperation;
class ServerRequest;
class TabControl;

// Base of an education's page that is filled from its live operation.
class EducationPanel : public MonoStateMachine {
public:
    virtual void init(const Map& data, int32_t educationId, LiveOperation* liveOp) = 0;
};

// Explains an event, a pass or a season: pages to turn, with dots that say which one it is. The server hears that the
// player has seen it, and may pay for the attention. Its row's data name the live operation ("scheduler_id") and the
// education ("education_id"); without these it is just a dialog to read.
//
// Pictures that belong to one event come from its content pack, by names that are made from its "acronym". The template
// says which way: `_premiumMilestone`, `_vovudiVevov`, `_vovudiVevovPremium`. See EducationPictures.
class ModalEducation1 : public MonoModalAnimated, public ISwipedPages {
    REGISTERED_CLASS
public:
    // `canOpenLiveOpModal`: the operation's own dialog may follow, if its data say so ("open_liveop").
    static void Make(bool canOpenLiveOpModal, Action callback, Step<ModalEducation1> initialization, const Text& key);
    ModalEducation1& initCanOpenLiveOp(bool canOpenModal);
    ModalEducation1& initCallback(Action callback);

    const std::vector<Ref<Object>>& panels() const { return _panels; }
    size_t panelCount() const override { return _panels.size(); }
    Object* currentPanel() const;

    void make() override;
    void tapNext();
    void tapPrev();
    void tapTab(int32_t tabId);
    void dragTap(SwipeDirection swipe) override;
    void tapReady();
    void processInput() override { tapReady(); }
    void educationClose();
    void overwriteMusic() {}  // it has none of its own

    // Supplies shown as examples, drawn anew for each group.
    struct supplyDisplayCollection {
        std::vector<Ref<Object>> _chickletsWithSupplies;
        int32_t _fillIndexCounter = 0;  // how far each display goes on in the list; below 1: by its own length
    };

    class ParentState;
    class StateSingle;
    class StateMultiple;
    class StateLoading;
    class StateReady;

private:
    void readData(const Map& data);
    void fillPictures(const Map& data);
    void showCustomizations(const Map& data);
    void markSeen();
    void afterSeenRequest(const ServerRequest& reply);
    void setReady();
    void fillSupplies();
    void showPanel(size_t index);

    // Authored.
    std::vector<Ref<Object>> _panels;
    Ref<TabControl> _tabControl;
    Ref<MonoStateMachine> _loadingStateController;
    std::vector<supplyDisplayCollection> _displayItemSets;
    SoundClipPtr _swipeSoundEffect;
    Ref<Image> _eventPanel1, _eventPanel2, _eventPanel3, _eventPanel4, _eventPanel5, _eventPanel6, _eventPanel7;
    Ref<Image> _eventLogo;
    Ref<ChickletTokenCustomization> _customization1, _customization2;
    bool _switching = false;  // ignores swipes
    bool _premiumMilestone = false, _vovudiVevov = false, _vovudiVevovPremium = false;

    Action _callback;
    Ref<LiveOperation> _liveOp;
    TabulonMLPtr _payout;
    ScopedConnection _tabs;
    size_t _currentPanel = 0;
    int32_t _educationId = 0;
    bool _hasSeen = false, _openLiveOpModal = false, _canOpenLiveOpModal = false;
};

template <>
const std::vector<Field> ConvertStruct<ModalEducation1::supplyDisplayCollection>::fields;
template <>
struct ConvertType<ModalEducation1::supplyDisplayCollection> : ConvertStruct<ModalEducation1::supplyDisplayCollection> {
};

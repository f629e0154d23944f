#pragma once

#include <map>

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"

class ChickletMLToken2;
class Label;
class MLDisplay;
class PostGameChest;
class SharedInventoryToast1;

// What some chests held, as a reply's "item_conversions" tell it: a token for each chest.
struct OpenedChests {
    static constexpr std::string_view afterARound = "13", allAtOnce = "15";
    OpenedChests(const Value& reply, std::string_view conversion);

    int32_t count = 0;
    List tokens;
};

// The chests that were daubed in the round, if any.
class PostGameStepChests : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override;
    void skipStep(Action completeCallback) override;
    std::vector<PostGameNews> news() override;  // of those that he has skipped
};

// A chest drops in and opens, and each one's reward jumps out to its place; those of one kind add up there. Then all
// fly to their counters, and it closes by itself. The server has paid with the round.
class ModalPostGameChests : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGameChests> initialization, const Text& key);
    void init(const OpenedChests& chests, Action callback);

    void make() override;
    void animateChest();  // another show, in place of that: one chest, and all its rewards at once

private:
    void animateSlotLikeChests();
    void countDown(size_t left);
    void createAndAnimateItem(const Value& token);
    Vec2 anchorOf(const Text& kind) const;
    void animateToInventory();
    void finish();

    // Authored.
    Ref<PostGameChest> _chestAnimation;
    Ref<CanvasGroup> _chestCanvasGroup, _counter;
    Ref<Label> _slotChestAmountText;
    Ref<MLDisplay> _rewardsDisplay;   // for the one chest
    Ref<MLDisplay> _chestItemPayout;  // in the chest's mouth
    Ref<Object> _chestItemParent;     // the row above it
    Ref<SharedInventoryToast1> _toast;
    SoundClipPtr _chestBurstSFX, _rewardTweenSFX;
    float _anchorSpacing = 260, _anchorTokenScale = 1.1f, _atoBSlotDuration = 0.6f;
    double _itemToAnchorDuration = 0.25, _chestInterval = 0.6, _allChestsDuration = 3.6;

    Sequence _show;
    List _tokens;
    std::vector<Text> _kinds;  // in the order of their places
    std::map<Text, Ref<ChickletMLToken2>> _mlTokensPopped;
};

// One chest for all that were opened at once; its rewards fly to the counters of the screen. It needs the reply.
class ModalPostGameChestOpen : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGameChestOpen> initialize, const Text& key);

    void make() override;

private:
    void onOpenChest();

    // Authored.
    Ref<PostGameChest> _animatedChest;
    Ref<Label> _chestNumText;
    Ref<MLDisplay> _display;
    Ref<CanvasGroup> _displayCanvas;
    Ref<SharedInventoryToast1> _toast;
    SoundClipPtr _rewardSound;
    bool _lingers = false;  // the slower ending: two seconds before the rewards fly, and two after
};

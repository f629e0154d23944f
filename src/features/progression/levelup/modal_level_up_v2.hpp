#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Label;
class RainbowStage;
class ServerRequest;

// Celebrates the levels that the server has just given: under a rainbow the number counts up to the new one. When that
// is over, or the player taps, it hands over their reward and what they add to the Daily Gift, and closes after that.
class ModalLevelUpV2 : public MonoModal {
    REGISTERED_CLASS
public:
    // `pause` runs when the reward has landed. Without a reply there is none, and `callBack` follows it at once.
    static void Make(int32_t oldLevel, int32_t newLevel, const ServerRequest* req, Action pause = {},
                     Action callBack = {}, Step<ModalLevelUpV2> initialization = {},
                     const Text& prefabKey = "modal_levelup");
    ModalLevelUpV2& initalize(int32_t oldLevel, int32_t newLevel, std::shared_ptr<const ServerRequest> req,
                              Action pause, Action callBack);

    void tapClose();
    void processInput() override { tapClose(); }

private:
    void onStarted() override;
    Sequence crown();
    Sequence count();
    void handOver();

    // Authored.
    Ref<RainbowStage> _stage;
    Ref<Object> _crown, _crownDest, _star;
    Ref<Label> _level;
    float _maxLevelScale = 1.5f, _setLevelDuration = 2;
    SoundClipPtr _levelUpSfx;

    int32_t _oldLevel = 0, _newLevel = 0;
    std::shared_ptr<const ServerRequest> _req;
    Action _pause, _callback;
    bool _claimed = false;
    Sequence _seq;
};

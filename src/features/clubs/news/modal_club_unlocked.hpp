#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "sync/conversion/modal_items_converted.hpp"

class RainbowStage;

// Celebrates, once, that clubs are open to the player: Henrik waves under a rainbow, and hands over the first club
// balls, which the server has paid already. When these have landed, `onClose` tells.
class ModalClubUnlocked : public ModalItemsConverted {
    REGISTERED_CLASS
public:
    static ModalClubUnlocked* Make(Action callback = {});  // none when the template is missing; it does not call then

    void make() override;
    void tapClose();
    void processInput() override { tapClose(); }
    void close() override;

private:
    void handOver();

    // Authored.
    Ref<RainbowStage> _stage;
    Ref<Object> _crown, _titleScreen;  // Henrik with his words
    SoundClipPtr _sound;

    TabulonMLPtr _payout;
    Action _callback;
    Sequence _celebration;
    bool _claimed = false;
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"

class Image;
class PolishingTextTween;
class SharedInventoryToast1;

// The club balls that the round has brought, if any.
class PostGameStepClubBalls : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override { return ballAmount() > 0; }
    void run(Action callback) override;
    bool isMoment() override { return false; }
    std::vector<PostGameNews> news() override;

private:
    int32_t ballAmount() const;
};

// They are counted, once more when the round's payout was doubled, and fly to their counter. It closes by itself.
class ModalPostGameClubBalls : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGameClubBalls> initialization, const Text& key);
    void init(int32_t clubballs, bool doubled, Action callback);  // the amount with its doubling

    void make() override;

private:
    void sendBalls();

    // Authored.
    Ref<Image> _clubBallImage;
    Ref<PolishingTextTween> _clubBallAmountText;
    Ref<CanvasGroup> _clubBallCanvasGroup, _doubleCanvasGroup;
    Ref<SharedInventoryToast1> _toast;
    SoundClipPtr _tweenSound;

    int32_t _clubBalls = 0;
    bool _doubled = false;
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "services/ads/ad_player.hpp"

class PostGameStepTournamentPoints;
class ServerRequest;
class SharedCountDownButton;
class SharedPointsAnimation;

// Offers to double the round's points for a film, below the points themselves. No film plays unless the player asks for
// it, and the offer declines by itself. However it ends, the caller hears once whether the server has doubled them.
class ModalDoublePointsRewardedOffer : public MonoModal {
    REGISTERED_CLASS
public:
    static constexpr int32_t placement = 4;
    using Result = std::function<void(bool doubled)>;
    static ModalDoublePointsRewardedOffer* Make(int32_t pointsToDouble, SharedPointsAnimation& pointsTween,
                                                PostGameStepTournamentPoints& pg, Result callback);

    static bool filmWaits();  // one that he has watched, and that has doubled nothing yet

    void tapAccept();
    void tapCancel();
    void processInput() override { tapCancel(); }
    bool awaitsDoubling();  // he has accepted, and the film or the server has not answered yet

private:
    class StateLoading;
    class StateReady;
    class StateAccepted;
    class StateEnding;
    void afterPlay(AdPlayer::ViewResult result);
    void afterDoubling(const ServerRequest& reply);
    void end();

    // Authored.
    Ref<CanvasGroup> _all, _titleText, _buttons;
    Ref<Object> _character, _characterPos;
    Ref<Object> _burst;  // where the points go
    Ref<SharedCountDownButton> _countDownButton;
    SoundClipPtr _rewardsOfferSfx;
    double _pace = 1;  // of its coming and going; the count-down keeps its own

    Result _callback;
    Ref<SharedPointsAnimation> _points;
    Ref<PostGameStepTournamentPoints> _pg;
    int32_t _pointsToDouble = 0;
    bool _doubled = false;
};

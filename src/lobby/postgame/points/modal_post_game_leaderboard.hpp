#pragma once

#include "bingo/room/views.hpp"
#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/dev/tools/scoring_dialog.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class ProgressionMascotEntrence;
class SharedPostGameLeaderboard;

// The day's contest after a round: the board comes from below, and the story's hero says how far the next reward is.
// It has no button. Its maker plays its parts in turn, and closes it when `onAnimationComplete` comes.
class ModalPostGameLeaderboard : public MonoModalAnimated, public IRoundDialog, public IScoringDialog {
    REGISTERED_CLASS
public:
    static void Make(const ServerRequest& req, Step<ModalPostGameLeaderboard> initialization,
                     const Text& key = IScoringDialog::key);
    void initServerRequest(const ServerRequest& req);
    void make() override;
    void playAlone(const ServerRequest& req) override;

    Event<> onAnimationComplete;
    Sequence animateIn(Action afterLeaderboardCallback = {});
    Sequence mascotIntro();  // empty while paused
    void animateLeaderboard();
    double introDelay() const { return _introDelay; }
    double mascotDelay() const { return _mascotDelay; }  // after the board has come
    Object& tournamentPointTweenTarget() const { return *_tournamentPointTweenTarget; }
    bool setUpDone = false;  // the points have landed, so that the climb may begin

    // For tutorials. While paused, the climb waits for `positionAnimationStep`.
    static inline const PerWorld<bool> pauseTourneyAnimation;
    static void setPauseAnimation() { *pauseTourneyAnimation = true; }
    void slideInAnimationStep();
    void positionAnimationStep() { animateLeaderboard(); }

private:
    void inviteHero();

    // Authored.
    Ref<Object> _tournamentPointTweenTarget, _mascotParent, _mascotPlace, _dialogParent;
    Ref<SharedPostGameLeaderboard> _sharedLeaderboard;
    Ref<ProgressionMascotEntrence> _progressionMascotEntrence;
    TextLocalized _nextTierText, _maxTierText;  // on one label
    SoundClipPtr _introSound;
    double _introDelay = 0.5, _mascotDelay = 1;

    Value _dailyTournamentScoringRequest;
    Vec2 _startPosition;
};

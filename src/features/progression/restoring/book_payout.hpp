#pragma once

#include "common/audio/clip_field.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "fx/flight/bursts.hpp"

class AtoBReceiverAnimator;
class CanvasGroup;
class ChickletProgressionMilestone;
class Image;
class Particles;
class PolishingTextTween;

// The money side of the book after a round: the bookmarks' tokens wait above the bar, gather into one large token,
// and fly into the wallet, which only comes down for them. The server has paid already; this lets the counters follow.
class BookPayout : public Component {
    REGISTERED_CLASS
public:
    static int32_t tokensOf(TabulonML& payout, int32_t currency = Constants::Currencies::BingoTokenId);
    // As it stands in a reply; 0 when it does not.
    static int32_t tokensOf(const Value& payout, int32_t currency = Constants::Currencies::BingoTokenId);

    void park(ChickletProgressionMilestone& marker);
    void releaseParked();
    // `onShown` comes when the amount stands.
    Sequence present(const TabulonMLPtr& payout, Action onShown);

    Sequence slideWalletIn();
    Sequence slideWalletOut();
    static void countIn(TabulonML& payout);
    static void holdBack(TabulonML& payout);  // which is still to be shown

private:
    void onCreated() override;
    void onDestroyed() override;
    void flyTokens(const TabulonMLPtr& payout);

    // Authored.
    Ref<CanvasGroup> _group;
    Ref<Image> _tokenCenter;
    Ref<PolishingTextTween> _amount;
    Ref<Particles> _centerPop;
    Ref<Object> _wallet;  // off the screen; on it, it stands at 0, 0
    Ref<AtoBReceiverAnimator> _tokenReceiver;
    float _potionABAnimationLength = 0.6f;
    double _pace = 1;
    SoundClipPtr _toCenterSound, _burstSound, _flightSound;

    Vec2 _walletAway;
    std::vector<ABAnimation::FloatingAtoBSequence> _floatingAtoBSequences;
};

#pragma once

#include "engine/motion/curve.hpp"
#include "room/card/shared_bingo_card.hpp"

class CanvasGroup;
class Mask;
class SharedBingoSkeletonSequence;

// The card that rooms use. It has a board with letters and one without, and for each bingo it flashes, turns to dusk
// and shouts, with the bingo's points.
class SharedBingoCardV2 : public SharedBingoCard {
    REGISTERED_CLASS
public:
    void enableHeader(bool enabled) override;
    void popSequence() override;

protected:
    void setup() override;

private:
    void createBingoAnimation(const cachedBingoAnimtion& celebration) override;
    void createBlackoutBingoAnimation(int32_t bingoPoints) override;
    void swapBingoAssets() override;
    void celebrate(Sequence opening, const Sequence& show);
    Sequence preBingoFlash();
    Sequence playSuperChargerHop();

    // Authored.
    Ref<SharedBingoSkeletonSequence> _bingoAnimation;
    Ref<Image> _borderHeader, _borderNoHeader, _withHeaderMaskGraphic;
    Ref<Mask> _withHeaderMask, _noHeaderMask;
    Ref<Object> _headerHorizontal, _headerSparkle, _boardSparkle;
    Ref<CanvasGroup> _backgroundFlash, _bingoHeaderImage, _bingoCardMask;
    std::vector<Ref<Image>> _bingoGridLines;
    Colour _flashColor;
    Curve _additionalDaubScaleCurve = Curve::straight();
    float _cardPopDuration = 0.35f, _cardFlashDuration = 0.35f, _cardPopsizeIncrease = 0.05f;
    float _additionalDaubPopScaleDecrease = 0.1f;
    float _additionalDaubScaleDownDuration = 0.35f, _additionalDaubScaleUpDuration = 0.35f;
};

// The card of a story: its celebrations show the ink that a bingo has won, in place of its points.
class SharedBingoCardProgression : public SharedBingoCardV2 {
    REGISTERED_CLASS
private:
    void setup() override;
    void queueBingoAnimation(cachedBingoAnimtion celebration) override;
    int32_t getIncrementAmountProgression(bool isBlackout);

    int32_t _inkCollectedFromCard = 0;  // by its bingos so far
};

#pragma once

#include "common/localization/text_localized.hpp"
#include "features/minigames/forest/forest_mini_game_controller.hpp"
#include "features/minigames/games/prize_minigame.hpp"

class Button;
class CanvasGroup;
class ChickletForestReward;
class MonoTray2;
class Puppet;

// Forest Post: Hettie carries a letter through the wood. The player sees all prizes and both gates before the cards
// change places, and then chooses her way, from the nearest three to the last.
class ModalMiniGameForest : public PrizeMinigame, public ForestWindow {
    REGISTERED_CLASS
public:
    // `payout` lists nine prizes, rows of "mini_game_casino", the nearest tier first.
    static ModalMiniGameForest* Make(const Text& gameId, const Text& payout, const Text& payoutId);

    void tapPlay();

    void startTitleAnim() override;
    void preshuffle(Action callback) override;
    void openTier(int32_t tier, Action callback) override;
    void showTier(int32_t tier, bool isPath, Action callback) override;
    void setGameOver(bool won) override;

private:
    // Where a row of cards stands: its height, the size of its cards, and the way from one to the next.
    struct Depth {
        float height, size, step;
    };
    static const Depth overview[], depths[], passed;

    void start(const Text& gameId, const Text& payout);
    void setRewards(const Prizes& payouts);
    Tween moveRow(int32_t tier, const Depth& depth, double seconds);
    void doShuffle(int32_t passesLeft, Action callback);
    void walkTo(const Object& card);
    void say(const Text& key);
    void animateSelectionArrows();
    void removeSelectionArrows();
    void passScenery(int32_t tier);
    void animateKnight();
    template <class Call>
    void eachCard(int32_t tier, Call call);

    // Authored.
    std::vector<Ref<Object>> _rows;     // the nearest first; their children are the places of the cards
    std::vector<Ref<Object>> _scenery;  // what Hettie leaves behind with each of them
    Ref<MonoTray2> _stagingTray2;
    Ref<Object> _overview, _selectionArrows;
    Ref<Button> _playButton;
    Ref<CanvasGroup> _dimmer2;
    Ref<Puppet> _knight;
    Ref<Object> _sign;
    TextLocalized _selectionText;
    SoundClipPtr _wooshSfx, _bushRustleSfx, _horseWalkingSfx, _successSfx, _incorrectSfx, _levelUpSfx;
    float _baseShuffleSpeed = 0;  // seconds for each change of places

    std::vector<Ref<ChickletForestReward>> _rewards;  // as they were offered
    std::shared_ptr<ForestMiniGameController> _gameController;
    float _place = 0;  // of Hettie, from side to side
};

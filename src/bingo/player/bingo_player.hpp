#pragma once

#include <optional>

#include "bingo/card/bingo_card.hpp"

class PowerUpManager;
namespace Server {
struct BingoProgress;
struct CollectedItem;
}  // namespace Server

// One player of a round, with his cards: the local one, who is called active, or an opponent. For the local one it
// keeps the tally of what the cards have given, sends that to the server at each checkpoint, and owns the power-ups.
class BingoPlayer : public Tracked {
public:
    BingoPlayer();                                        // an opponent
    explicit BingoPlayer(BingoInformation& information);  // the local player
    ~BingoPlayer() override;

    Event<BingoCardCell&, BingoCardCell::Reason> onDaubbed;  // before the cell's prize is claimed
    Event<int32_t> onPrizeDaubbed;                           // with its kind, for the tips; not for the two that double
    Event<CardItem&> onCardItemCollected;
    Event<> onGotDoubleXp, onGotDoublePayout;
    Event<int32_t, int32_t> onRiggedItemsDabbed;  // so many of so many

    bool isActive() const { return _powerUpManager != nullptr; }
    PowerUpManager* powerUpManager() const { return _powerUpManager.get(); }
    virtual bool canAffordPowerUp(int32_t typeId) const;  // he has one

    BingoCard& addCard(int32_t cardId);
    const std::vector<std::unique_ptr<BingoCard>>& cards() const { return _cards; }
    int32_t cardCount() const { return static_cast<int32_t>(_cards.size()); }
    void setTutorialActive() { _tutorial = true; }  // for the cards that are dealt from now on
    void setTutorialInActive() { _tutorial = false; }

    // On each of his cards.
    void freeDaubs();
    void streakDaubs();
    void hidePrize(int32_t id);
    void setWitchHat();

    // The tally.
    int32_t numBingos() const;  // with instant wins, without full cards
    std::vector<int32_t> bingosCountPerCard() const;
    int32_t numBlackouts() const;
    int32_t totalDaubCount() const;
    int32_t chests() const { return _chests; }
    int32_t clubBalls() const { return _clubBalls; }
    int32_t bonusGames() const { return _bonusGames; }
    int32_t puzzlePieces() const { return _puzzlePieces; }
    bool doubleXp() const { return _doubleXp; }
    bool doublePayout() const { return _doublePayout; }
    int32_t clubPoints() const { return _clubPoints; }
    int32_t autoPowerup() const { return _autoPowerup; }
    bool wearsGlasses() const { return _glasses; }  // called numbers have glowed for him
    int32_t collectedRiggedItems() const { return _collectedRiggedItems; }
    const std::vector<CardItemPtr>& collectedItems() const { return _collectedItems; }
    int32_t getItemValueTotal(std::string_view rowset, int32_t rowkey) const;
    // What achievements and missions ask for over all cards, as each report tells it.
    Map cardDeeds() const;
    std::vector<Server::CollectedItem> reportedItems() const;

    // What adds to it; prizes with their sound.
    void logDaub(BingoCardCell& cell, BingoCardCell::Reason reason);
    void gotChest();
    void gotDoubleXp();
    void gotMiniGame();
    void gotDoublePayout();
    void gotInstantWin();
    void gotClubBall();
    void gotPuzzlePiece();
    void gotSingleDaub();
    void gotDoubleDaub();
    void gotCardItem(const CardItemPtr& item);
    void gotRiggedCardItem(const CardItem& item);
    void gotAutoPowerup() { ++_autoPowerup; }
    void gotGlasses() { _glasses = true; }
    void updateClubPointsSpent(int32_t tickets) { _clubPoints += tickets; }
    void playCollectionAudio(const CardItem& item) const;

    void tellAll();  // to the server, as he leaves the round

    void addListener(int32_t target);  // shows how many of so many rigged items he has

private:
    struct Checkpoint {
        int32_t bingos = 0, puzzlePieces = 0, tournamentPoints = 0, clubBalls = 0, chests = 0, bonusGames = 0,
                clubPoints = 0;
    };
    Checkpoint soFar() const;
    Server::BingoProgress newsSince(const Checkpoint& before) const;
    void gameDataLog();
    void saveBingo();
    void syncGameData(bool taken);
    void oncollectRigged(int32_t num, int32_t target);
    void playSoundOf(int32_t prizeTypeId) const;

    Ref<BingoInformation> _bingoInfo;
    std::unique_ptr<PowerUpManager> _powerUpManager;
    std::vector<std::unique_ptr<BingoCard>> _cards;
    bool _tutorial = false;

    int32_t _daubs = 0;  // but for the streak's
    int32_t _chests = 0, _clubBalls = 0, _bonusGames = 0, _puzzlePieces = 0, _clubPoints = 0, _autoPowerup = 0;
    bool _doubleXp = false, _doublePayout = false, _glasses = false;
    std::vector<CardItemPtr> _collectedItems;
    int32_t _collectedRiggedItems = 0, _riggedTarget = 0;

    Checkpoint _acknowledged;
    std::optional<Checkpoint> _checkpointUnderWay;
    std::string _waitingCheckpoint;  // its key; none waits when this is empty
};

#pragma once

#include <map>

#include "bingo/card/card_item.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/audio/clip_field.hpp"
#include "engine/scene/component.hpp"

class BingoCard;
class BingoPlayer;

// On the bingo screen: gets one round's room, card count and prizes from the launch, and announces them to the other
// components of the round, which do nothing before. In play it answers questions about all of the player's cards at
// once, and holds the round's sounds.
class BingoInformation : public Component {
    REGISTERED_CLASS
public:
    // What ends the round: the room's last bingo, or its last ball, after which daubs may be for sale.
    enum class RuleSet { BingosLeft, BallsLeft, BallsLeftWithAddMore };
    using Cells = std::vector<BingoCardCell*>;

    // Once, with what the server has answered to BingoGameBegin.
    void initialize(BingoRoomSettingsPtr roomSettings, int32_t cardAmount, const Value& reply);

    // In this order.
    Event<> onInitialized;
    Event<RuleSet> onRulesAvailable;
    Event<int32_t> onCardAmountAvailable;
    Event<const BingoRoomSettingsPtr&> onSettingsAvailable;

    const BingoRoomSettingsPtr& bingoRoomSettings() const { return _bingoRoomSettings; }  // none before
    RuleSet ruleSet() const { return _ruleSet; }
    int32_t cardAmount() const { return _cardAmount; }

    // A rigged round has its cards and balls written down; those of the other two kinds are planned by the generator.
    bool isRigged() const { return _riggedRow != nullptr; }
    const TypeRowPtr& riggedRow() const { return _riggedRow; }
    bool isCardRigged(int32_t cardId) const;
    const TypeRowPtr& riggedStoryChapterBingoGame() const { return _riggedStoryChapterBingoGame; }
    bool isGraded() const { return _graded; }

    // The prizes that the server has dealt; the lists are by card.
    std::vector<CardItemPtr> GetCardItems(int32_t cardId, bool riggedItems) const;
    const std::map<int32_t, std::vector<CardItemPtr>>& cardItemSets() const { return _cardItemSets; }  // from 1
    const Value& generationData() const { return _generationData; }
    const List& witchHatCellPrizes() const { return _witchHatCellPrizes; }
    std::vector<int32_t> chosenPuzzlePieces, chosenClubBalls, chosenBonusXP;
    void hiddenItems();  // by each card
    bool itemsHidden() const { return _cardAmount > 0 && _threads <= 0; }

    // All of the player's cells: by column, then row, then card.
    void setUpCellList();
    const Cells& allCells() const { return _allCells; }
    Cells missedCells() const;    // called, and not daubed
    int32_t missedDaubs() const;  // the same place on several cards counts once
    void daubMissing();
    int32_t availableDaubCount() const;
    int32_t getDaubCount() const;
    int32_t getBingoCount() const;  // with instant wins and full cards
    bool hadInstant() const;

    // How far the player has come: what tutorials wait for.
    bool duabedOne() const { return getDaubCount() > 0; }
    bool daubedTwo() const { return getDaubCount() > 1; }
    bool bingoOne() const { return getBingoCount() > 0; }
    bool bingoTwo() const { return getBingoCount() > 2; }
    bool bingoThree() const { return getBingoCount() > 3; }
    bool daubInstanceWin() const { return hadInstant(); }
    bool powerupCharged() const;
    bool powerupUsed() const;
    bool daubDoublePayout() const;
    bool daubDoubleXP() const;
    bool daubChest() const;
    bool daubMinigame() const;
    bool useDoubleDaub() const;
    void addListener(int32_t target);  // for so many rigged items; a round that has some does it by itself

    SoundClipPtr getDaubSound();  // the next in turn
    const SoundClipPtr& openSound() const { return _roomOpeningSound; }
    const SoundClipPtr& startSound() const { return _startSound; }
    const SoundClipPtr& badDaub() const { return _badDaub; }
    const std::vector<SoundClipPtr>& itemsGenerated() const { return _itemsGenerated; }
    SoundClipPtr prizeSound(int32_t prizeTypeId) const;  // of a daub on it, or none

private:
    void parseServerData(const Value& reply);
    void addRiggedItems();
    void addDroppedItems(const Value& drops);
    void addGeneratedItems();
    void chooseGeneration(const Value& reply);
    int32_t plannedItems() const;  // on all his cards
    BingoPlayer& player() const;

    BingoRoomSettingsPtr _bingoRoomSettings;
    RuleSet _ruleSet = RuleSet::BallsLeft;
    int32_t _cardAmount = 0;
    int32_t _threads = 0;  // cards that have yet to hide their prizes
    TypeRowPtr _riggedRow, _riggedStoryChapterBingoGame;
    bool _graded = false;
    Value _generationData;
    std::map<int32_t, std::vector<CardItemPtr>> _cardItemSets, _cardRiggedItemSets;
    List _witchHatCellPrizes;
    Cells _allCells;

    SoundClipPtr _roomOpeningSound, _startSound, _badDaub;
    std::vector<SoundClipPtr> _daubSounds, _itemsGenerated;
    SoundClipPtr _collectionDaubbed, _instantWinDaubbed, _doubleXPDaubbed, _doublePayoutDaubbed, _chestDaubbed,
        _miniGameDaubbed, _singleDaubbed, _doubleDaubbed, _clubBallDaubbed, _puzzlePieceDaubbed;
    size_t _daubSoundIndex = 0;
};

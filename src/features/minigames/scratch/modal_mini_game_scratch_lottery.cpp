#include "data/types/type_select.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/minigames/scratch/scratch_boards.hpp"
#include "features/minigames/scratch/scratch_card_game_base.hpp"
#include "features/minigames/scratch/scratch_tile.hpp"
#include "framework/lists/mono_tray2.hpp"

// One of the letters that win. It is ringed when its field has been found.
class ChickletLotteryNumber : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const Text& number) {
        _number->setText(number);
        _ring->setActive(false);
    }
    void ring() {
        _ring->setActive(true);
        tween::scaleTo(_ring, 1, 0.3).from(Vec2{1.6f, 1.6f}).ease(Ease::OutBack);
    }

private:
    Ref<Label> _number;
    Ref<Object> _ring;
};

const ClassInfo ChickletLotteryNumber::info("ChickletLotteryNumber", &MonoChicklet::info,
                                            makes<ChickletLotteryNumber>(),
                                            {field("_number", &ChickletLotteryNumber::_number),
                                             field("_ring", &ChickletLotteryNumber::_ring)});

// Twelve letters under wax, each with a prize. Those that stand on the seals beside them win theirs.
class ModalMiniGameScratchLottery : public ScratchCardGameBase {
    REGISTERED_CLASS
public:
    static ModalMiniGameScratchLottery* Make(const Text& gameId, const Text& payoutIds, const Text& minigame,
                                             const Text& scratchId, const Text& modalName) {
        (void)gameId, (void)minigame, (void)modalName;
        return open<ModalMiniGameScratchLottery>("modal/modalMiniGameScratchLottery", payoutIds, scratchId);
    }

private:
    std::vector<ScratchTile*> setUp(const Win& win) override {
        ScratchBoards::Letters letters = ScratchBoards::letters(win.rewards, [this] {
            TypeRowPtr other = decoys()->weightedRandom("weight");
            return other ? other->id() : 0;
        });
        std::vector<ScratchTile*> tiles;
        for (const ScratchBoards::Letters::Field& field : letters.fields) {
            tiles.push_back(_rightGrid2->addDefaultChicklet<ScratchTile>());
            tiles.back()->init(*this, field.letter, TypeSelect::Select("scratch_rewards", field.prize), field.wins);
            _letters.emplace_back(tiles.back(), field.letter);
        }
        for (const Text& letter : letters.winning) {
            auto* seal = _leftGrid2->addDefaultChicklet<ChickletLotteryNumber>();
            seal->init(letter);
            _seals.emplace_back(letter, seal);
        }
        return tiles;
    }

    void tileOpened(ScratchTile& tile) override {
        for (auto& [field, letter] : _letters)
            for (auto& [winning, seal] : _seals)
                if (field == &tile && letter == winning) seal->ring();
    }

    std::vector<std::pair<Ref<ScratchTile>, Text>> _letters;
    std::vector<std::pair<Text, Ref<ChickletLotteryNumber>>> _seals;
};

const ClassInfo ModalMiniGameScratchLottery::info("ModalMiniGameScratchLottery", &ScratchCardGameBase::info,
                                                  makes<ModalMiniGameScratchLottery>(), {}, {},
                                                  {function("Make", &ModalMiniGameScratchLottery::Make)});

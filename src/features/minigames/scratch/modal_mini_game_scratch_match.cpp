#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "features/minigames/scratch/scratch_boards.hpp"
#include "features/minigames/scratch/scratch_card_game_base.hpp"
#include "features/minigames/scratch/scratch_pay_row.hpp"
#include "features/minigames/scratch/scratch_tile.hpp"
#include "framework/lists/mono_tray2.hpp"

// Nine portraits under wax, of which three are alike. The pay table says what each of the neighbours is worth. This
// card has a single prize: the last one dealt.
class ModalMiniGameScratchMatch : public ScratchCardGameBase {
    REGISTERED_CLASS
public:
    static ModalMiniGameScratchMatch* Make(const Text& gameId, const Text& payoutIds, const Text& minigame,
                                           const Text& scratchId, const Text& modalName) {
        (void)gameId, (void)modalName;
        Value ids = Json::read(payoutIds);
        const List* all = ids.ifList();
        return open<ModalMiniGameScratchMatch>("modal/modalMiniGameScratchMatch",
                                               all && !all->empty() ? Convert::text(List{(*all)[all->size() - 1]}) : "",
                                               scratchId, Convert::flag(minigame).value_or(true));
    }

private:
    static constexpr int32_t alike = 3;

    std::vector<ScratchTile*> setUp(const Win& win) override {
        for (int32_t quality = ScratchBoards::qualities; quality > 0; --quality) {
            auto* row = _rightGrid2->addDefaultChicklet<ScratchPayRow>();
            TypeRowPtr other = decoys()->where("quality", "=", quality)->weightedRandom("weight");
            TabulonMLPtr prize = other ? other->getZML("payout") : nullptr;
            row->init(alike, portrait(quality), quality == win.quality ? win.payout : prize);
            if (quality == win.quality) _winningRow = row;
        }
        std::vector<ScratchTile*> tiles;
        for (int32_t quality : ScratchBoards::portraits(win.quality)) {
            tiles.push_back(_leftGrid2->addDefaultChicklet<ScratchTile>());
            tiles.back()->init(*this, portrait(quality), quality == win.quality);
        }
        return tiles;
    }

    SpritePtr portrait(int32_t quality) const { return _portraits.at(static_cast<size_t>(quality - 1)); }

    void tileOpened(ScratchTile& tile) override {
        _found += tile.isWinner();
        if (_winningRow) _winningRow->setLit(_found == alike);
    }

    std::vector<SpritePtr> _portraits;  // for the qualities from 1 to 6

    Ref<ScratchPayRow> _winningRow;
    int32_t _found = 0;
};

const ClassInfo ModalMiniGameScratchMatch::info("ModalMiniGameScratchMatch", &ScratchCardGameBase::info,
                                                makes<ModalMiniGameScratchMatch>(),
                                                {field("_portraits", &ModalMiniGameScratchMatch::_portraits)}, {},
                                                {function("Make", &ModalMiniGameScratchMatch::Make)});

#include <algorithm>

#include "data/types/type_select.hpp"
#include "features/minigames/scratch/scratch_boards.hpp"
#include "features/minigames/scratch/scratch_card_game_base.hpp"
#include "features/minigames/scratch/scratch_pay_row.hpp"
#include "features/minigames/scratch/scratch_tile.hpp"
#include "framework/lists/mono_tray2.hpp"

// Sixteen fruits under wax: the more cherries, the better the prize. With each cherry the light climbs the pay table.
class ModalMiniGameScratchCherry : public ScratchCardGameBase {
    REGISTERED_CLASS
public:
    static ModalMiniGameScratchCherry* Make(const Text& gameId, const Text& payoutIds, const Text& minigame,
                                            const Text& scratchId, const Text& modalName) {
        (void)gameId, (void)minigame;
        return open<ModalMiniGameScratchCherry>("modal/" + modalName.string(), payoutIds, scratchId);
    }

private:
    std::vector<ScratchTile*> setUp(const Win& win) override {
        SpritePtr cherry = _scratchSprites.at(ScratchBoards::cherry);
        for (int32_t quality = ScratchBoards::qualities; quality > 0; --quality) {
            int32_t cherries = ScratchBoards::cherriesOf(quality);
            TabulonMLPtr prize = quality == win.quality ? win.payout : anyPrize(quality);
            auto* row = _rightGrid2->addDefaultChicklet<ScratchPayRow>();
            row->init(cherries, cherry, prize);
            _rows.push_back({cherries, row});
        }
        std::vector<ScratchTile*> tiles;
        for (int32_t fruit : ScratchBoards::fruits(ScratchBoards::cherriesOf(win.quality))) {
            tiles.push_back(_leftGrid2->addDefaultChicklet<ScratchTile>());
            tiles.back()->init(*this, _scratchSprites.at(static_cast<size_t>(fruit)), fruit == ScratchBoards::cherry);
        }
        return tiles;
    }

    // As many different rewards of that quality as one of its groups says.
    TabulonMLPtr anyPrize(int32_t quality) const {
        TabulonMLPtr prize = TabulonML::Make(List());
        TypeRowPtr group = TypeSelect::Select("scratch_reward_groups")
                               ->where("scratch_card", "=", scratchId())
                               ->where("quality", "=", quality)
                               ->weightedRandom("weight");
        TypeTablePtr left = decoys()->where("quality", "=", quality);
        for (int32_t i = group ? group->getInt("count") : 0; i > 0 && left->count() > 0; --i) {
            TypeRowPtr reward = left->weightedRandom("weight");
            prize->merge(reward->getZML("payout"));
            left = left->where("id", "!=", reward->id());
        }
        return prize;
    }

    void tileOpened(ScratchTile& tile) override {
        _found += tile.isWinner();
        for (auto& [cherries, row] : _rows) row->setLit(cherries == _found);
    }

    std::vector<SpritePtr> _scratchSprites;  // the eight fruits, the cherry last

    std::vector<std::pair<int32_t, Ref<ScratchPayRow>>> _rows;  // by the cherries that each needs
    int32_t _found = 0;
};

const ClassInfo ModalMiniGameScratchCherry::info("ModalMiniGameScratchCherry", &ScratchCardGameBase::info,
                                                 makes<ModalMiniGameScratchCherry>(),
                                                 {field("_scratchSprites",
                                                        &ModalMiniGameScratchCherry::_scratchSprites)},
                                                 {}, {function("Make", &ModalMiniGameScratchCherry::Make)});

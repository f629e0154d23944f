/*
 * Answers what is open to the player from the rows of "feature_unlocks", whose `req_ml` holds a
 * rule he must be able to afford. A missing or inactive row yields no rule, which reads as locked,
 * as level 0 and as not unlocked by games played. The developers' view does not use that table: it
 * needs a personal flag and a setting, and then asks the round.
 */
#include "common/rules/feature_unlocks.hpp"

#include "common/base/conversions.hpp"
#include "common/rules/bingo_round.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/screens/context.hpp"

namespace {
// None for a feature that is not in force.
TabulonMLPtr requirement(int32_t id) {
    TypeRowPtr row = TypeSelect::Select("feature_unlocks", id);
    return row && row->getInt("active") == 1 ? row->getZML("req_ml") : nullptr;
}
TabulonMLPtr firstToken(int32_t id) {
    // Both callers judge a rule by its first token alone; a rule without tokens counts like no
    // rule.
    TabulonMLPtr rule = requirement(id);
    std::vector<TabulonMLPtr> tokens = rule ? rule->tokens() : std::vector<TabulonMLPtr>();
    return tokens.empty() ? nullptr : tokens.front();
}
}  // namespace

bool Helpers::IsFeatureUnlocked(int32_t id) {
    TabulonMLPtr rule = requirement(id);
    if (!rule) return false;
    TabulonRowSet* opened = Game::Me() ? Game::Me()->getRowSet("feature_unlocks") : nullptr;
    TabulonRowPtr row = opened ? opened->get(id) : nullptr;
    return (row && row->getInt("unlocked") == 1) || rule->canAfford();
}

int32_t Helpers::getFeatureLevelReq(int32_t id) {
    TabulonMLPtr token = firstToken(id);
    return token ? ToInt32(token->target()) : 0;
}

bool Helpers::featureUnlockedByGamesPlayed(int32_t id) {
    // The cast gives null for a token of another kind as well as for none.
    auto cell = std::dynamic_pointer_cast<TabulonMLLeafCell>(firstToken(id));
    return cell && cell->rowSet() == "stats" && cell->rowKey() == "games_completed";
}

bool Helpers::showDevGradedUIElements() {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    if (!personal || personal->getInt(PersonalDevGradeFlag) != 1) return false;
    if (settingInt(Constants::Settings::GameGrading) != 1) return false;
    auto* round = Context::Get<IBingoRound>();
    return !round || (!round->isRigged() && !round->riggedStoryChapterBingoGame());
}

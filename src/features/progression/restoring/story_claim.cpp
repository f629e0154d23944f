#include "features/progression/restoring/story_claim.hpp"

#include "base/life/world.hpp"
#include "bingo/card/card_item.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/progress/things.hpp"

namespace {
PerWorld<std::weak_ptr<StoryClaim>> newestClaim;

bool paysPastItsEnd(const Story& story) {
    return TypeSelect::Select("reward_milestones", story.id()) != nullptr;
}

bool isDue(const TypeRow& recipe) {
    return Recipes::playerRow(recipe.id())->getInt("crafts") < 1 && recipe.getZML("req_ml")->canAfford();
}
}  // namespace

std::shared_ptr<StoryClaim> StoryClaim::send(const Story& story, const std::vector<int32_t>& tracks) {
    if (auto running = newestClaim->lock(); running && running->_open > 0 && running->_story.id() == story.id())
        return running;
    auto claim = std::make_shared<StoryClaim>(story);
    *newestClaim = claim;

    for (int32_t track : tracks) claim->claimTrack(track);
    if (paysPastItsEnd(story)) claim->claimTrack(story.id());
    std::vector<TypeRowPtr> recipes = story.chapters();
    recipes.push_back(story.row());
    claim->craft(std::move(recipes));
    return claim;
}

bool StoryClaim::finishes(const Story& story) {
    auto chapters = static_cast<int32_t>(story.chapters().size());
    return !story.isRestored() && chapters > 0 && story.ink() >= story.inkAtEndOf(chapters);
}

bool StoryClaim::isLeftOver(const Story& story) {
    if (!story.isRestored()) return story.ink() >= story.inkAtEndOf(story.currentChapter());
    return paysPastItsEnd(story) && RewardMilestones(story.id()).claimableCount() > 0;
}

void StoryClaim::claimTrack(int32_t id) {
    RewardMilestones track(id);
    if (track.claimableCount() == 0) return;
    auto paid = [self = shared_from_this(), id](const ServerRequest& reply) {
        if (reply.wasSuccessful()) self->_trackPayouts[id] = Helpers::ServerRequestPayout(reply);
        self->answered();
    };
    if (track.claim(_story.ink(), paid) == RewardMilestones::Sent) ++_open;
}

// One after the other, since each opens the next; so a refusal ends it.
void StoryClaim::craft(std::vector<TypeRowPtr> recipes) {
    auto due = std::ranges::find_if(recipes, [](const TypeRowPtr& recipe) { return isDue(*recipe); });
    if (due == recipes.end()) return answered();
    TypeRowPtr recipe = *due;
    recipes.erase(recipes.begin(), due + 1);
    auto crafted = [self = shared_from_this(), recipe, recipes](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) {
            Helpers::LogError("Error with server request - Code: " + std::to_string(reply.code()));
            return self->answered();
        }
        self->_chapterPayouts[recipe->id()] = Helpers::StripNonDisplayTokens(recipe->getZML("payout"));
        self->craft(recipes);
    };
    ServerBase::CraftingRecipe(recipe->id(), crafted, false);
}

void StoryClaim::answered() {
    if (--_open > 0) return;
    for (const Action& call : std::exchange(_waiting, {})) call();
}

void StoryClaim::whenAnswered(Action call) {
    _open > 0 ? _waiting.push_back(std::move(call)) : call();
}

TabulonMLPtr StoryClaim::payoutOf(int32_t recipe) const {
    auto paid = _chapterPayouts.find(recipe);
    return paid == _chapterPayouts.end() ? TabulonML::Make(List()) : paid->second;
}

TabulonMLPtr StoryClaim::milestonePayouts() const {
    TabulonMLPtr all = TabulonML::Make(List());
    for (auto& [track, payout] : _trackPayouts) all->merge(payout);
    return all;
}

TabulonMLPtr StoryClaim::wholePayout() const {
    TabulonMLPtr all = milestonePayouts();
    for (auto& [recipe, payout] : _chapterPayouts) all->merge(payout);
    return all;
}

int32_t itemsOfRound() {
    int32_t sum = 0;
    if (auto* cards = Context::Get<ActiveCards>())
        for (const CardItemPtr& item : cards->player().collectedItems()) sum += item->value();
    return sum;
}

int32_t inkOfRound() {
    auto* cards = Context::Get<ActiveCards>();
    auto* round = Context::Get<BingoInformation>();
    if (!cards || !round || !round->bingoRoomSettings()) return 0;
    auto inkFor = [&room = *round->bingoRoomSettings()](std::string_view payout, int32_t count) {
        TabulonMLPtr rule = room.bingoRoomType()->getZML(payout, static_cast<float>(count));
        return static_cast<int32_t>(rule->target() * static_cast<double>(room.getMultiplier()));
    };
    int32_t sum = itemsOfRound() + inkFor("payout_blackout_per_card", cards->player().numBlackouts());
    for (int32_t bingos : cards->player().bingosCountPerCard()) sum += inkFor("payout_bingos_per_card", bingos);
    return sum;
}

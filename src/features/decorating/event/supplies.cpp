/*
 * Finds which supplies a season's decorations need, picks some for display, and works out which
 * decorations a payout has brought within reach. The lookups share forEachSupply(), which goes
 * through areas, rooms and decorations in order. Payouts for the toast are merged in a state kept
 * per world until no pause is left; then the running seasons are asked in turn, and each compares
 * what the player can make with and without the payout.
 */
#include "base/time/random.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "common/settings/logging.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/toast/shared_vovudi_vevov_toast.hpp"
#include "framework/root/game.hpp"

// What a season knows about supplies: where they are needed, which to show, and what new ones make possible.
namespace {
struct Toasts {
    int32_t pauses = 0;
    TabulonMLPtr payout;  // that has not been looked at
};
const PerWorld<Toasts> toasts;

template <class T>
bool holds(const std::vector<T>& list, const T& item) {
    return std::find(list.begin(), list.end(), item) != list.end();
}
template <class T>
void addOnce(std::vector<T>& list, const T& item) {
    if (!holds(list, item)) list.push_back(item);
}

template <class Visit>
void forEachSupply(const CraftingNode& room, Visit visit) {
    // A supply that several decorations need is visited once for each, so visitors that want a
    // plain list use addOnce().
    for (const CraftingNode& decoration : room.childNodes())
        for (int32_t supply : decoration.getCraftingMaterials()) visit(decoration, supply);
}
template <class Visit>
void forEachSupply(const std::vector<CraftingNode>& areas, Visit visit) {
    for (const CraftingNode& area : areas)
        for (const CraftingNode& room : area.childNodes()) forEachSupply(room, visit);
}

int32_t rarityOf(int32_t supply) {
    TypeRowPtr row = TypeSelect::Select("crafting_items", supply);
    // A supply without a row counts as rarity 0 instead of failing the sort.
    return row ? row->getInt("rarity") : 0;
}

// Its tokens that add an amount: only these can be taken back and given again without a trace.
std::vector<TabulonMLPtr> additionsOf(TabulonML& payout) {
    // This is a copy of the list, so the payout keeps all its tokens. Tokens that are no cells
    // have no sign and drop out.
    std::vector<TabulonMLPtr> tokens = payout.tokens();
    std::erase_if(tokens, [](const TabulonMLPtr& token) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        std::string_view sign = cell ? cell->data()["operator"].text() : "";
        return !sign.starts_with('+') && !sign.starts_with('>');
    });
    return tokens;
}
}  // namespace

// The pointers lead into the season's own nodes and are good only until its areas are read again.
std::vector<const CraftingNode*> ProgressCraftingLiveOperation::findDecorationsForItem(int32_t craftingId) const {
    std::vector<const CraftingNode*> decorations;
    forEachSupply(_nodes, [&](const CraftingNode& decoration, int32_t supply) {
        if (supply == craftingId) decorations.push_back(&decoration);
    });
    return decorations;
}

std::vector<int32_t> ProgressCraftingLiveOperation::findAllCraftingItemIds() const {
    std::vector<int32_t> supplies;
    forEachSupply(_nodes, [&](const CraftingNode&, int32_t supply) { addOnce(supplies, supply); });
    return supplies;
}

std::vector<int32_t> ProgressCraftingLiveOperation::findAllUnlockedCraftingItemIds() const {
    std::vector<int32_t> supplies;
    for (const CraftingNode& area : _nodes)
        for (const CraftingNode& room : area.childNodes()) {
            // Kept as an index, because adding supplies may reallocate the vector. Only the part
            // this room adds is sorted, the most common first: rarities 3 and 1 from the first
            // room and 2 from the second give 1, 3, 2.
            auto before = std::ssize(supplies);
            forEachSupply(room, [&](const CraftingNode&, int32_t supply) { addOnce(supplies, supply); });
            std::stable_sort(supplies.begin() + before, supplies.end(),
                             [](int32_t a, int32_t b) { return rarityOf(a) < rarityOf(b); });
            // The first unfinished room still contributes; the return leaves both loops, so
            // nothing after it does.
            if (room.crafts() == 0) return supplies;
        }
    return supplies;
}

void ProgressCraftingLiveOperation::sortSupplyList(std::vector<int32_t>& list) {
    // Stable, so supplies of equal rarity keep their order; with Sort::Full the lacking ones thus
    // stay ahead of the fillers that are equally rare.
    std::stable_sort(list.begin(), list.end(), [](int32_t a, int32_t b) { return rarityOf(a) > rarityOf(b); });
}

std::optional<std::vector<int32_t>> ProgressCraftingLiveOperation::GetChickletSupplies(Sort sortFull) {
    ProgressCraftingLiveOperation* season = GetActiveLiveOp();
    if (!season) return {};
    TabulonRowSet& stock = *(*Game::Me())["crafting_items"];
    std::vector<int32_t> shown, others;
    for (const CraftingNode* area : {&season->getStarterArea(), &season->getPremiumArea()})
        for (const CraftingNode& room : area->childNodes())
            forEachSupply(room, [&, open = room.isUnlocked()](const CraftingNode& decoration, int32_t supply) {
                // Lacking means that the room is open, the decoration is not made yet and the
                // player has none of the supply at all; having too few does not count.
                bool lacking = open && decoration.crafts() == 0 && stock.getOrCreate(supply)->getInt("amount") == 0;
                addOnce(lacking ? shown : others, supply);
            });
    // A supply can be in both lists, for instance when a bare decoration in an open room and one
    // in a locked room need it. It must then stay only among the lacking ones.
    std::erase_if(others, [&](int32_t supply) { return holds(shown, supply); });
    sortSupplyList(shown);

    Random::current().shuffle(others);
    // The limit holds for the fillers alone: 12 lacking supplies get up to 18 others, while 35
    // lacking ones all stay and get none.
    for (int32_t supply : others)
        if (shown.size() < chickletSuppliesCount) shown.push_back(supply);
    if (shown.size() < chickletSuppliesCount)
        Helpers::Log(
            "ProgressCraftingLiveOperations.GetChickletSupplies: Not enough total supplies to generate a full list. "
            "Returning early.");
    if (sortFull == Sort::Full) sortSupplyList(shown);
    return shown;
}

// The toast

int32_t ProgressCraftingLiveOperation::checkDecorationsAvailable(const TabulonMLPtr& payout, Action callback) {
    // A pause can be released when no payout has been gathered, so null is normal here.
    if (!payout) return 0;
    std::vector<const CraftingNode*> craftable;
    for (int32_t supply : suppliesOf(*payout))
        for (const CraftingNode* decoration : findDecorationsForItem(supply))
            if (decoration->worthMaking() > 0) addOnce(craftable, decoration);
    if (craftable.empty()) return 0;

    std::vector<CraftingNode> becameAvailable;
    std::vector<TabulonMLPtr> received = additionsOf(*payout);
    // The player already has the payout, so it is taken back for the comparison and then paid
    // again. If a decoration costs 3 of a supply and he holds 4 after receiving 2, he had 2
    // before, and it is new; with 5 he had 3, and it is not. Nothing may leave the function
    // between charge and pay, or he would lose what was taken.
    for (const TabulonMLPtr& token : received) token->charge();
    for (const CraftingNode* decoration : craftable)
        if (decoration->worthMaking() == 0) becameAvailable.push_back(*decoration);
    for (const TabulonMLPtr& token : received) token->pay();

    // The count is returned even when no toast may be shown, so ShowToast() stops at this season
    // either way.
    if (!becameAvailable.empty() && hasReset() && !BingoPrepare::prepareStarted())
        if (auto* toast = SharedVovudiVevovToast::Make(*this, becameAvailable); toast && callback)
            toast->onCreate.add(std::move(callback));
    return static_cast<int32_t>(becameAvailable.size());
}

void ProgressCraftingLiveOperation::TryShowToast(const TabulonMLPtr& payout, Action createCallback, Action callback) {
    if (!toasts->payout) toasts->payout = TabulonML::Make(List());
    if (payout) toasts->payout->merge(payout);
    // The callbacks are not stored: if toasts are paused now, the later release looks at the
    // payout with empty ones.
    if (toasts->pauses == 0) ShowToast(createCallback, callback);
}

void ProgressCraftingLiveOperation::ShowToast(const Action& createCallback, const Action& callback) {
    for (ProgressCraftingLiveOperation* season : running()) {
        // Returns without dropping the payout, so it goes on gathering until the player has seen
        // the season.
        if (!season->hasSeen()) return;
        if (season->checkDecorationsAvailable(toasts->payout, createCallback) > 0) break;
    }
    // Dropped even if nothing came within reach, so that the next look does not take the same
    // payout back again.
    dropToastPayout();
    if (callback) callback();
}

void ProgressCraftingLiveOperation::dropToastPayout() {
    toasts->payout = nullptr;
}

Action ProgressCraftingLiveOperation::ToastsPause() {
    ++toasts->pauses;
    return once(&ToastsPauseRelease);
}

void ProgressCraftingLiveOperation::ToastsPauseRelease() {
    // Pauses nest: after two of them the first release leaves 1 and shows nothing, and the second
    // looks at everything gathered meanwhile. A surplus release stays at 0 instead of cancelling a
    // later pause.
    toasts->pauses = std::max(0, toasts->pauses - 1);
    if (toasts->pauses == 0) ShowToast({}, {});
}

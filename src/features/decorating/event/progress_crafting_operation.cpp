/*
 * Runs a decorating season from its start to the settling of its leftovers, and tells where the
 * player stands in its areas. init() reads the areas and the conversion group before it allows an
 * end. From then on endTryAction() may be called again and again: it waits for the lobby, then
 * hands doEnd() to the queue running there or goes straight to end(), and afterEnd() closes each
 * of these ways. _ending records the progress; its values are compared by order, so a new one must
 * go in at the right place.
 */
#include "features/decorating/event/progress_crafting_operation.hpp"

#include "base/log/log.hpp"
#include "common/base/conversions.hpp"
#include "common/game/screens.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_queue.hpp"
#include "net/commands/live/operations.hpp"
#include "net/commands/progress/things.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/alert_manager.hpp"

const ClassInfo ProgressCraftingLiveOperation::info("ProgressCraftingLiveOperation", &LiveOperation::info,
                                                    makes<ProgressCraftingLiveOperation>());

namespace {
bool inLobby() {
    return Game::Context() && (Game::inLobby() || Game::CurrentContext() == User::getLobbyContext());
}

// For crafts of 1, 0, 0 this gives the second node, for 1, 1, 1 the last, and for an empty list
// null. The pointer leads into the given vector, so it must not be kept across a readAreas().
const CraftingNode* firstUnfinished(const std::vector<CraftingNode>& nodes) {
    for (const CraftingNode& node : nodes)
        if (node.crafts() == 0) return &node;
    return nodes.empty() ? nullptr : &nodes.back();
}
}  // namespace

std::vector<ProgressCraftingLiveOperation*> ProgressCraftingLiveOperation::running() {
    std::vector<ProgressCraftingLiveOperation*> found;
    // The order of the categories matters: with a season running in each, the one from
    // "vovudi_vevov" comes first and is what GetActiveLiveOp() gives.
    for (const char* category : {"vovudi_vevov", "progress_crafting"})
        for (LiveOperation* operation : LiveOps::FindItemsByCategory(category, LiveOps::Which::Running))
            if (auto* season = dynamic_cast<ProgressCraftingLiveOperation*>(operation)) found.push_back(season);
    return found;
}

ProgressCraftingLiveOperation* ProgressCraftingLiveOperation::GetActiveLiveOp() {
    std::vector<ProgressCraftingLiveOperation*> seasons = running();
    return seasons.empty() ? nullptr : seasons.front();
}

// Its start

void ProgressCraftingLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperation::init(item, registry);
    _liveOpTypeRow = typeRow("lo_crafting_progression");
    if (_liveOpTypeRow) setupDisplayContent();
    readAreas();
    readEndConversion();
    _tutorialId = Helpers::ToInt32(data()["tutorial_id"]);
    _ending = Ending::Possible;  // only now does it know what becomes of the leftovers
    // Earlier calls were turned away as TooEarly, so a season whose time is already up has to be
    // tried here.
    endTryAction();
}

void ProgressCraftingLiveOperation::changePlayer() {
    LiveOperation::changePlayer();
    readAreas();
    // The gathered payout and the queue's callback belong to the player who leaves; the callback
    // is dropped without being called.
    dropToastPayout();
    _ending = Ending::Possible;
    _callback = nullptr;
}

void ProgressCraftingLiveOperation::readAreas() {
    _nodes.clear();
    // Without its type row the season has no areas, and areas() will throw.
    if (!_liveOpTypeRow) return;
    for (int32_t root : Recipes::areasOf(*_liveOpTypeRow)) _nodes.emplace_back(root);
}

void ProgressCraftingLiveOperation::readEndConversion() {
    if (!data().has("end_item_conversion_goup")) return;
    _endItemConversionGoup = Helpers::ToInt32(data()["end_item_conversion_goup"]);
    _itemConversionGroupType = TypeSelect::Select("item_conversion_groups", _endItemConversionGoup);
    // Without a group the type stays null, and end() then settles the season without asking the
    // server to convert anything.
    if (!_itemConversionGroupType) return;
    if (TypeRowPtr message = TypeSelect::Select("message_templates", _itemConversionGroupType->getInt("payout_info")))
        _payoutInfo.set("name", message->getString("name"));
    else
        Log::error("the conversion group " + std::to_string(_endItemConversionGoup) + " names no message");
}

void ProgressCraftingLiveOperation::prepare() {
    if (!_liveOpTypeRow) return LiveOperation::prepare();
    resetWith([this](Reply reply) {
        // The command wants a row in any case, so a season without a conversion group sends this
        // one with id 0.
        TypeRow noGroup("0", nullptr, {{"id", 0}});
        Server::LiveOpsResetProgressCrafting(id(), _liveOpTypeRow->id(),
                                             _itemConversionGroupType ? *_itemConversionGroupType : noGroup, reply);
    });
}

void ProgressCraftingLiveOperation::createAlert() {
    LiveOperation::createAlert();
    // The season's id begins the name, so season 12 gets "12_vovudi_vevov" and two seasons do not
    // share an alert.
    auto add = [this](const char* suffix, std::string_view kind, const List& parameters) {
        _alerts.push_back(AlertManager::GetOrCreateAlert(std::to_string(id()) + suffix, kind, parameters));
    };
    if (data().has("mission_group"))
        add("_mission_group", Constants::Alerts::AlertMissions, {Value(List{data()["mission_group"]})});
    // The order must match what the alert's factory reads: the nodes first, then the season.
    add("_vovudi_vevov", Constants::Alerts::AlertVovudiVevov,
        {Value::box(_nodes), ConvertType<LiveOperation*>::write(this)});
}

void ProgressCraftingLiveOperation::craftItem(const TypeRow& recipe, ServerRequest::Callback callback,
                                              Craft craftAll) const {
    if (recipe.getZML("cost")->canAfford())
        ServerBase::CraftingRecipe(recipe.id(), std::move(callback), craftAll == Craft::All);
}

// Its end

void ProgressCraftingLiveOperation::endTryAction() {
    // Queued is let through on purpose: if the queue completes without having run the step, this
    // call can still end the season.
    if (_ending == Ending::TooEarly || _ending >= Ending::Sent || endPaused() || ServerTime::Now() < endTime()) return;
    TabulonRowPtr mine = schedulerDataRow();
    // Nothing to settle: he has never played it, or the server has closed it already.
    if (mine->getInt("has_ended") > 0 || mine->getInt("has_reset") != 1) return afterEnd();

    // Connected before the lobby is checked, so that a season whose time runs out elsewhere is
    // tried again at each change of context, until afterEnd() disconnects it.
    _waitingToEnd = Game::OnContextChange->add(this, [this](Object*, Object*) { endTryAction(); });
    if (!inLobby()) return;
    ContextQueue* queue = ContextQueue::Running();
    if (!queue) return end();

    // Its turn in that queue may have passed, or be silenced.
    queue->onQueueComplete.add(this, &ProgressCraftingLiveOperation::endTryAction);
    // Only the first call adds a step; while the queue still runs, later ones find Queued and
    // return. Once no queue runs, they take the way to end() above.
    if (std::exchange(_ending, Ending::Queued) == Ending::Queued) return;
    _mainQueueType = "SessionLaunchOnly";
    _mainQueueSteps.push_back([this](Action next) { doEnd(std::move(next)); });
}

void ProgressCraftingLiveOperation::doEnd(Action callback) {
    // Another call may have sent the end before the step's turn came. The queue must still go on,
    // so its callback is called at once.
    if (_ending >= Ending::Sent) return callback();
    // Stored before end(), which without a conversion group runs afterEnd() immediately and needs
    // the callback there.
    _callback = std::move(callback);
    end();
}

void ProgressCraftingLiveOperation::end() {
    // Set before the request, so that a further try while the reply is awaited does not send a
    // second one, and so that afterEnd() can tell that the season was ended here.
    _ending = Ending::Sent;
    if (!_itemConversionGroupType) return afterEnd();
    Server::LiveOpsProgressCraftingEnd(id(), *_itemConversionGroupType, _payoutInfo,
                                       whileAlive(this, [this](const ServerRequest&) { afterEnd(); }));
}

void ProgressCraftingLiveOperation::resume() {
    // Set first, so that a try made while the base class resumes is not turned away as Sent or
    // Over.
    _ending = Ending::Possible;
    LiveOperation::resume();
}

void ProgressCraftingLiveOperation::afterEnd() {
    // Reads how it got here and marks the season as over in one step. Coming from end() the base
    // class's end always runs; coming from the shortcut in endTryAction() it runs only if the
    // season has not ended yet.
    bool wasSent = std::exchange(_ending, Ending::Over) == Ending::Sent;
    _waitingToEnd.disconnect();
    // Taken out of the field before the call, so that it cannot be called a second time.
    if (Action callback = std::exchange(_callback, {})) callback();
    if (wasSent || !ended()) LiveOperation::end();
}

// Its areas

const std::vector<CraftingNode>& ProgressCraftingLiveOperation::areas() const {
    // The starter and premium areas are front() and back() of this list, which is undefined for an
    // empty vector, and getActiveParentNode() dereferences a pointer that would be null. With a
    // single area, starter and premium are the same node.
    if (_nodes.empty()) throw GameError("the season " + std::to_string(id()) + " has no areas");
    return _nodes;
}

bool ProgressCraftingLiveOperation::isPremiumRoot(const CraftingNode& node) const {
    return Recipes::rootOf(node.nodeRow())->id() == getPremiumArea().nodeId();
}
const CraftingNode& ProgressCraftingLiveOperation::getActiveParentNode() const {
    return *firstUnfinished(areas());
}
const CraftingNode* ProgressCraftingLiveOperation::getActiveRoomNode() const {
    return firstUnfinished(getActiveParentNode().childNodes());
}

// Matches by position directly below the area, so it suits rooms only; a decoration's number
// counts within its room and needs getAlternateDecor().
TypeRowPtr ProgressCraftingLiveOperation::getAlternateVersion(const CraftingNode& c, bool isPremium) const {
    return Recipes::childAt((isPremium ? getStarterArea() : getPremiumArea()).nodeId(), c.getSequenceNumber());
}

std::optional<CraftingNode> ProgressCraftingLiveOperation::getAlternateVersionNode(const CraftingNode& c,
                                                                                   bool isPremium) const {
    return CraftingNode::of(getAlternateVersion(c, isPremium));
}

std::optional<CraftingNode> ProgressCraftingLiveOperation::getAlternateDecor(const CraftingNode& c,
                                                                             bool isPremium) const {
    // Goes up to the room and down again on the other side. For decoration 4 of room 2 in the
    // starter area, with isPremium false, it takes room 2 of the premium area and there the child
    // at 4. `c` must have a parent row, as that is not checked.
    TypeRowPtr ownRoom = Recipes::row(c.nodeRow()->getInt("parent_node"));
    TypeRowPtr room =
        Recipes::childAt((isPremium ? getStarterArea() : getPremiumArea()).nodeId(), ownRoom->getInt("node_sequence"));
    return room ? CraftingNode::of(Recipes::childAt(room->id(), c.getSequenceNumber())) : std::nullopt;
}

const CraftingNode* ProgressCraftingLiveOperation::getPremiumParent(const CraftingNode& c) const {
    int32_t sequence = Recipes::row(c.nodeRow()->getInt("parent_node"))->getInt("node_sequence");
    // Compared by sequence and not by id, so it works for a decoration of either area.
    for (const CraftingNode& room : getPremiumArea().childNodes())
        if (room.getSequenceNumber() == sequence) return &room;
    return nullptr;
}

/*
 * Holds the registry of the player's alerts, and makes alerts by looking up their class name in a
 * table of makers. Access to the registry goes through `playersAlerts`, which first swaps it if
 * the player is another one. `InitAlerts` makes the single counts before the sums, since a sum
 * takes its members from the registry by key, and then calls those who waited. Sums are made like
 * the other kinds, with their members boxed into the parameters.
 */
#include "services/alerts/alert_manager.hpp"

#include <map>

#include "base/log/log.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "framework/root/start_up.hpp"
#include "framework/screens/context.hpp"
#include "sync/rewards/login_reward_groups_sync.hpp"

namespace {
// AlertKind constants in several source files register here while static objects are built, in no
// fixed order between files; a static inside the function exists from the first call. The keys are
// views, so the names must outlive the map.
std::map<std::string_view, AlertKind::Maker>& alertKinds() {
    static std::map<std::string_view, AlertKind::Maker> all;  // filled before the program starts
    return all;
}

struct AlertRegistry {
    Ref<User> player;
    bool initialized = false;
    std::map<std::string, AlertPtr, std::less<>> alerts;
};
PerWorld<AlertRegistry> alertRegistry;

AlertRegistry& playersAlerts() {
    if (alertRegistry->player != Game::Me()) {
        // The registry is replaced before the old alerts are cleaned up, so a lookup during
        // `cleanUp` finds the new one and does not swap again. `former` keeps the old alerts alive
        // until the loop is over.
        AlertRegistry former = std::exchange(*alertRegistry, {.player = Game::Me().get(), .alerts = {}});
        for (auto& [key, alert] : former.alerts) alert->cleanUp();
    }
    return *alertRegistry;
}

AlertPtr makeAlert(std::string_view className, const List& parameters) {
    auto kind = alertKinds().find(className);
    if (kind != alertKinds().end()) return kind->second(parameters);
    Log::warning("There is no kind of alert \"" + std::string(className) + "\": its badges stay empty");
    return std::make_shared<Alert>();
}

// Makes one for each gift that waits in the shop, and gives the last.
AlertPtr makeShopGiftAlerts() {
    auto* gifts = Context::Get<LoginRewardGroupsSync>();
    if (!gifts) return nullptr;
    AlertPtr last;
    for (auto& group : gifts->activeGroups()) {
        Text location = group->tRow->hasColumn("location") ? group->tRow->getString("location") : Text();
        if (location != "IAPNest" && location != "IAPTab") continue;
        last = AlertManager::GetOrCreateAlert(group->pRow->rowKey().string() + "_login_reward",
                                              Constants::Alerts::AlertLoginRewardGroup,
                                              {Value::box(Ref<Tracked>(group->pRow.get()))});
    }
    return last;
}

void makeSum(const Text& key, std::initializer_list<std::string_view> memberKeys, AlertPtr oneMore = {}) {
    std::vector<AlertPtr> members;
    // A key that has not been made yet gives null and is left out of the sum for good, so a sum
    // must come after its members.
    for (std::string_view member : memberKeys) members.push_back(AlertManager::GetAlert(member));
    members.push_back(std::move(oneMore));
    AlertManager::GetOrCreateAlert(key, members);
}

class AlertAnswers : public AlertLink {
    ICounted* alert(std::string_view key) override { return AlertManager::GetAlert(key).get(); }
};
const StartUp::Link<AlertLink, AlertAnswers> alertAnswers;
}  // namespace

AlertKind::AlertKind(std::string_view className, Maker maker) {
    // `emplace` leaves the first maker in place when the name is taken, and the throw ends a
    // program that is still building its static objects.
    if (!alertKinds().emplace(className, maker).second)
        throw GameError("two kinds of alerts are called " + std::string(className));
}

void AlertManager::InitAlerts() {
    namespace Kind = Constants::Alerts;
    if (Initialized()) return;
    GetOrCreateAlert("ClubBalls", Kind::AlertClubBalls);
    GetOrCreateAlert("ClubDaubs", Kind::AlertClubDaubs);
    GetOrCreateAlert("Messages", Kind::AlertMessages);
    GetOrCreateAlert("TournamentRewards", Kind::AlertTournaments);
    GetOrCreateAlert("News", Kind::AlertNews);
    GetOrCreateAlert("FacebookGifts", Kind::AlertFacebookGifts);
    GetOrCreateAlert("FacebookGiftsReady", Kind::AlertFacebookGiftsReady);
    GetOrCreateAlert("Friends", Kind::AlertFriends);
    GetOrCreateAlert("Minigames", Kind::AlertMinigames);
    GetOrCreateAlert("MinigamesLimited", Kind::AlertMinigamesLimited, {99});
    GetOrCreateAlert("Spin", Kind::AlertWheelSpins);
    GetOrCreateAlert("Puzzle", Kind::AlertPuzzle);
    GetOrCreateAlert("PuzzleGroups", Kind::AlertPuzzleGroups);
    GetOrCreateAlert("DesignerPass", Kind::AlertDesignerPass);
    GetOrCreateAlert("7_placement", Kind::AlertAdPlacement, {7});
    GetOrCreateAlert("3_placement", Kind::AlertAdPlacement, {3});
    GetOrCreateAlert("Referrals", Kind::AlertReferrals);
    GetOrCreateAlert("Support", Kind::AlertSupport);
    makeSum("Settings", {"Referrals", "Support"});
    makeSum("Shop", {"7_placement", "3_placement"}, makeShopGiftAlerts());
    makeSum("Club", {"ClubBalls", "ClubDaubs"});
    makeSum("ProgressionMenu",
            {"Messages", "News", "TournamentRewards", "FacebookGifts", "Puzzle", "Spin", "Minigames", "Settings"});

    // Set before the event is raised, so that a handler which calls `whenInitialized` runs its
    // action at once and does not add it to the list that is about to be cleared.
    playersAlerts().initialized = true;
    (*onInitialized)();
    onInitialized->clear();
}

bool AlertManager::Initialized() {
    return playersAlerts().initialized;
}

void AlertManager::whenInitialized(const Tracked* owner, Action call) {
    if (Initialized()) return call();
    onInitialized->add(owner, std::move(call));
}

AlertPtr AlertManager::GetOrCreateAlert(const Text& key, std::string_view className, const List& parameters) {
    // For a known key the class name and the parameters are not looked at: whoever asks first
    // decides the kind.
    if (AlertPtr known = GetAlert(key)) {
        known->updateCount();
        return known;
    }
    AlertPtr made = makeAlert(className, parameters);
    return playersAlerts().alerts[key.string()] = made;
}

AlertPtr AlertManager::GetOrCreateAlert(const Text& key, const std::vector<AlertPtr>& members) {
    // Boxing does not hold the alerts; `members` does, until the new AlertList has its own
    // pointers. The whole list goes in as the first parameter, where the maker of lists looks for
    // it.
    List boxed;
    for (const AlertPtr& member : members)
        if (member) boxed.add(member->boxed());
    List parameters;
    parameters.add(boxed);
    return GetOrCreateAlert(key, Constants::Alerts::AlertList, parameters);
}

AlertPtr AlertManager::GetAlert(std::string_view key) {
    auto& alerts = playersAlerts().alerts;
    auto found = alerts.find(key);
    return found == alerts.end() ? nullptr : found->second;
}

#include "features/tutorial/unlock/feature_lead.hpp"

#include "base/life/callback.hpp"
#include "base/life/world.hpp"
#include "common/game/deferred.hpp"
#include "common/game/per_player.hpp"
#include "common/game/screens.hpp"
#include "common/platform/navigation.hpp"
#include "common/rules/player_room.hpp"
#include "data/types/type_select.hpp"
#include "data/user/my_rows.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/tutorial/unlock/unlock_row.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/visit.hpp"
#include "net/commands/connection.hpp"
#include "net/commands/progress/tutorials.hpp"

namespace {
const PerPlayer<int32_t> followedTutorial;
const PerVisit<bool> later;

void openFeature(const Text& prefabKey) {
    if (!prefabKey.empty()) Helpers::LoadFullScreenBundles(prefabKey, [prefabKey] { MonoModal::Make(prefabKey); });
}
}  // namespace

void FeatureLead::follow(int32_t tutorialId) {
    *followedTutorial = tutorialId;
    if (!Game::inLobby()) Helpers::leave();
}

bool FeatureLead::onTheWay() {
    return *followedTutorial != 0;
}

void FeatureLead::giveUp() {
    *followedTutorial = 0;
}

void FeatureLead::putOff() {
    *later = true;
}
bool FeatureLead::isPutOff() {
    return *later;
}

// That answer is on its way. A question behind it is answered later, but also when it was refused.
void FeatureLead::whenCelebrated(const Tracked& owner, Action call) {
    TypeRowPtr row = TypeSelect::Select("tutorials", *followedTutorial);
    if (!row || Helpers::TutorialWasSeen(row->getString("key_name"))) return call();
    Action celebrated = once(std::move(call));
    Game::MyRows("tutorials")->getOrCreate(row->getString("key_name"))->onUpdate.add(&owner, [=](TabulonRow* mine) {
        if (mine->getInt("seen") > 0) Game::WaitOneFrame(celebrated);  // by then all that it has paid is there
    });
    ServerBase::EmptyRequest([celebrated](const ServerRequest&) { celebrated(); });
}

bool FeatureLead::arrive() {
    int32_t tutorialId = std::exchange(*followedTutorial, 0);
    if (tutorialId == 0) return false;
    UnlockRow row(tutorialId);
    Text guide = row.display("lobby_tutorial");
    Action open = [dialog = row.display("leads_to")] { openFeature(dialog); };
    if (guide.empty())
        open();
    else
        Helpers::TriggerTutorialWithKey(guide, open, [open](bool led) {
            if (!led && MonoModal::OpenModals().empty()) open();  // a lesson may be refused
        });
    return true;
}

void FeatureLead::found(const Text& guide) {
    if (!Zolvane::Tutorial::Tutorial::Running().empty()) return;
    if (!Helpers::TutorialWasSeen(guide)) ServerBase::TutorialSeen2(guide, "");
}

void FeatureLead::found(const MonoModal& dialog) {
    if (!dialog.type()) return;
    Text key = dialog.type()->getString("key");
    for (const TypeRowPtr& tutorial : TypeSelect::Select("tutorials")->rows()) {
        UnlockRow row(tutorial->id());
        Text guide = row.display("lobby_tutorial");
        if (!guide.empty() && row.display("leads_to") == key && Helpers::TutorialAvailable(guide)) found(guide);
    }
}

/*
 * Sets up the platform's help desk, tells it who the player is, opens its conversation or its
 * questions, and passes its unread count on through an event. Opening either runs `init`, then
 * `login`, then the call to SupportService. What the desk reports comes back by name to
 * `HandleSupportDeskEvent`, which stores the count and switches the polling on and off. `_SDK`
 * outlasts a change of player, while `forgetPlayer` resets the login, the cached conversation, the
 * timer and the count.
 */
#include "services/support/support_manager.hpp"

#include "base/value/contents.hpp"
#include "common/base/texts.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/platform/player_switches.hpp"
#include "common/platform/support.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/secret_words.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/scene/object.hpp"
#include "engine/services/people/support.hpp"
#include "engine/text/label.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/social/friends.hpp"
#include "net/commands/social/messages.hpp"
#include "services/accounts/publishing_engine.hpp"
#include "services/support/modal_support.hpp"

const ClassInfo SupportManager::info("SupportManager", &Component::info, makes<SupportManager>());

namespace {
constexpr std::string_view SupportDeskLogCategory = "support";

PerWorld<Ref<SupportManager>> theSupportManager;

// Of a player whom the desk does not know.
const Map& PrivateLoginParams() {
    static const Map parameters{{"presentFullScreenOniPad", true}, {"fullPrivacy", true}};
    return parameters;
}

const StartUp::Wiring supportWiring([] { Object::make("SupportManager").add<SupportManager>(); });
}  // namespace

Found<SupportManager> SupportManager::Instance() {
    return theSupportManager->get();
}

void SupportManager::onCreated() {
    // A second instance destroys its object before it can register, so the first stays the one
    // that `Instance` finds.
    if (Instance()) return object().destroy();
    *theSupportManager = this;
    object().survive();
    init();
    PublishingEngine::OnOtherPlayer->add(this, &SupportManager::forgetPlayer);
}

void SupportManager::init() {
    // Runs to the end at most once. While no desk is available nothing is marked, so a later call
    // tries again.
    if (_SDK || !SupportService::available()) return;
    Helpers::Log("The help desk is set up", SupportDeskLogCategory);
    _SDK = true;
    SupportService::start(Config::SupportAppKey, Config::SupportDomain);
    SupportService::onEvent().add(
        this, [this](const Value& event) { HandleSupportDeskEvent(event["name"].text(), mapIn(event["data"])); });
}

// Opening it

bool SupportManager::isUsedHere() {
    HardwarePlatform hardware = Config::HardwarePlatform();
    return hardware != HardwarePlatform::WebGL && hardware != HardwarePlatform::Editor && SupportService::available();
}

void SupportManager::openSupport() {
    isUsedHere() ? Instance()->showHelp() : ModalSupport::Make();
}
void SupportManager::openQuestions() {
    isUsedHere() ? Instance()->showFAQ() : Helpers::OpenUrl(Helpers::settingString("faq_url", {}));
}

void Helpers::openReportFlow(const Reported& whom) {
    if (!SupportManager::isUsedHere())
        return ModalSupport::Make([whom](ModalSupport& form) { form.setBlockOrReportUser(whom); });
    whom.tellServer({});  // the reason is told at the desk
    SupportManager::Instance()->showHelp(whom.player);
}

void Reported::tellServer(const Text& reason) const {
    constexpr const char* game = "Marigale";
    // A letter above 0 is reported as that message. With the default 0 the report is about the
    // player himself.
    letter > 0 ? ServerBase::MessageReport(letter, game, reason) : ServerBase::UserReport(player, game, reason);
}

void SupportManager::showHelp(const Text& reportedPlayer) {
    init();
    if (!_SDK) return;
    login();
    // `login` has to come first, because it may set `_loggedIn`, which decides between the full
    // details and the private ones.
    Map details = (_loggedIn ? conversation() : PrivateLoginParams()).copy();
    if (!reportedPlayer.empty()) {
        const Map* known = details["customMetadata"].ifMap();
        // The name goes into copies, so it stays out of `conversationMap` and does not turn up
        // again when the desk is next opened without a report.
        Map facts = known ? known->copy() : Map();
        facts.set("reportedPlayer", reportedPlayer);
        details.set("customMetadata", facts);
    }
    SupportService::showConversation(details);
}

void SupportManager::showFAQ() {
    init();
    if (!_SDK) return;
    login();
    SupportService::showQuestions();
}

Map SupportManager::conversation() {
    // Gathered once and then reused, so later changes to the tags or metadata are not sent until
    // `forgetPlayer` empties the map.
    if (conversationMap.empty()) {
        conversationMap = {{"presentFullScreenOniPad", true}, {"cifs", Helpers::GetSupportCustomFields()}};
        std::vector<Text> tags = User::GetSupportTags();
        if (!tags.empty()) conversationMap.set("tags", ConvertType<std::vector<Text>>::write(tags));
        conversationMap.set("customMetadata", User::GetCustomMetaData());
    }
    return conversationMap;
}

// Who asks

// Whoever has not accepted the terms stays unknown to the desk.
bool SupportManager::mayIntroduce() const {
    // An id that does not read as a number counts as 0 and is refused, as 0 itself is. Being false
    // for a player already introduced keeps `login` from setting the timer again.
    return !_loggedIn && Game::Me() && Convert::integer(Game::Me()->id()).value_or(0) > 0 && Helpers::AcceptedTerms();
}

void SupportManager::login() {
    constexpr double aMinute = 60;
    Map player;
    if (mayIntroduce()) {
        player.set("userId", Game::Me()->id());
        // The address is passed on only if `IsStringClean` accepts it; the id and the name go in
        // either case.
        if (Text email = Game::Me()->personal()->getString("email"); Helpers::IsStringClean(email))
            player.set("userEmail", email);
        player.set("userName", Game::Me()->name());
        _loggedIn = true;
        SupportService::clearAnonymous(true);
        SupportService::countUnread();
        // The count was just asked for once without conditions. These ticks, 60 seconds apart, ask
        // only while `_isListenerEnabled` is set.
        _timer = TickingTimer(this, aMinute, [this] { requestReadCount(); });
    }
    SupportService::logIn(player);
}

void SupportManager::logOut() {
    if (_SDK) SupportService::logOut();
}

void SupportManager::forgetPlayer() {
    logOut();
    _timer.dispose();
    _loggedIn = _isListenerEnabled = false;
    // `conversation` takes an empty map for one not yet built, so the next player gets his own
    // details.
    conversationMap = {};
    // Goes through `setUnread` and not the bare field, so that badges and alerts hear of the 0 as
    // well.
    setUnread(0);
}

void SupportManager::deletePlayer() {
    // The desk is told to forget the player before `forgetPlayer` logs him out there.
    if (_SDK) SupportService::forget();
    forgetPlayer();
}

void SupportManager::AuthenticationFailedForUser(const Text& reason) {
    Helpers::LogError("The help desk does not take the player: " + reason.string());
    // With the flag cleared, `mayIntroduce` can be true again and the next `login` sends the
    // player's details once more.
    _loggedIn = false;
}

// What it says

void SupportManager::removeCountListener() {
    // The timer itself goes on ticking. Only the flag is cleared, which makes `requestReadCount`
    // do nothing until `setupCountListener` sets it.
    if (_timer.ticking()) _isListenerEnabled = false;
}

void SupportManager::requestReadCount() {
    if (_isListenerEnabled) SupportService::countUnread();
}

void SupportManager::setUnread(int32_t count) {
    // Stored before the event goes out, because listeners such as AlertSupport read the number
    // back from `UnreadMessageCount`.
    _unreadMessageCount = count;
    onConversationUnreadCountChange(count);
}

void SupportManager::introducePlayer() {
    if (!isUsedHere() || !Instance()->mayIntroduce()) return;
    Instance()->init();
    Instance()->login();
}

void SupportManager::showUnread(const Component& owner, Object& badge, Label& count) {
    introducePlayer();
    auto show = [badge = Ref<Object>(&badge), label = Ref<Label>(&count)](int32_t unread) {
        // The owner may outlive the badge or its label, so both are held as Refs and looked at on
        // every call.
        if (!badge || !label) return;
        badge->setActive(unread >= 1);
        label->setText(unread == 1 ? Text("!") : Text(std::to_string(unread)));
    };
    Instance()->onConversationUnreadCountChange.add(&owner, show);
    // The event brings only later changes, so the present count is shown at once: 0 hides the
    // badge, 1 shows "!" and 3 shows "3".
    show(Instance()->UnreadMessageCount());
}

void SupportManager::HandleSupportDeskEvent(std::string_view name, const Map& data) {
    Helpers::Log("The help desk says " + std::string(name), SupportDeskLogCategory);
    if (name == "sessionStarted") return onSupportDeskSessionStarted();
    if (name == "sessionEnded") return onSupportDeskSessionEnded();
    // A status that reports an open conversation switches the polling on just as a new
    // conversation does.
    if (name == "conversationStart" || (name == "conversationStatus" && data["open"].flag()))
        return setupCountListener();
    if (name == "conversationEnd") return removeCountListener();
    // A count that cannot be read as a number is taken as 0, which hides the badges.
    if (name == "receivedUnreadMessageCount") return setUnread(Convert::integer32(data["count"]).value_or(0));
    if (name == "widgetToggle") return onSupportDeskChatToggle(data["visible"].flag());
}

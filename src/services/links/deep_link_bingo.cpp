#include "services/links/deep_link_bingo.hpp"

#include <algorithm>
#include <typeinfo>

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/game/screens.hpp"
#include "common/rules/player_room.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/commands/social/friends.hpp"
#include "net/pipeline/server_request.hpp"
#include "services/links/bonus_codes.hpp"
#include "services/links/kept_links.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "sync/looks/customization_sync.hpp"

const ClassInfo DeepLinkBingo::info("DeepLinkBingo", &DeepLinkManager::info, makes<DeepLinkBingo>());

const std::vector<DeepLinkBingo::NamedCommand> DeepLinkBingo::commands{
    {"modalOpen", &DeepLinkBingo::modalOpen},
    {"messagingPushPrompt", &DeepLinkBingo::pushPrompt},
    {"bonusCode", &DeepLinkBingo::bonusCode},
    {"emailOptIn", &DeepLinkBingo::emailOptIn},
    {"customizationReward", &DeepLinkBingo::customizationReward},
    {"viewProfile", &DeepLinkBingo::viewProfile},
    {"ref", &DeepLinkBingo::invitation},
};

namespace {
int32_t number(const Value& value) {
    return Convert::integer32(value).value_or(0);
}

// Of which this dialog is a part; 0 for those that are open to everybody.
int32_t featureOf(const TypeRow& prefab) {
    std::optional<Map> data = prefab.hasColumn("data") ? prefab.getJsonDictionary("data") : std::nullopt;
    return data ? number((*data)["feature"]) : 0;
}

// What opened before the first screen, on the welcome one or behind the curtain would go with it, unseen.
bool nothingCanOpen() {
    return Game::CurrentContext().empty() || Game::inRound() || Game::atWelcome() || !ModalScreenTransition::isAway() ||
           !Zolvane::Tutorial::Tutorial::Running().empty();
}

bool bringsSomething(std::string_view name) {
    return name == "bonusCode" || name == "customizationReward" || name == "ref";
}

// What a link opens on a slow line comes once, also for who follows it again meanwhile.
bool isOnItsWay(std::string_view name, const Value& value) {
    if (name == "ref") return ServerRequest::IsAsked("ReferralsAttribution", {{"userid", value}});
    return name == "customizationReward" && ServerRequest::IsAsked("CustomizationUnlock", {{"customizationId", value}});
}

// For a dialog that has just been made: it goes again when the player has one like it before him.
void leaveTheOpenOne(MonoModal& made) {
    auto same = [&](const Ref<MonoModal>& open) {
        const MonoModal& dialog = *open;
        return typeid(dialog) == typeid(made) && !dialog.closing();
    };
    if (std::ranges::any_of(MonoModal::OpenModals(), same)) made.object().destroy();
}

void openProfile(int32_t tabId) {
    MonoModal::CloseModalsOfType<ModalProfileV2>();
    ModalProfileV2::Make(tabId, ModalProfileV2::CollectionsSlotDaubers);
}
}  // namespace

void DeepLinkBingo::onStarted() {
    DeepLinkManager::onStarted();
    for (const Value& link : KeptLinks::all()) RunParameters::Keep({{link[0].text(), link[1]}});
}

// One is followed now, rather one that does not wait already. Nothing that the same link brings is lost by that.
void DeepLinkBingo::onRunParameters(const Map& parameters) {
    std::vector<NamedCommand> named;
    for (const NamedCommand& command : commands)
        if (parameters.has(command.first)) named.push_back(command);
    auto waiting = [&](const NamedCommand& command) { return waits(command, parameters[command.first]); };
    std::ranges::stable_sort(named, {}, waiting);

    bool busy = nothingCanOpen();
    for (const NamedCommand& command : named) {
        const Value value = parameters[command.first];
        bool first = command == named.front(), now = first && !busy, brings = bringsSomething(command.first);
        if (!now && (waiting(command) || !(first || brings))) continue;
        if (now && isOnItsWay(command.first, value)) {
            used(command.first, value);
            continue;
        }
        if (brings) KeptLinks::keep(command.first, value);
        now ? follow(command, value) : followLater(command, value);
    }
    DeepLinkManager::onRunParameters(parameters);
}

bool DeepLinkBingo::waits(const NamedCommand& command, const Value& value) const {
    return std::ranges::find(_waiting, Waiting(command, Convert::text(value))) != _waiting.end();
}

void DeepLinkBingo::follow(const NamedCommand& command, const Value& value) {
    std::erase(_waiting, Waiting(command, Convert::text(value)));
    guard("deep link", [&] { (this->*command.second)(value); });
    used(command.first, value);
}

void DeepLinkBingo::followLater(const NamedCommand& command, const Value& value) {
    _waiting.emplace_back(command, Convert::text(value));
    // Who is a new reader now may be none any more when he is free to read of it.
    if (command.second == &DeepLinkBingo::invitation && Game::Me())
        ServerBase::ReferralsAttribution(Convert::text(value));
    if (!_later.ticking()) _later = TickingTimer(this, 1, [this] { followNext(); });
}

// One comes when the lobby has shown all that it has to show and nothing is open.
void DeepLinkBingo::followNext() {
    if (_waiting.empty()) return _later.dispose();
    if (nothingCanOpen() || !Game::Context() || isLobbyBusy()) return;
    auto [command, value] = _waiting.front();
    follow(command, value);
}

// Only what the server has named: a link may come from anybody.
void DeepLinkBingo::modalOpen(const Value& prefabKey) {
    Text key = Convert::text(prefabKey);
    std::vector<Text> allowed = Helpers::settingListString("deep_link_prefab_whitelist");
    if (std::find(allowed.begin(), allowed.end(), key) == allowed.end())
        return Helpers::LogWarning("The prefab key you tried to use has not been whitelisted: " + key.string());
    TypeRowPtr prefab = Helpers::GetPrefabRow(key);
    if (!prefab) return Helpers::LogError("Deep link modalOpen prefab key wasn't valid: " + key.string());
    if (int32_t feature = featureOf(*prefab); feature != 0 && opensLater(feature)) return;
    Helpers::LoadFullScreenBundles(key, [key] { MonoModal::Make<MonoModal>(leaveTheOpenOne, key); });
}

void DeepLinkBingo::pushPrompt(const Value& value) {
    if (value != Value("pushPrompt")) return;
    claimWorkingThread();
    NotificationWrapper::PromptForPushNotificationsWithUserResponse(whileAlive(this, [this](bool allowed) {
        releaseWorkingThread();
        Helpers::Log(std::string("[Deep Links]: Approved Push Notifs ") + (allowed ? "True" : "False"));
    }));
}

void DeepLinkBingo::bonusCode(const Value& code) {
    claimWorkingThread();
    Helpers::ApplyBonusCode(Convert::text(code),
                            whileAlive(this, [this](const ServerRequest&) { releaseWorkingThread(); }));
}

void DeepLinkBingo::emailOptIn(const Value&) {
    TabulonRowPtr own = Game::Me() ? Game::Me()->personal() : nullptr;
    if (own && own->getInt("email_opt_in") < 1) MonoModal::Make("modal_message_email_optin");
}

void DeepLinkBingo::customizationReward(const Value& customizationId) {
    auto* looks = Context::Get<CustomizationSync>();
    if (!looks) return followLater({"customizationReward", &DeepLinkBingo::customizationReward}, customizationId);
    auto show = whenFreeToSee([](const ServerRequest& reply) {
        reply.wasSuccessful() ? openProfile(1) : explainRefusal(reply, {}, "link_without_present");
    });
    looks->customizationUnlock(number(customizationId), [customizationId, show](const ServerRequest& reply) {
        KeptLinks::settled("customizationReward", customizationId);
        show(reply);
    });
}

void DeepLinkBingo::viewProfile(const Value& tabId) {
    openProfile(number(tabId));
}

// By the link of a friend. Who comes by it as a new reader is his guest; all others can still be friends with him.
void DeepLinkBingo::invitation(const Value& host) {
    Text id = Convert::text(host);
    auto show = whenFreeToSee([id](const ServerRequest& reply) {
        User* friend_ = TabulonAuthorityServer::Singleton().get<User>(id);
        if (!reply.wasSuccessful() || id == Game::Me()->id() || !friend_) return;
        bool isGuest = Game::Me()->personal()->getString("referred_by") == id;
        if (!isGuest) ModalProfileV2::MakeOther(*friend_);  // which says so when he has left the game
        if (friend_->valInt("level") == 0) return;
        ModalMessage::Make(StringLocalized(isGuest ? "referral_guest" : "referral_known_here",
                                           {Markup::literal(friend_->name().view())}));
    });
    ServerBase::ReferralsAttribution(id, [host, show](const ServerRequest& reply) {
        KeptLinks::settled("ref", host);
        show(reply);
    });
}

void DeepLinkBingo::onRecievedParameters(const Map& parameters) {
    DeepLinkManager::onRecievedParameters(parameters);
    if (parameters.has("testDeepLink")) Log::message("[Deep Links]: Test Deep Link Recieved" + Json::write(parameters));
}

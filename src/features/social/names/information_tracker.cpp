#include "base/text/elements.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "common/base/texts.hpp"
#include "common/game/per_player.hpp"
#include "common/localization/string_localized.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/scene/component.hpp"
#include "engine/services/people/gaming.hpp"
#include "engine/services/people/social.hpp"
#include "features/social/names/default_name.hpp"
#include "features/social/names/modal_set_name.hpp"
#include "features/social/names/own_name.hpp"
#include "features/social/peer/shared_toast.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "net/commands/account/profile.hpp"
#include "net/commands/server_command.hpp"
#include "services/accounts/authentications.hpp"

namespace {
// Where the player's name, picture and address come from: 0 nowhere, 1 an account of his or the game, 2 himself, which
// stays.
constexpr int32_t nowhere = 0, byItself = 1;

struct Known {
    bool didFacebook = false, didSocial = false;
};
PerPlayer<Known> known;
PerWorld<bool> tracking;

// Names him anew, unless his name has a higher method than `replaces`.
void takeName(const Text& name, int32_t replaces, const ServerRequest::Callback& answered = {}) {
    User& me = *Game::Me();
    if (!name.empty() && me.getInt("name_method") <= replaces && me.name() != name)
        ServerBase::SetName(name, byItself, answered);
}

// He learns what strangers see of him from now on, and may go where he can change it.
void tellHim(const StringLocalized& words, const std::function<bool()>& isSo, const Action& change,
             const Text& icon = {}) {
    SharedToast* toast = isSo() ? SharedToast::Make(Game::Me()->id(), words.value(), {}, change, icon) : nullptr;
    if (toast) toast->comeBackOnlyWhile(isSo);
}

void takeNameOfAccount(const Text& name) {
    auto tell = [name](const ServerRequest& reply) {
        auto isHis = [name] { return Game::Me()->name() == name; };
        Action another = [] { ModalSetName::Make(); };
        if (reply.wasSuccessful())
            tellHim(StringLocalized("account_names_you", {name}), isHis, another, "settings/edit");
    };
    takeName(name, byItself, whenFreeToSee(tell));
}

// The toast of a new name shows it, too.
void takePictureOfAccount(const Text& picture) {
    auto isHis = [picture] { return Helpers::imageURL(Game::Me()) == picture; };
    if (Game::Me()->getInt("image_method") == OwnName::typed || isHis()) return;
    auto tell = [isHis, name = Game::Me()->name()](const ServerRequest& reply) {
        Action profile = [] { ModalProfileV2::Make({}); };
        if (reply.wasSuccessful() && Game::Me()->name() == name)
            tellHim(StringLocalized("account_shows_you"), isHis, profile);
    };
    ServerBase::SetImage(picture, byItself, whenFreeToSee(tell));
}

// Whoever has no picture gets the one that all such players share.
void takeCommonPicture() {
    User& me = *Game::Me();
    Text own = me.defaultRow()->getString("image");
    if (me.getInt("image_method") == nowhere && (own.empty() || own == "0"))
        ServerBase::SetImage(Helpers::imageURL(&me), byItself);
}

// He has disconnected the account: strangers no longer see him by it.
void dropNetworkPicture() {
    if (Game::Me()->getInt("image_method") == byItself) ServerBase::SetImage("", byItself);
}

// "Ann L."
Text shortName(const Value& who) {
    std::string name(who["first_name"].text());
    std::string_view last = who["last_name"].text();
    return last.empty() ? name : name + " " + std::string(Elements::first(last, 1)) + ".";
}

void takeContact(const Value& who) {
    TabulonRowPtr personal = Game::Me()->personal();
    Text email = Convert::text(who["email"]), first = Convert::text(who["first_name"]),
         last = Convert::text(who["last_name"]);
    bool same = personal->getString("email") == email && personal->getString("first_name") == first &&
                personal->getString("last_name") == last;
    if (!same && personal->getInt("contant_info_method") != OwnName::typed && Helpers::isEmailValid(email))
        ServerBase::SetContactInfo(email, first, last, byItself);
}

void gotFBInfo(const Value& who) {
    if (!Game::Me() || !who.ifMap()) return;
    if (!who["first_name"].none() && !who["last_name"].none()) takeNameOfAccount(shortName(who));
    if (!who["id"].none()) takePictureOfAccount(Helpers::FacebookProfilePic(Convert::text(who["id"])));
    takeContact(who);
}

void track() {
    if (!Game::Me()) return;
    if (PublishingEngine::AuthenticationFacebook::Connected()) {
        if (!std::exchange(known->didFacebook, true))
            SocialService::get("/me?fields=name,first_name,last_name,email",
                               [asked = Game::playersSoFar()](const Value& who) {
                                   if (asked == Game::playersSoFar()) gotFBInfo(who);
                               });
        return;
    }
    if (std::exchange(known->didFacebook, false)) dropNetworkPicture();
    takeCommonPicture();
    if (Value gamer = GamingService::player(); gamer.ifMap()) {
        if (!std::exchange(known->didSocial, true)) takeNameOfAccount(Convert::text(gamer["name"]));
    } else if (Game::Me()->name().empty()) {
        takeName(generateDefaultPlayerName(), nowhere);
    }
}

// Fills in what the player's accounts know of him, when the game has started and whenever his record comes anew.
class InformationTracker : public Component {
    REGISTERED_CLASS
    void onStarted() override {
        if (std::exchange(*tracking, true)) return;
        track();
        ServerBase::OnAfterGetMe->add(track);
    }
};
const ClassInfo InformationTracker::info("InformationTracker", &Component::info, makes<InformationTracker>());
}  // namespace

Text generateDefaultPlayerName() {
    std::vector<Text> names = Helpers::settingListString("default_names");
    if (names.empty()) return "Player";
    return StringLocalized(names[static_cast<size_t>(Random::current().integer(0, std::ssize(names)))]).value();
}

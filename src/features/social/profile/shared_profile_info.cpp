#include "features/social/profile/shared_profile_info.hpp"

#include <algorithm>

#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/rules/gift_rules.hpp"
#include "common/settings/config.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/joining/club_invitation.hpp"
#include "features/collections/displays/show_look.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "net/commands/live/contests.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/honours/vip_sync.hpp"

using ProfileInfo = SharedProfileInfo;

const ClassInfo ProfileInfo::info(
    "SharedProfileInfo", &MonoStateMachine::info, makes<ProfileInfo>(),
    {field("_avatar", &ProfileInfo::_avatar), field("_userName", &ProfileInfo::_userName),
     field("_userLevel", &ProfileInfo::_userLevel), field("_userDauber", &ProfileInfo::_userDauber),
     field("_userBingoBall", &ProfileInfo::_userBingoBall), field("_userTierIcon", &ProfileInfo::_userTierIcon),
     field("_userTier", &ProfileInfo::_userTier), field("_sealComes", &ProfileInfo::_sealComes),
     field("_userLevelFill", &ProfileInfo::_userLevelFill), field("_onlineBall", &ProfileInfo::_onlineBall),
     field("_regular", &ProfileInfo::_regular), field("_patron", &ProfileInfo::_patron),
     field("_buttonEditAvatar", &ProfileInfo::_buttonEditAvatar),
     field("_addFriendButton", &ProfileInfo::_addFriendButton), field("_recruitButton", &ProfileInfo::_recruitButton),
     field("_blockButton", &ProfileInfo::_blockButton), field("_messageButton", &ProfileInfo::_messageButton),
     field("_giftButton", &ProfileInfo::_giftButton)},
    {method("tapRecords", &ProfileInfo::tapRecords), method("tapTrophies", &ProfileInfo::tapTrophies),
     method("tapInfoRank", &ProfileInfo::tapInfoRank), method("tapInfoLevel", &ProfileInfo::tapInfoLevel),
     method("tapDaubShop", &ProfileInfo::tapDaubShop), method("tapBingoBalls", &ProfileInfo::tapBingoBalls),
     method("tapEditName", &ProfileInfo::tapEditName), method("tapEditAvatar", &ProfileInfo::tapEditAvatar),
     method("tapFriendRequest", &ProfileInfo::tapFriendRequest), method("tapRecruit", &ProfileInfo::tapRecruit),
     method("tapBlock", &ProfileInfo::tapBlock), method("tapReportAndBlock", &ProfileInfo::tapReportAndBlock),
     method("tapMessage", &ProfileInfo::tapMessage), method("tapGift", &ProfileInfo::tapGift)});

class ProfileInfo::ParentState : public StateOf<ProfileInfo> {};
class ProfileInfo::StateMe : public ParentState {
    void enter() override {
        HardwarePlatform device = Config::HardwarePlatform();
        _m->_buttonEditAvatar->setActive(device == HardwarePlatform::iOS || device == HardwarePlatform::Android);
    }
};
class ProfileInfo::StateOther : public ParentState {
    void enter() override {
        _m->displayButtons();
        FriendManager::OnChange->add(_m, [this] { _m->displayButtons(); });  // the other one may end it meanwhile
    }
};

void ProfileInfo::setupSelfProfile(User& who, ModalProfileV2& modalProfile) {
    follow(who, modalProfile);
    toState<StateMe>();
    fillLevel();
}

void ProfileInfo::setupOtherProfile(User& who, bool hasInvitesEnabled, ModalProfileV2& modalProfile) {
    _hasInvitesEnabled = hasInvitesEnabled;
    follow(who, modalProfile);
    restWhileAsked(*_addFriendButton->get<Selectable>(), "FriendsListAsk", {{"userId", who.id()}});
    restWhileAsked(*_recruitButton, "AlliancesInvite", {{"whoId", who.id()}});
    restWhileAsked(*_blockButton, "FriendsListBlock2", {{"userId", who.id()}});
    toState<StateOther>();
}

bool ProfileInfo::isMe() const {
    return _who == Game::Me();
}

void ProfileInfo::follow(User& who, ModalProfileV2& modalProfile) {
    _who = &who;
    _modalProfile = &modalProfile;
    _avatar->init(&who);
    _avatar->setClickable(false);
    _rowChanges = who.defaultRow()->onUpdate.add(this, [this](TabulonRow*) { userUpdated(); });
    _slotChanges = who["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { showLooks(); });
    userUpdated();
    showLooks();
    invokeDailyTournamentCommand();
}

void ProfileInfo::userUpdated() {
    constexpr int64_t stillHere = 300;
    _userName->setTypedText(_who->name());
    for (const auto& label : _userLevel) label->setText(std::to_string(_who->getLevel()));
    _onlineBall->setActive(!isMe() && ServerTime::Now() - _who->defaultRow()->getLong("last_request") < stillHere);
    _regular->setActive(_who->getInt("regular") == 1);
    bool patron = isMe() && VipSync::isActive();
    _patron->object().setActive(patron);
    if (patron) _patron->setText(StringLocalized("vip_level", {VipSync::levelId()}).value());
}

void ProfileInfo::showLooks() {
    auto show = [this](int32_t& shown, int32_t slot, Image& image) {
        TypeRowPtr look = Customizations::getCustomization(slot, _who.get());
        if (look && std::exchange(shown, look->id()) != look->id()) Helpers::showLook(look, image, *_who);
    };
    show(_shownDauber, ModalProfileV2::CollectionsSlotDaubers, *_userDauber);
    show(_shownBalls, ModalProfileV2::CollectionsSlotBingoBalls, *_userBingoBall);
}

// The last level is whole: no other waits behind it.
void ProfileInfo::fillLevel() {
    TypeTablePtr levels = TypeSelect::Select("levels");
    int32_t level = _who->getLevel();
    _userLevelFill->setFillAmount(0);
    if (level == 0 || !levels || !levels->last()) return;
    TypeRowPtr row = level < levels->last()->id() ? levels->row(level) : nullptr;
    tween::fillTo(_userLevelFill, row ? row->getZML("cost_ml")->progressPercent() : 1, 0.6);
}

// What the player can do about somebody else

void ProfileInfo::displayButtons() {
    bool mayReach = !isMe() && !FriendManager::isBlocked(_who->id());
    _addFriendButton->setActive(mayReach && !FriendManager::CheckFriend(_who->id()));
    _recruitButton->object().setActive(mayReach && mayRecruit());
    bool writes = mayReach && Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MessagesId);
    _messageButton->setActive(writes);
    _giftButton->setActive(writes && GiftRules::areClose(*_who));
}

bool ProfileInfo::mayRecruit() const {
    Alliance* club = Game::Me()->alliance();
    if (!club || club == _who->alliance() || !_hasInvitesEnabled || !takesGuests(*club)) return false;
    TypeRowPtr rank = TypeSelect::Select("alliance_ranks", club->rank());
    return rank && rank->getInt("can_recruit") == 1 && !Helpers::settingBool("disable_club_invite", false);
}

// Today's contest

void ProfileInfo::invokeDailyTournamentCommand() {
    for (Object* unknown : {&_userTierIcon->object(), &_userTier->object()}) unknown->setActive(false);
    Server::DailyTournamentMyRank(Convert::integer32(_who->id()).value_or(0),
                                  whileAlive(this, [this](const ServerRequest& reply) { setupTournamentStat(reply); }));
}

void ProfileInfo::setupTournamentStat(const ServerRequest& reply) {
    int32_t rank = Convert::integer32(reply["myTierRank"]).value_or(0);
    TypeTablePtr tiers = TypeSelect::Select("tiered_rewards");
    TypeRowPtr tier = rank > 0 ? tiers->where("category", "=", "prize")->where("rank", "=", rank)->first() : nullptr;
    if (tier) {
        _tierName = tier->getString("name");
        Helpers::SetContent(_userTierIcon.get(), tier->getString("sprite"));
    }
    _userTier->setText(tier ? _tierName : StringLocalized("profile_seal_none").value());
    _userTierIcon->setGrey(tier ? 0 : 1);
    for (Object* known : {&_userTierIcon->object(), &_userTier->object()}) known->setActive(true);
    _sealComes->setActive(false);
}

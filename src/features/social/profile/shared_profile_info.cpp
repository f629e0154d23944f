#include "features/social/profile/shared_profile_info.hpp"

#include <algorithm>

#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "features/collections/displays/show_look.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "net/commands/live/contests.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"

using ProfileInfo = SharedProfileInfo;

const ClassInfo ProfileInfo::info(
    "SharedProfileInfo", &MonoStateMachine::info, makes<ProfileInfo>(),
    {field("_avatar", &ProfileInfo::_avatar), field("_userName", &ProfileInfo::_userName),
     field("_userLevel", &ProfileInfo::_userLevel), field("_userDauber", &ProfileInfo::_userDauber),
     field("_userBingoBall", &ProfileInfo::_userBingoBall), field("_userTierIcon", &ProfileInfo::_userTierIcon),
     field("_userLevelFill", &ProfileInfo::_userLevelFill), field("_onlineBall", &ProfileInfo::_onlineBall)},
    {method("tapDaubShop", &ProfileInfo::tapDaubShop), method("tapBingoBalls", &ProfileInfo::tapBingoBalls)});

class ProfileInfo::ParentState : public StateOf<ProfileInfo> {};
class ProfileInfo::StateMe : public ParentState {};
class ProfileInfo::StateOther : public ParentState {};

void ProfileInfo::setupSelfProfile(User& who, ModalProfileV2& modalProfile) {
    toState<StateMe>();
    follow(who, modalProfile);
}

void ProfileInfo::setupOtherProfile(User& who, bool hasInvitesEnabled, ModalProfileV2& modalProfile) {
    _hasInvitesEnabled = hasInvitesEnabled;
    toState<StateOther>();
    follow(who, modalProfile);
}

void ProfileInfo::follow(User& who, ModalProfileV2& modalProfile) {
    _who = &who;
    _modalProfile = &modalProfile;
    _avatar->init(&who);
    _rowChanges = who.defaultRow()->onUpdate.add(this, [this](TabulonRow*) { userUpdated(); });
    _slotChanges = who["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { showLooks(); });
    userUpdated();
    showLooks();
    invokeDailyTournamentCommand();
}

void ProfileInfo::userUpdated() {
    _userName->setText(_who->name());
    showLevel();
    constexpr int64_t stillHere = 300;
    if (_onlineBall)
        _onlineBall->setActive(ServerTime::Now() - _who->defaultRow()->getLong("last_request") < stillHere);
}

void ProfileInfo::showLevel() {
    int32_t level = _who->getLevel();
    _userLevel->setText(std::to_string(level));
    TypeTablePtr levels = TypeSelect::Select("levels");
    if (!state<StateMe>() || level == 0 || !levels || !levels->last()) return;
    TypeRowPtr row = levels->row(std::min(level, levels->last()->id()));
    if (row) _userLevelFill->setFillAmount(row->getZML("cost_ml")->progressPercent());
}

void ProfileInfo::showLooks() {
    auto show = [this](int32_t& shown, int32_t slot, Image& image) {
        TypeRowPtr look = Customizations::getCustomization(slot, _who.get());
        if (look && std::exchange(shown, look->id()) != look->id()) Helpers::showLook(look, image, *_who);
    };
    show(_shownDauber, ModalProfileV2::CollectionsSlotDaubers, *_userDauber);
    show(_shownBalls, ModalProfileV2::CollectionsSlotBingoBalls, *_userBingoBall);
}

// Today's contest

void ProfileInfo::invokeDailyTournamentCommand() {
    Server::DailyTournamentMyRank(Convert::integer32(_who->id()).value_or(0),
                                  whileAlive(this, [this](const ServerRequest& reply) { setupTournamentStat(reply); }));
}

void ProfileInfo::setupTournamentStat(const ServerRequest& reply) {
    int32_t rank = Convert::integer32(reply["myTierRank"]).value_or(0);
    TypeTablePtr tiers = TypeSelect::Select("tiered_rewards");
    TypeRowPtr tier = rank > 0 ? tiers->where("rank", "=", rank)->where("display", "=", 1)->first() : nullptr;
    if (tier) {
        _tierName = tier->getString("name");
        Helpers::SetContent(_userTierIcon.get(), tier->getString("sprite"));
    }
    setupCallback();
}

// What he wears

void ProfileInfo::tapDaubShop() {
    if (Game::CurrentContext() != "contextBingo") _modalProfile->toTab(ModalProfileV2::TabCollections);
}

void ProfileInfo::tapBingoBalls() {
    constexpr int32_t ballsTab = 2;
    if (Game::CurrentContext() != "contextBingo")
        _modalProfile->viewCollection({{"profile_tab", 1}, {"collections_tab", ballsTab}});
}

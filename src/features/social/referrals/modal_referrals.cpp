#include "features/social/referrals/modal_referrals.hpp"

#include "common/localization/string_localized.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/services/device/sharing.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "features/social/network/modal_facebook_friend_select.hpp"
#include "features/social/referrals/chicklet_referred_person.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/widgets/shared_quick_popup.hpp"
#include "net/commands/social/friends.hpp"

const ClassInfo ModalReferrals::info(
    "ModalReferrals", &MonoModalAnimated::info, makes<ModalReferrals>(),
    {field("_myURL", &ModalReferrals::_myURL), field("_playerTray", &ModalReferrals::_playerTray),
     field("_maxPayout", &ModalReferrals::_maxPayout), field("_buttonShare", &ModalReferrals::_buttonShare),
     field("_nobody", &ModalReferrals::_nobody)},
    {method("tapShare", &ModalReferrals::tapShare), method("tapCopyLink", &ModalReferrals::tapCopyLink),
     method("tapCopyUserID", &ModalReferrals::tapCopyUserID), method("tapRewardInfo", &ModalReferrals::tapRewardInfo),
     method("tapInvite", &ModalReferrals::tapInvite)});
const ClassInfo ModalReferralRewards::info("ModalReferralRewards", &MonoModalAnimated::info,
                                           makes<ModalReferralRewards>(),
                                           {field("_tray", &ModalReferralRewards::_tray)});

namespace {
const DialogSample referralSample("modal_referrals", [] { ModalReferrals::Make(); });
const DialogSample rewardsSample("modal_referral_rewards", [] { ModalReferralRewards::Make(); });

Text myLink() {
    Text link = Game::Me()->personal()->getString("referral_url");
    return link == "0" ? Text() : link;
}

void copy(const Text& text, const Object& button) {
    SharingService::copy(text);
    SharedQuickPopUp::Make(button.worldPosition(), StringLocalized("settings_copied").value(),
                           {.yOffset = 70, .duration = 1.5f, .textColor = SharedQuickPopUp::ColoredText::Green});
}
}  // namespace

void ModalReferrals::Make(Step<ModalReferrals> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalReferrals>(std::move(initialization), prefabKey);
}

void ModalReferrals::make() {
    MonoModalAnimated::make();
    TabulonMLPtr all = TabulonML::Make(List());
    for (TypeRow& reward : TypeSelect::Select("referral_rewards")) all->merge(reward.getZML("payout"));
    _maxPayout->show(all);
    _buttonShare->object().setActive(Config::HardwarePlatform() != HardwarePlatform::WebGL);
    restWhileAsked(*_buttonShare, "ReferralsCreateLink");
    Game::Me()->personal()->onUpdate.add(this, [this](TabulonRow*) { updateMyURL(); });  // an earlier visit may ask
    determineReferralURL();
    fillPlayers();
    TabulonRowSet& guests = *(*Game::Me())["referred_users"];
    for (auto* change : {&guests.onAdd, &guests.onDelete}) change->add(this, [this](TabulonRow*) { fillPlayers(); });
    Helpers::BigDataLog(Helpers::Log_type::Client, "ReferAFriendOpen", "");
}

void ModalReferrals::determineReferralURL() {
    updateMyURL();
    if (!myLink().empty() || ServerRequest::IsAsked("ReferralsCreateLink")) return;
    ServerBase::ReferralsCreateLink(whileAlive(this, [](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
    }));
}

void ModalReferrals::updateMyURL() {
    _myURL->setText(myLink().string());
}

void ModalReferrals::fillPlayers() {
    if ((*Game::Me())["referred_users"]->count() == 0) return gotNames();
    ServerBase::ReferralsNames(whileAlive(this, [this](const ServerRequest&) { gotNames(); }));
}

void ModalReferrals::gotNames() {
    std::vector<TabulonRowPtr> guests;
    for (auto& [key, row] : (*Game::Me())["referred_users"]->rows()) guests.push_back(row);
    _nobody->setActive(guests.empty());
    _playerTray->clear();
    _playerTray->fillWith<ChickletReferredPerson>(
        guests, [](ChickletReferredPerson& person, const TabulonRowPtr& row) { person.init(row); });
}

void ModalReferrals::tapShare() {
    if (myLink().empty()) return determineReferralURL();  // it was refused
    Text invitation = StringLocalized("referral_invite", {"Marigale", myLink()}).value();
    DistributionPlatform platform = Config::DistributionPlatform();
    if (platform != DistributionPlatform::FacebookCanvas && platform != DistributionPlatform::Dev)
        return Helpers::NativeShare(invitation);
    copy(invitation, _buttonShare->object());
}

void ModalReferrals::tapCopyLink() {
    myLink().empty() ? determineReferralURL() : copy(myLink(), _myURL->object());
}

void ModalReferrals::tapCopyUserID() {
    copy(Game::Me()->id(), _myURL->object());
}

void ModalReferrals::tapRewardInfo() {
    ModalReferralRewards::Make();
}

void ModalReferrals::tapInvite() {
    Text data = R"({"type":"ref","ref":)" + Game::Me()->id().string() + "}";
    auto tellHowMany = [](int32_t sent) { ModalMessage::Make(StringLocalized("referral_requests_sent", {sent})); };
    auto invite = [data, tellHowMany](const std::vector<Text>& who) {
        ModalFacebookFriendSelect::ChunkAndSend(who, StringLocalized("referral_share").value(), data, {}, tellHowMany);
    };
    ModalFacebookFriendSelect::Make(invite, ModalFacebookFriendSelect::ListType::Invitable);
}

void ModalReferralRewards::Make(Step<ModalReferralRewards> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalReferralRewards>(std::move(initialization), prefabKey);
}

void ModalReferralRewards::make() {
    MonoModalAnimated::make();
    _tray->fillWith<ChickletReferralRewards>(
        TypeSelect::Select("referral_rewards")->sort("id"),
        [](ChickletReferralRewards& reward, const TypeRowPtr& row) { reward.setRewardRow(row); });
}

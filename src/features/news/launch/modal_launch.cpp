#include "features/news/launch/modal_launch.hpp"

#include "base/text/format.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/live/operations.hpp"
#include "net/commands/progress/missions.hpp"

using DaubsLaunch = ModalLaunchAdditionalDaubs;
using BooksLaunch = ModalLaunchProgression;

const ClassInfo ModalLaunch::info("ModalLaunch", &MonoModalAnimated::info, makes<ModalLaunch>(),
                                  {field("_mascotEntrance", &ModalLaunch::_mascotEntrance),
                                   field("_afterMascotExitDelay", &ModalLaunch::_afterMascotExitDelay),
                                   field("_rewardId", &ModalLaunch::_rewardId),
                                   field("_claimButton", &ModalLaunch::_claimButton),
                                   field("_currencyStringLocalized", &ModalLaunch::_currencyStringLocalized),
                                   field("_currencyInfoText", &ModalLaunch::_currencyInfoText),
                                   field("_currencyDisplayText1", &ModalLaunch::_currencyDisplayText1),
                                   field("_currencyDisplayText2", &ModalLaunch::_currencyDisplayText2)},
                                  {method("tapClaim", &ModalLaunch::tapClaim),
                                   method("tapCloseButton", &ModalLaunch::tapCloseButton)});
const ClassInfo DaubsLaunch::info("ModalLaunchAdditionalDaubs", &MonoModalAnimated::info, makes<DaubsLaunch>(),
                                  {field("_mascotEntrance", &DaubsLaunch::_mascotEntrance),
                                   field("_afterMascotExitDelay", &DaubsLaunch::_afterMascotExitDelay)},
                                  {method("tapCloseButton", &DaubsLaunch::tapCloseButton)});
const ClassInfo BooksLaunch::info("ModalLaunchProgression", &MonoModalAnimated::info, makes<BooksLaunch>(), {},
                                  {method("tapClaim", &BooksLaunch::tapClaim),
                                   method("tapCloseButton", &BooksLaunch::tapCloseButton)});

// A present

void ModalLaunch::Make(Step<ModalLaunch> initialization, const Text& key) {
    MonoModal::Make<ModalLaunch>(std::move(initialization), key);
}

void ModalLaunch::make() {
    setCurrencyDisplay();
    MonoModalAnimated::make();
}

void ModalLaunch::setCurrencyDisplay() {
    if (_rewardId < 1) return;
    auto things = Helpers::settingZML(_rewardId, 1)->tokens();
    auto amount = [&](size_t i) {
        return Text(Format::grouped(i < things.size() ? static_cast<int64_t>(things[i]->target()) : 0));
    };
    if (!_currencyStringLocalized.empty() && _currencyInfoText)
        _currencyInfoText->setText(StringLocalized(_currencyStringLocalized, {amount(0), amount(1)}).value());
    if (_currencyDisplayText1) _currencyDisplayText1->setText(amount(0));
    if (_currencyDisplayText2) _currencyDisplayText2->setText(amount(1));
}

void ModalLaunch::letMascotLeave(Sequence& sequence) {
    if (!_mascotEntrance || std::exchange(_mascotExited, true)) return;
    sequence.call([this] { _mascotEntrance->animateExit(); }).wait(_afterMascotExitDelay);
}

// Who waves it away gets his present all the same. Else the news would come again with each start.
void ModalLaunch::tapCloseButton() {
    _wantsToLeave = true;
    _rewardId < 1 ? closingAnimation() : tapClaim();
}

void ModalLaunch::tapClaim() {
    if (_leaving || !_claimButton->interactable()) return;
    _claimButton->setResting(true);
    if (_rewardId < 1) return;
    Sequence claiming(this);
    letMascotLeave(claiming);
    claiming.call([this] {
        Server::LaunchModalRewardClaim(_rewardId,
                                       whileAlive(this, [this](const ServerRequest& req) { afterProcess(req); }));
    });
}

void ModalLaunch::afterProcess(const ServerRequest& req) {
    if (!req.wasSuccessful()) {
        apologizeForReward();
        return _wantsToLeave ? closingAnimation() : _claimButton->setResting(false);
    }
    afterClosing(ModalItemsReceived::Make(Helpers::ServerRequestPayout(req),
                                          {.req = &req, .autoClaim = true, .closesNext = this}),
                 whileAlive(this, [this] { closingAnimation(); }));
}

void ModalLaunch::closingAnimation() {
    if (std::exchange(_leaving, true)) return;
    Sequence leaving(this);
    letMascotLeave(leaving);
    leaving.call([this] { close(); });
}

// Only words

void DaubsLaunch::Make(Step<ModalLaunchAdditionalDaubs> initialization, const Text& key) {
    MonoModal::Make<DaubsLaunch>(std::move(initialization), key);
}

void DaubsLaunch::closingAnimation() {
    if (std::exchange(_leaving, true)) return;
    Sequence leaving(this);
    if (_mascotEntrance) leaving.call([this] { _mascotEntrance->animateExit(); }).wait(_afterMascotExitDelay);
    leaving.call([this] { close(); });
}

// What comes with the books

void BooksLaunch::Make(Step<ModalLaunchProgression> initialization, const Text& key) {
    MonoModal::Make<BooksLaunch>(std::move(initialization), key);
}

void BooksLaunch::tapCloseButton() {
    _wantsToLeave = true;
    tapClaim();
}

void BooksLaunch::tapClaim() {
    if (closing()) return;
    auto answered = whileAlive(this, [this](const ServerRequest& reply) { afterClaim(reply); });
    Server::ProgressionLaunchRewards(WaitingVeil::until(answered, &object()));
}

void BooksLaunch::afterClaim(const ServerRequest& req) {
    constexpr int32_t launchRewards = 575;
    if (!req.wasSuccessful()) {
        apologizeForReward();
        return _wantsToLeave ? close() : void();
    }
    ModalItemsReceived* received =
        ModalItemsReceived::Make(Helpers::settingZML(launchRewards, 1), {.autoClaim = true, .closesNext = this});
    afterClosing(received, whileAlive(this, [this] { close(); }));
}

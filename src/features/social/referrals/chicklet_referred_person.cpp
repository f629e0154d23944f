#include "features/social/referrals/chicklet_referred_person.hpp"

#include "common/format/dates.hpp"
#include "common/localization/string_localized.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/selectable.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/social/records/modal_prize_description.hpp"
#include "features/social/referrals/referred_user.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "net/commands/social/friends.hpp"

using Person = ChickletReferredPerson;
using Prize = ChickletReferredPersonPrize;

const ClassInfo Person::info("ChickletReferredPerson", &MonoChicklet::info, makes<Person>(),
                             {field("_tray", &Person::_tray), field("_name", &Person::_name),
                              field("_date", &Person::_date), field("_avatar", &Person::_avatar)},
                             {method("tapName", &Person::tapName)});
const ClassInfo Prize::info("ChickletReferredPersonPrize", &MonoChicklet::info, makes<Prize>(),
                            {field("_payout", &Prize::_payout)}, {method("tapMe", &Prize::tapMe)});
const ClassInfo ChickletReferralRewards::info("ChickletReferralRewards", &MonoChicklet::info,
                                              makes<ChickletReferralRewards>(),
                                              {field("_textDescription", &ChickletReferralRewards::_textDescription),
                                               field("_payout", &ChickletReferralRewards::_payout)});

void Person::init(const Kept<TabulonRow>& row) {
    _row = row;
    auto* user = TabulonAuthorityServer::Singleton().get<User>(row->getString("userid"));
    if (user) _name->setTypedText(user->name());
    _avatar->process(row->getString("userid"));
    _date->setText(Helpers::formatDate(Helpers::unixTimeStampToDateTime(row->getLong("time")),
                                       StringLocalized("date_medium").value()));
}

void Person::onStarted() {
    showPrizes();
    _following = _row->onUpdate.add(this, [this](TabulonRow*) { showPrizes(); });  // he may reach one meanwhile
}

void Person::showPrizes() {
    ReferredUser guest(*_row);
    auto statusOf = [&](int32_t reward) {
        if (guest.collected.contains(reward)) return Prize::Status::Collected;
        return guest.reached.contains(reward) ? Prize::Status::Ready : Prize::Status::NotReady;
    };
    _tray->clear();
    _tray->fillWith<Prize>(TypeSelect::Select("referral_rewards")->sort("id"),
                           [&](Prize& prize, const TypeRowPtr& reward) {
                               prize.init({statusOf(reward->id()), _row->getInt("userid"), reward});
                           });
}

void Person::tapName() {
    if (auto* user = TabulonAuthorityServer::Singleton().get<User>(_row->getString("userid")))
        ModalProfileV2::MakeOther(*user);
}

class Prize::StateNotReached : public StateOf<Prize> {};
class Prize::StateClaimed : public StateOf<Prize> {};

class Prize::StateReached : public StateOf<Prize> {
public:
    void tapClaim() {
        int32_t guest = _m->_person.userId, reward = _m->_person.rewardType->id();
        // He reads it also when he has left the list.
        auto answered = [payout = _m->_person.rewardType->getZML("payout")](const ServerRequest& reply) {
            if (!reply.wasSuccessful()) return explainRefusal(reply);
            ModalItemsReceived::Make(payout, {.autoClaim = true});
        };
        ServerBase::ReferralsRewardClaim(guest, reward, answered);
    }
};

void Prize::init(const ReferredPerson& person) {
    _person = person;
    _payout->show(person.rewardType->getZML("payout"));
    if (person.status == Status::NotReady) toState<StateNotReached>();
    if (person.status == Status::Ready) toState<StateReached>();
    if (person.status == Status::Collected) toState<StateClaimed>();
    restWhileAsked(*object().get<Selectable>(), "ReferralsRewardClaim",
                   {{"referredUserId", person.userId}, {"referralRewardType", person.rewardType->id()}});
}

void Prize::tapMe() {
    if (auto* reached = state<StateReached>()) return reached->tapClaim();
    ModalPrizeDescription::Make(_person.rewardType->getString("description"), _person.rewardType->getZML("payout"));
}

void ChickletReferralRewards::setRewardRow(const TypeRowPtr& row) {
    _textDescription->setText(row->getString("description"));
    _payout->show(row->getZML("payout"));
}

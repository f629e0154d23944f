#include "features/clubs/joining/modal_alliance_create.hpp"

#include "base/text/strings.hpp"
#include "common/base/texts.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/ui/input_field.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/clubs/joining/modal_alliance_search.hpp"
#include "features/store/cost/changed_price.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/context.hpp"
#include "framework/standard_dialogs/draft.hpp"
#include "framework/standard_dialogs/modal_text_input.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/events/event_sync.hpp"

using Founding = ModalAllianceCreate;

const ClassInfo Founding::info(
    "ModalAllianceCreate", &MonoModalAnimated::info, makes<Founding>(),
    {field("_name", &Founding::_name), field("_description", &Founding::_description),
     field("_createButton", &Founding::_createButton), field("_price", &Founding::_price),
     field("_buttonOpenJoin", &Founding::_buttonOpenJoin), field("_buttonInviteOnly", &Founding::_buttonInviteOnly),
     field("_buttonClosedJoin", &Founding::_buttonClosedJoin), field("_toggleButtons", &Founding::_toggleButtons)},
    {method("tapCreate", &Founding::tapCreate), method("tapJoinRulesHelp", &Founding::tapJoinRulesHelp)});

namespace {
constexpr const char *nameOfClub = "name of a club", *wordsOfClub = "words of a club", *ruleOfClub = "rule of a club";

TabulonMLPtr costNow() {
    return TabulonML::Make(Helpers::settingString("alliance_create_cost_ml", "0"));
}
}  // namespace

void Founding::Make(Step<ModalAllianceCreate> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalAllianceCreate>(std::move(initialization), prefabKey);
}

void Founding::make() {
    MonoModalAnimated::make();
    Helpers::updateInputLimit(*_description, Helpers::settingInt("alliance_desc_public_max", 0));
    Helpers::updateInputLimit(*_name, Helpers::settingInt("alliance_name_max", 0));
    // A limit counts as a person does, so it follows what is written.
    _description->onChange.add(this, [this](const std::string&) {
        Helpers::updateInputLimit(*_description, Helpers::settingInt("alliance_desc_public_max", 0));
    });
    _name->onChange.add(this, [this](const std::string&) {
        Helpers::updateInputLimit(*_name, Helpers::settingInt("alliance_name_max", 0));
    });
    keepDraft(*_name, nameOfClub);
    keepDraft(*_description, wordsOfClub);
    restWhileAsked(*_createButton, "AlliancesCreate");
    showCost();
    _buttonOpenJoin->onToggleStateChanged.add(this, &Founding::toggleOpenJoin);
    _buttonInviteOnly->onToggleStateChanged.add(this, &Founding::toggleInviteOnly);
    _buttonClosedJoin->onToggleStateChanged.add(this, &Founding::toggleClosedJoin);
    std::string begun = draftOf(ruleOfClub);
    (begun == "2" ? _buttonClosedJoin : begun == "1" ? _buttonInviteOnly : _buttonOpenJoin)->toggleStateOn();
}

void Founding::showCost() {
    _cost = costNow();
    _price->show(_cost);
}

// One of them is on, also when he taps it twice.
void Founding::choose(int32_t joinRules, ToggleStateButton& button) {
    for (const auto& each : _toggleButtons) each->toggleStateSilent(each.get() == &button);
    _joinRules = joinRules;
    setDraft(ruleOfClub, joinRules > 0 ? std::to_string(joinRules) : "");
}

void Founding::tapCreate() {
    if (closing() || !_createButton->interactable()) return;
    Text name = _name->trimmed();
    int32_t length = Helpers::getTextLength(name.view());
    int32_t shortest = Helpers::settingInt("alliance_name_min", 0),
            longest = Helpers::settingInt("alliance_name_max", 0);
    if (length < shortest || length > longest)
        return ModalMessage::Make(StringLocalized("alliance_name_length", {shortest, longest}));

    int64_t next =
        Game::Me()->personal()->getLong("alliance_last_created") + Helpers::settingInt("alliance_creation_cooldown", 0);
    if (ServerTime::Now() < next) {
        StringLocalized tooSoon("alliance_cooldown_error");
        tooSoon.appendString(" " + Helpers::TimeToHuman(static_cast<double>(next - ServerTime::Now())));
        return ModalMessage::Make(tooSoon);
    }
    if (tellChangedPrice(*_cost, *costNow())) return showCost();
    constexpr int32_t noAvatar = -1, anyLevel = 1;
    ServerBase::AlliancesCreate(
        name, _joinRules, {}, _description->text(), noAvatar, anyLevel,
        [self = Ref(this)](const ServerRequest& reply) {
            constexpr int nameTaken = -2, rude = -8;
            if (self) self->afterCreate(reply);
            if (!reply.wasSuccessful() && Game::Me()->alliance()) return;  // another has taken him in
            if (!reply.wasSuccessful())
                return explainRefusal(reply, {{nameTaken, "alliance_name_taken"}, {rude, "filtered_name_warning"}});
            for (const char* sent : {nameOfClub, wordsOfClub, ruleOfClub}) forgetDraft(sent);
            if (!self && ModalAllianceSearch::StopLooking()) Helpers::OpenClub();
        },
        true);
}

void Founding::afterCreate(const ServerRequest& reply) {
    if (!reply.wasSuccessful()) return;
    if (auto* events = Context::Get<EventSync>()) events->updateEvents();
    ModalClubView::Make([](ModalClubView& hub) { hub.init(); });
    close();
}

void Founding::tapJoinRulesHelp() {
    ModalMessage::Make(StringLocalized("join_rules_details"));
}

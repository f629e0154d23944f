#include "features/social/letters/chicklet_message_email_opt_in.hpp"

#include "base/text/format.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "framework/dialogs/mono_modal.hpp"

using OptIn = ChickletMessageEmailOptIn;

const ClassInfo OptIn::info("ChickletMessageEmailOptIn", &MonoChicklet::info, makes<OptIn>(),
                            {field("_textFrom", &OptIn::_textFrom), field("_textBody", &OptIn::_textBody)},
                            {method("tapOpenOptIn", &OptIn::tapOpenOptIn)});

void OptIn::init(const TabulonMLPtr& condition) {
    _condition = condition;
    _condition->activateEvents(0);
    _condition->onProgress.add(this, [this](TabulonML&) { checkAffordibility(); });
    std::vector<TabulonMLPtr> tokens =
        TabulonML::Make(Helpers::settingString(Constants::Settings::EmailOptInReward))->tokens();
    _textFrom.apply({Format::grouped(tokens.empty() ? 0 : tokens.front()->target())});
    _textBody.apply({});
}

void OptIn::checkAffordibility() {
    if (!_condition->canAfford()) object().destroy();
}

void OptIn::tapOpenOptIn() {
    MonoModal::Make(dialogKey);
}

void OptIn::onDestroyed() {
    if (_condition) _condition->dispose();
    MonoChicklet::onDestroyed();
}

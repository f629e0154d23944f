/*
 * Lets the player change his name and sends the new one to the server. ask() opens a text field
 * whose save action comes from saving(); that action sends a changed name and, on a refusal other
 * than tooSoon, calls back into ask() with the refused text, so the field reopens until a name is
 * taken or the player gives up. explain() puts the refusal into words.
 */
#include "features/social/names/own_name.hpp"

#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "features/social/names/modal_set_name.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/standard_dialogs/modal_set_field.hpp"
#include "net/commands/account/profile.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
constexpr int tooSoon = -7;

void ask(const Tracked& screen, const Text& written) {
    OwnName::Edit again = whileAlive(&screen, [&screen](const Text& refused) { ask(screen, refused); });
    ModalSetField::Make(written, StringLocalized("modal_setting_set_name").value(), OwnName::saving(again),
                        ModalSetField::EditType::SingleLine, Helpers::settingInt("username_max", 0),
                        Helpers::settingInt("username_min", 0));
}
}  // namespace

void OwnName::explain(const ServerRequest& reply) {
    constexpr int filtered = -6, secondsBetweenChanges = 86400;
    if (reply.code() != tooSoon) return explainRefusal(reply, {{filtered, "filtered_name_warning"}});
    // Seconds until the next change is allowed: with the last change at 1,000,000 and now at
    // 1,050,000, 1,000,000 + 86,400 - 1,050,000 leaves 36,400.
    int64_t left = Game::Me()->personal()->getLong("last_name_change") + secondsBetweenChanges - ServerTime::Now();
    ModalMessage::Make(
        StringLocalized("shared_profile_info_name_change_limit", {Helpers::TimeToHuman(static_cast<double>(left))}));
}

void OwnName::edit(const Tracked& screen) {
    Game::Me()->getInt("name_method") == typed ? ask(screen, Game::Me()->name()) : ModalSetName::Make();
}

OwnName::Edit OwnName::saving(const Edit& again) {
    return [again, before = Game::Me()->name()](const Text& name) {
        if (name == before) return;
        ServerBase::SetName(name, typed, [name, again](const ServerRequest& reply) {
            if (reply.wasSuccessful()) return;
            // The field reopens before explain() runs, so the message is made after it. With
            // tooSoon another try would be refused as well, so there is only the message.
            if (reply.code() != tooSoon) again(name);
            explain(reply);
        });
    };
}

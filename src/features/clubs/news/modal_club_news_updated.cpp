/*
 * Shows the club's private description, cut to a set length, with its author and its age. make()
 * reads it all once from the player's own club, and closes the dialog again if he has none.
 */
#include "features/clubs/news/modal_club_news_updated.hpp"

#include "base/text/elements.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "net/pipeline/server_time.hpp"

using News = ModalClubNewsUpdated;

const ClassInfo News::info("ModalClubNewsUpdated", &MonoModalAnimated::info, makes<News>(),
                           {field("_newsText", &News::_newsText), field("_textUserUpdated", &News::_textUserUpdated),
                            field("_textTimeUpdated", &News::_textTimeUpdated), field("_avatar", &News::_avatar)},
                           {method("tapAccept", &News::tapAccept)});

namespace {
const DialogSample newsSample("modal_club_news_updated", [] { News::Make(); });

// Whose account has gone leaves his news behind, but no name.
Text nameOfAuthor(const Text& id) {
    // Both a missing row and a row without a name lead to the localized replacement, so the caller
    // always gets a text to show.
    TabulonRowPtr author = TabulonAuthorityServer::Singleton().get<User>(id)->defaultRow();
    return author && author->nativeData().has("name") ? author->getString("name")
                                                      : StringLocalized("club_former_member").value();
}
}  // namespace

void News::Make(Step<ModalClubNewsUpdated> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalClubNewsUpdated>(std::move(initialization), prefabKey);
}

void News::make() {
    MonoModalAnimated::make();
    Alliance* club = Game::Me()->alliance();
    if (!club) return close();
    // A negative setting is raised to 0 before the cast; otherwise -1 would turn into the largest
    // size_t and the text would not be cut at all.
    auto longest = static_cast<size_t>(std::max(0, Helpers::settingInt("alliance_desc_private_max", 0)));
    Text news = club->descriptionPrivate();
    _newsText->setTypedText(Elements::first(news.view(), longest));

    Text id = std::to_string(club->descriptionPrivateAuthor());
    _avatar->process(id);
    // The name was chosen by a player, so it goes in as literal text and any markup in it is not
    // read as formatting.
    _textUserUpdated.apply({Markup::literal(nameOfAuthor(id))});
    // Age by the server's clock, not the device's: written at 1000 and read at 4600 makes 3600
    // seconds.
    _textTimeUpdated.apply(
        {Helpers::TimeToHuman(static_cast<double>(ServerTime::Now() - club->descriptionPrivateTimestamp()))});
}

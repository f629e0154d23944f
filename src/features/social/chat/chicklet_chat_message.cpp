#include "features/social/chat/chicklet_chat_message.hpp"

#include <algorithm>

#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/format/dates.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "features/clubs/joining/club_invitation.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/profile/modal_profile_v2.hpp"

using SocketManager::Quote;

const ClassInfo ChickletChatMessage::info("ChickletChatMessage", &MonoChicklet::info, makes<ChickletChatMessage>(),
                                          {field("_textMessage", &ChickletChatMessage::_textMessage),
                                           field("_plate", &ChickletChatMessage::_plate),
                                           field("_plateColour", &ChickletChatMessage::_plateColour),
                                           field("_ownPlateColour", &ChickletChatMessage::_ownPlateColour)});
const ClassInfo ChickletChatClubInvite::info("ChickletChatClubInvite", &ChickletChatMessage::info,
                                             makes<ChickletChatClubInvite>(), {},
                                             {method("tapClub", &ChickletChatClubInvite::tapClub)});
const ClassInfo ChatLinkListener::info("ChatLinkListener", &PointerHandler::info, makes<ChatLinkListener>());

namespace {
constexpr size_t longestLine = 500;  // characters; whatever a server lets through, the chat stays readable
constexpr const char *ownName = "#a8cff3", *othersName = "#FFC373", *timeColour = "#ffe0b3", *systemColour = "#FFE06B";

std::string typed(const Text& text) {
    return Markup::literal(Elements::first(text, longestLine));
}

// Of the server's making, but it stands inside a tag.
std::string linkTo(const Text& userId) {
    return "<link=\"" + std::to_string(Convert::integer(userId).value_or(0)) + "\">";
}

std::string badgeOf(const Quote& quote) {
    if (ChickletChatMessage::flagPositionCheck(quote, 0)) return "<sprite name=\"zolvaneLogo\"> ";
    if (ChickletChatMessage::flagPositionCheck(quote, 1)) return "<sprite name=\"crown\"> ";
    return {};
}

struct InfoFont {
    std::string open, close;
};
InfoFont infoFont() {
    Text name = Helpers::settingString("chat_info_font", {});
    return name.empty() ? InfoFont{} : InfoFont{"<font=\"" + name.string() + "\">", "</font>"};
}

std::string systemLine(const Quote& quote) {
    bool aboutSomebody = !quote.userId().empty() && quote.userId() != "0";
    InfoFont font = infoFont();
    return font.open + "<color=" + systemColour + ">" + (aboutSomebody ? linkTo(quote.userId()) : "") +
           typed(quote.message()) + font.close + (aboutSomebody ? "</link>" : "") + "</color> ";
}

std::string userLine(const Quote& quote, bool mine) {
    InfoFont font = infoFont();
    return font.open + "<color=" + (mine ? ownName : othersName) + ">" + linkTo(quote.userId()) + badgeOf(quote) +
           "<color=" + timeColour + ">" + Helpers::getTimeStamp(quote.time(), "H:mm") + "</color> " +
           typed(Strings::replace(quote.from(), "\\", "")) + font.close + "</link></color> " + typed(quote.message());
}
}  // namespace

bool ChickletChatMessage::flagPositionCheck(const Quote& quote, int position) {
    return (Convert::integer(quote.info()["flags"]).value_or(0) >> (position % 32) & 1) != 0;
}

void ChickletChatMessage::setData(const Quote& quote) {
    bool system = quote.messageType() == Quote::MessageType::System;
    bool mine = !system && Game::Me() && quote.userId() == Game::Me()->id();
    setMessage(system ? systemLine(quote) : userLine(quote, mine));
    if (_plate) _plate->setColour(mine ? _ownPlateColour : _plateColour);
}

void ChickletChatMessage::setMessage(const Text& text) {
    _textMessage->setText(text);
}

void ChickletChatClubInvite::setData(const Quote& quote) {
    Text club = Convert::text(quote.info()["club_name"]);
    _club = Convert::integer32(quote.info()["meta_data"]).value_or(0);
    _clubName = club;
    setMessage("<color=" + std::string(systemColour) + ">" +
               typed(StringLocalized("club_chat_invite", {club}).value()) + "</color>");
    auto* chat = object().getAbove<SharedChatClient>();
    object().setActive(Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::ClubsId) &&
                       (!chat || chat->clubInvites()));
}

void ChickletChatClubInvite::tapClub() {
    auto* chat = object().getAbove<SharedChatClient>();
    bool asked = chat && !chat->isVisible();  // the question takes the chat's place, which is still sliding out
    if (_club <= 0 || asked) return;
    if (chat) chat->tapChatClose();  // his own club may lie right behind it
    followClubInvitation(_club, _clubName);
}

// Links to names

Label& ChatLinkListener::label() const {
    return *object().get<Label>();
}

void ChatLinkListener::onPress(const PointerEvent& event) {
    constexpr float pressed = 200 / 255.f;
    if (label().linkAt(event.position)) label().setColour({pressed, pressed, pressed, pressed});
}

void ChatLinkListener::onRelease(const PointerEvent&) {
    label().setColour(Colour::white);
}

void ChatLinkListener::onClick(const PointerEvent& event) {
    const Text* id = label().linkAt(event.position);
    if (!id) return;
    MonoModal::CloseModalsOfType<ModalProfileV2>();
    ModalProfileV2::Make(
        {.mode = ModalProfileV2::Mode::ExploreOther, .who = TabulonAuthorityServer::Singleton().get<User>(*id)},
        [below = MonoModal::OpenModals()](ModalProfileV2& profile) {
            profile.onClose.add([below] {
                // He may have gone on to somebody else from there.
                auto isNew = [&](auto& open) { return !open->closing() && std::ranges::count(below, open) == 0; };
                auto* chat = SharedChatClient::Singleton();
                if (chat && std::ranges::none_of(MonoModal::OpenModals(), isNew)) chat->comeBack();
            });
        });
}

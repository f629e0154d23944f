#include "features/liveops/boards/rows/entrant_row.hpp"

#include "base/text/strings.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/clubs/showing/modal_club_card.hpp"
#include "features/liveops/boards/model/entries.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/profile/modal_profile_v2.hpp"

const ClassInfo EntrantRow::info(
    "EntrantRow", &MonoChicklet::info, makes<EntrantRow>(),
    {field("_name", &EntrantRow::_name), field("_rankText", &EntrantRow::_rankText),
     field("_scoreText", &EntrantRow::_scoreText), field("_avatar", &EntrantRow::_avatar),
     field("_dauber", &EntrantRow::_dauber), field("_crest", &EntrantRow::_crest),
     field("_meHighlight", &EntrantRow::_meHighlight), field("_highlights", &EntrantRow::_highlights),
     field("_medals", &EntrantRow::_medals), field("_textFonts", &EntrantRow::_textFonts),
     field("_firstTextMat", &EntrantRow::_firstTextMat), field("_secondTextMat", &EntrantRow::_secondTextMat),
     field("_thirdTextMat", &EntrantRow::_thirdTextMat), field("_meTextMat", &EntrantRow::_meTextMat)},
    {method("tapMe", &EntrantRow::tapMe)});

void EntrantRow::showName(const Value& name) {
    if (_name) _name->setTypedText(Strings::replace(Convert::text(name), "\\", ""));
}

void EntrantRow::showScore(const Value& score) {
    if (_scoreText) _scoreText->setTypedText(Boards::grouped(score));
}

void EntrantRow::showMe(bool isMe) {
    _isMe = isMe;
    if (_meHighlight) _meHighlight->setActive(isMe);
    if (isMe) changeFonts(_meTextMat);
}

void EntrantRow::changeFonts(const Text& material) {
    if (material.empty()) return;
    for (const Ref<Label>& label : _textFonts) label->setFontMaterial(material);
}

User* EntrantRow::showPlayer() {
    setClub(false);
    User* who = _id.empty() ? nullptr : TabulonAuthorityServer::Singleton().get<User>(_id);
    if (_dauber) _dauber->object().setActive(who != nullptr);
    _who = who;
    if (!who) return nullptr;
    if (_avatar) _avatar->init(who);
    showDauber(*who);
    if (who == Game::Me()) _ownRow = who->defaultRow()->onUpdate.add([this, who](TabulonRow*) { showDauber(*who); });
    return who;
}

void EntrantRow::showDauber(User& who) {
    TypeRowPtr dauber = _dauber ? who.getActiveDaubber() : nullptr;
    if (dauber) Helpers::SetContent(_dauber.get(), dauber->getRaw("sprite"));
}

void EntrantRow::tapMe() {
    if (_isClub && !Game::inRound()) return ModalClubCard::Show(_id);
    if (_who && !Game::inRound()) ModalProfileV2::MakeOther(*_who);
}

void EntrantRow::hidePlayer() {
    _who = nullptr;
    if (_avatar) _avatar->object().setActive(false);
    if (_dauber) _dauber->object().setActive(false);
}

void EntrantRow::showClub() {
    hidePlayer();
    setClub(true);
}

void EntrantRow::setClub(bool isClub) {
    _isClub = isClub;
    if (_crest) _crest->setActive(isClub);
}

void EntrantRow::showMedal(int32_t rank) {
    for (auto* three : {&_highlights, &_medals})
        for (int32_t place = 1; const Ref<Object>& each : *three) each->setActive(place++ == rank);
    _rankText->object().setActive(rank < 1 || rank > std::ssize(_medals));
    if (1 <= rank && rank <= 3) changeFonts(rank == 1 ? _firstTextMat : rank == 2 ? _secondTextMat : _thirdTextMat);
}

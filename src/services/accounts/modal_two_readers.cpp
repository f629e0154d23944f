/*
 * Shows two players as cards, one above all for comparison with the other, and reports which of
 * them goes on. Make fills the cards and the text, the taps only close the dialog, and the answer
 * leaves from onDestroyed, so that every way out passes through one place.
 */
#include "services/accounts/modal_two_readers.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

const ClassInfo ModalTwoReaders::info("ModalTwoReaders", &MonoModalAnimated::info, makes<ModalTwoReaders>(),
                                      {field("_me", &ModalTwoReaders::_me), field("_other", &ModalTwoReaders::_other),
                                       field("_where", &ModalTwoReaders::_where)},
                                      {method("tapStay", &ModalTwoReaders::tapStay),
                                       method("tapGoOn", &ModalTwoReaders::tapGoOn)});
const ClassInfo ReaderCard::info("ReaderCard", &Component::info, makes<ReaderCard>(),
                                 {field("_avatar", &ReaderCard::_avatar), field("_name", &ReaderCard::_name),
                                  field("_level", &ReaderCard::_level), field("_number", &ReaderCard::_number)});

namespace {
// Here both cards show the current player, and the answer is dropped.
const DialogSample twoReaders("modal_two_readers", [] {
    ModalTwoReaders::Make(AuthenticationPlatform::Facebook, *Game::Me(), [](bool) {});
});
}  // namespace

void ModalTwoReaders::Make(AuthenticationPlatform platform, User& other, Answer answer) {
    MonoModal::Make<ModalTwoReaders>(
        [platform, answer, other = Ref(&other)](ModalTwoReaders& made) {
            made._answer = answer;
            made._me->show(*Game::Me());
            made._other->show(*other);
            made._where.apply({nameOf(platform)});
        },
        "modal_two_readers");
}

void ModalTwoReaders::tapGoOn() {
    // A tap that comes while the dialog is closing must not count, or it could still turn a choice
    // to stay into the opposite.
    if (closing()) return;
    // Set before closing, because onDestroyed reads it. Unless this line has run, the answer is
    // false.
    _goesOnAsTheOther = true;
    close();
}

void ModalTwoReaders::onDestroyed() {
    MonoModalAnimated::onDestroyed();
    if (_answer) _answer(_goesOnAsTheOther);
}

void ReaderCard::show(User& reader) {
    _avatar->setClickable(false);
    _avatar->init(&reader, SharedAvatarRound::Listen::No);
    _name->setTypedText(reader.name());
    _level.apply({reader.getLevel()});
    _number.apply({reader.id()});
}

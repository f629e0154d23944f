#include "features/puzzles/book/shared_puzzle_group_member.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "net/pipeline/server_time.hpp"

using Member = SharedPuzzleGroupMember;

const ClassInfo Member::info("SharedPuzzleGroupMember", &MonoStateMachine::info, makes<Member>(),
                             {field("_foreground", &Member::_foreground), field("_frame", &Member::_frame),
                              field("_outline", &Member::_outline), field("_count", &Member::_count),
                              field("_name", &Member::_name)},
                             {method("tapZoomPuzzle", &Member::tapZoomPuzzle)});
const ClassInfo ModalEnlargedPuzzle::info("ModalEnlargedPuzzle", &MonoModalAnimated::info, makes<ModalEnlargedPuzzle>(),
                                          {field("_picture", &ModalEnlargedPuzzle::_picture),
                                           field("_title", &ModalEnlargedPuzzle::_title)},
                                          {method("tapClose", &ModalEnlargedPuzzle::tapClose)});

class Member::StateLoading : public MonoState {};
class Member::StateLoaded : public MonoState {};

Member* Member::Make(const TypeRowPtr& member) {
    auto* tile = Helpers::Create<Member>("shared/sharedPuzzleGroupMember");
    if (tile) tile->init(member);
    return tile;
}

void Member::init(const TypeRowPtr& member) {
    _member = member;
    toState<StateLoading>();
    TypeRowPtr group = member->getRelationalTypeRow("group_id", "puzzle_groups");
    bool out = member->getInt("active") == 1 && group && group->getInt("release_time") <= ServerTime::Now();
    TabulonRowPtr mine = (*Game::Me())["puzzles_completed"]->get(member->id());
    _finished = out && mine ? mine->getInt("count") : 0;

    _frame->setActive(_finished > 0);
    _outline->setActive(_finished == 0);
    _name->setText(_finished > 0 ? member->getString("name") : Text());
    _count->object().setActive(_finished > 1);
    _count->setText("x" + std::to_string(_finished));
    if (out && _finished == 0) {
        _foreground->setGrey(1);
        _foreground->setColour(Colour::hex(0x969696));
        _foreground->setOverlay(Colour::hex(0x3C196E, 0.4f));
    }
    if (!out) {
        _foreground->setPicture("puzzles/questionMark");
        return (void)toState<StateLoaded>();
    }
    Helpers::SetContent(_foreground.get(), member->getRaw("small"), Helpers::SlotSize::Keep,
                        whileAlive(this, [this] { toState<StateLoaded>(); }));
}

void Member::tapZoomPuzzle() {
    if (_finished > 0) return ModalEnlargedPuzzle::Make(_member);
    SoundPlayer::PlaySound("effects/tap-locked");
    tween::punchRotation(object(), 4, 0.4).from(0.f);
}

// The small picture of the book stands in until the large one is there.
void ModalEnlargedPuzzle::Make(const TypeRowPtr& puzzle) {
    MonoModal::Make<ModalEnlargedPuzzle>(
        [puzzle](ModalEnlargedPuzzle& dialog) {
            dialog._title->setText(puzzle->getString("name"));
            Helpers::SetContent(dialog._picture.get(), puzzle->getRaw("small"));
            Helpers::SetContent(dialog._picture.get(), puzzle->getRaw("sprite"));
        },
        "modal_enlarged_puzzle");
}

/*
 * Calls one club ball and carries it across the screen as a chain of states. StateStart asks the
 * server, StateEmerge brings up the ball, StateMyCard strikes the user's own cell if it was hit,
 * StateMemberCards sends the ball on to the members, and StateDone cleans up. The states share the
 * reply in _r, the ball's letter and number in _called, and the ball's object, which ball() finds
 * by its registered name. A failed call or a missing ball view goes straight to StateDone, so the
 * callback still comes.
 */
#include "features/clubs/balls/shared_call_a_ball.hpp"

#include "common/audio/sound_player.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "features/clubs/balls/members_hit.hpp"
#include "features/clubs/card/ball_calls.hpp"
#include "features/clubs/card/bingo_club_card.hpp"
#include "features/clubs/card/shared_bingo_card_club.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "fx/tween/anchors.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "room/balls/bingo_ball.hpp"

using OneCall = SharedCallABall;

const ClassInfo OneCall::info("SharedCallABall", &MonoPoolable::info, makes<OneCall>(),
                              {field("_durationModifier", &OneCall::_durationModifier),
                               field("_autoCallTimeModifier", &OneCall::_autoCallTimeModifier),
                               field("_collideSfx", &OneCall::_collideSfx), field("_tinkSfx", &OneCall::_tinkSfx),
                               field("_starsExplodeSfx", &OneCall::_starsExplodeSfx),
                               field("_memberCardsSfx", &OneCall::_memberCardsSfx)});

namespace {
constexpr const char* calledBall = "callABall";

SharedBingoCardClub* clubCard() {
    return Scene::current().findComponent<SharedBingoCardClub>();
}
// On a screen without the club's card the ball stays where it is.
Vec2 placeOf(const Object* target, const Object& otherwise) {
    return target ? target->worldPosition() : otherwise.worldPosition();
}
}  // namespace

class OneCall::ParentState : public StateOf<OneCall> {};

class OneCall::StateStart : public ParentState {
public:
    void enter() override {
        Server::ClubBallCall(_m->_autoEnabled, whileHere([this](const ServerRequest& reply) {
                                 std::string letter(reply["letter"].text());
                                 // The empty letter has to be caught here, because letter[0] is
                                 // read below.
                                 if (!reply.wasSuccessful() || letter.empty()) return (void)toState<StateDone>();
                                 // Later states read hitMe and hits after this callback has
                                 // returned, so the reply is kept. It and _called must be set
                                 // before StateEmerge starts, which uses the ball at once.
                                 _m->_r = keepReply(reply);
                                 _m->_called = {letter[0], static_cast<int32_t>(reply["number"].integer())};
                                 toState<StateEmerge>();
                             }));
    }
};

class OneCall::StateEmerge : public ParentState {
public:
    void enter() override {
        BingoBall* view = BingoBall::fromPool(BingoBall::equippedTemplate());
        if (!view) return (void)toState<StateDone>();
        view->setup(_m->_called);
        Object& art = view->object();
        art.setParent(&_m->object());
        art.setWorldPosition(placeOf(Scene::current().find("N/2/content"), _m->object()));
        art.setScale(0);
        ABAnimation::PRegister(calledBall, &art);
        ClubBalls::say(_m->_called);
        _m->timeline()
            .append(tween::scaleTo(art, 1, _m->_durationModifier).ease(Ease::OutElastic))
            .call(whileHere([this] { toState<StateMyCard>(); }));
    }
};

class OneCall::StateMyCard : public ParentState {
public:
    void enter() override {
        SharedBingoCardClub* card = clubCard();
        bool hit = (*_m->_r)["hitMe"].integer() == 1 && card;
        // No cell means that the server reported no hit, that no card is on the screen, or that
        // the card gave none for this ball; the ball then skips the strike.
        ActiveClubCardCell* cell = hit ? card->getCellTransform(_m->_called.letter, _m->_called.number) : nullptr;
        if (!cell) return (void)toState<StateMemberCards>();
        Object* art = _m->ball();
        double unit = _m->_durationModifier;
        // With a unit of 1 at plain speed, the ball reaches the cell at 0.5, has swollen to 1.5 by
        // 0.75 and shrunk to 0.5 by 0.9. Sounds and shake come at that low point, and the daub
        // follows at 1.05.
        _m->timeline()
            .append(tween::moveWorldTo(art, cell->object().worldPosition(), unit * 0.5).ease(Ease::InOutCubic))
            .append(tween::scaleTo(art, 1.5f, unit * 0.25).ease(Ease::OutCubic))
            .append(tween::scaleTo(art, 0.5f, unit * 0.15).ease(Ease::OutCubic))
            .call([this, view = Ref(card)] {
                SoundPlayer::PlaySoundClip(_m->_collideSfx);
                SoundPlayer::PlaySoundClip(_m->_tinkSfx);
                if (view) view->shakeCard();
            })
            .append(tween::scaleTo(art, 1, unit * 0.15).ease(Ease::OutCubic))
            .call(whileHere([this, view = Ref(cell)] {
                if (view && view->cell()) view->cell()->requestDaub(BingoCardCell::Reason::Club);
                toState<StateMemberCards>();
            }));
    }
};

class OneCall::StateMemberCards : public ParentState {
public:
    void enter() override {
        _rows = ClubCardRows::daubed();
        // This reply may come after the ball has moved on or gone back to the pool, so the
        // callback does not touch the state: it holds its own copy of the rows and looks the card
        // up anew. Each row daubs the cells whose number equals its value; without a card there
        // are no cells to go through.
        Server::ClubCardConfirm([rows = _rows](const ServerRequest&) {
            SharedBingoCardClub* card = clubCard();
            for (const TabulonRowPtr& row : rows)
                for (ActiveClubCardCell* view : card ? card->cells() : std::vector<ActiveClubCardCell*>())
                    if (view->cell()->number() == row->getInt("value"))
                        view->cell()->requestDaub(BingoCardCell::Reason::Club);
        });
        SoundPlayer::PlaySoundClip(_m->_memberCardsSfx);
        Object* art = _m->ball();
        Vec2 members = placeOf(Scene::current().find("SharedMembersArea"), _m->object());
        _m->timeline()
            .append(tween::moveWorldTo(art, members, _m->_durationModifier * 0.5).ease(Ease::InOutCubic))
            .append(tween::scaleTo(art, 0, _m->_durationModifier * 0.25).ease(Ease::InCubic))
            .call(whileHere([this] {
                MembersHit::show((*_m->_r)["hits"], _m->_content.get(), _m->_starsExplodeSfx);
                toState<StateDone>();
            }));
    }

private:
    std::vector<TabulonRowPtr> _rows;  // with what others have called meanwhile
};

class OneCall::StateDone : public ParentState {
public:
    void enter() override {
        // The ball goes back before its name is deregistered, since ball() finds it by that name.
        // There may be none, if the call failed or no view was made.
        if (auto* art = _m->ball() ? _m->ball()->get<BingoBall>() : nullptr) art->returnToPool();
        ABAnimation::PDeregister(calledBall);
        // Taken out before the return to the pool, after which this object may serve another call.
        // Running it last also lets the callback start a new ball.
        Promise callback = std::exchange(_m->_callback, {});
        _m->returnToPool();
        callback();
    }
};

OneCall* OneCall::Make(Object& parent, Action callback, bool autoCall) {
    Object* made = MonoPooler::Get("shared/SharedCallABall");
    auto* call = made ? made->get<OneCall>() : nullptr;
    if (!call) return nullptr;
    made->setParent(&parent);
    made->setLocalPosition({});
    call->_content = &parent;
    call->_callback = Promise(std::move(callback));
    call->_autoEnabled = autoCall;
    // Comes after the fields are set, because entering StateStart already reads _autoEnabled for
    // the request.
    call->toState<StateStart>();
    return call;
}

Sequence OneCall::timeline() const {
    // A modifier of 0.2 gives automatic calls a speed of 1.5, so steps of 1.05 take 0.7.
    return Sequence(this).speed(_autoEnabled ? _autoCallTimeModifier + 1.3 : 1);
}
Object* OneCall::ball() const {
    return ABAnimation::PGet(calledBall);
}

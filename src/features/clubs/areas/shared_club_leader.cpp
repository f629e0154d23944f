/*
 * Shows the club member with the highest "called" count for one schedule, and plays the motions of
 * the cup, flame and banner around it. init() stores the schedule id and calls fill(), which runs
 * again after changes to the members table. fill() asks detectLeader() for a row, keeps it in
 * _leader and sets the state, texts and avatar from it. The motions are apart from that data, save
 * that popAll() reads the members for their faces. They share _popping and the lists of hopping
 * elements, which resetPopEffect() hides before a new round.
 */
#include "features/clubs/areas/shared_club_leader.hpp"

#include "base/text/format.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "fx/tween/overlays.hpp"

using ClubLeader = SharedClubLeader;

const ClassInfo ClubLeader::info("SharedClubLeader", &MonoStateMachine::info, makes<ClubLeader>(),
                                 {field("_bannerTransform", &ClubLeader::_bannerTransform),
                                  field("_cupTransform", &ClubLeader::_cupTransform),
                                  field("_flameTransform", &ClubLeader::_flameTransform),
                                  field("_bannerImage", &ClubLeader::_bannerImage),
                                  field("_bannerDuration", &ClubLeader::_bannerDuration),
                                  field("_bannerImageFlashDuration", &ClubLeader::_bannerImageFlashDuration),
                                  field("_flameAnimationInsertPoint", &ClubLeader::_flameAnimationInsertPoint),
                                  field("_contentRect", &ClubLeader::_contentRect),
                                  field("_contentRectStartPosition", &ClubLeader::_contentRectStartPosition),
                                  field("_contentCanvasGroup", &ClubLeader::_contentCanvasGroup),
                                  field("_contentFadeDuration", &ClubLeader::_contentFadeDuration),
                                  field("_contentMoveDuration", &ClubLeader::_contentMoveDuration),
                                  field("_outroCupPosition", &ClubLeader::_outroCupPosition),
                                  field("_outroCupDuration", &ClubLeader::_outroCupDuration),
                                  field("_leaderNameText", &ClubLeader::_leaderNameText),
                                  field("_textLeaderCalledPlural", &ClubLeader::_textLeaderCalledPlural),
                                  field("_textUserCalledPlural", &ClubLeader::_textUserCalledPlural),
                                  field("_avatar", &ClubLeader::_avatar),
                                  field("_listShuffleClubBalls", &ClubLeader::_listShuffleClubBalls),
                                  field("_listShuffleTickets", &ClubLeader::_listShuffleTickets),
                                  field("_listShufflePoints", &ClubLeader::_listShufflePoints),
                                  field("_listShuffleMembers", &ClubLeader::_listShuffleMembers),
                                  field("_popEffectXBound", &ClubLeader::_popEffectXBound),
                                  field("_popEffectMinY", &ClubLeader::_popEffectMinY),
                                  field("_popEffectMaxY", &ClubLeader::_popEffectMaxY),
                                  field("_shuffleRotateRange", &ClubLeader::_shuffleRotateRange),
                                  field("_shuffleMemberScale", &ClubLeader::_shuffleMemberScale),
                                  field("_shuffleMoveDuration", &ClubLeader::_shuffleMoveDuration),
                                  field("_shuffleIntervalMinRange", &ClubLeader::_shuffleIntervalMinRange),
                                  field("_shuffleIntervalMaxRange", &ClubLeader::_shuffleIntervalMaxRange),
                                  field("_introPopBallsInsertPosition", &ClubLeader::_introPopBallsInsertPosition)},
                                 {method("tapLeader", &ClubLeader::tapLeader)});

class ClubLeader::ParentState : public StateOf<ClubLeader> {};
class ClubLeader::StateVacant : public ParentState {};
class ClubLeader::StateFilled : public ParentState {};

void ClubLeader::init(int32_t scheduleId) {
    _scheduleId = scheduleId;
    if (Alliance* club = Game::Me()->alliance())
        _following = (*club)["members"]->OnFrameAfterChange.add(this, [this] { fill(); });
    fill();
}

// Of equals, the one who leads already.
TabulonRowPtr ClubLeader::detectLeader() const {
    Alliance* club = Game::Me()->alliance();
    if (!club) return {};
    TabulonRowPtr best;
    for (TabulonRow& member : (*club)["members"]) {
        // A count belongs to the schedule stored beside it, so a row last called in another
        // schedule is passed over however high its count.
        if (member.getInt("called_schedule") != _scheduleId || member.getInt("called") < 1) continue;
        // The lead over the best so far, or 1 when there is none yet, so that the first eligible
        // row is taken. With the best at 7, a member at 9 gives 2 and takes over; another at 7
        // gives 0 and takes over only if it is the row in _leader, which still holds the result of
        // the previous fill().
        int32_t ahead = best ? member.getInt("called") - best->getInt("called") : 1;
        if (ahead > 0 || (ahead == 0 && &member == _leader.get())) best = member.shared_from_this();
    }
    return best;
}

void ClubLeader::fill() {
    _leader = detectLeader();
    if (!_leader) return (void)toState<StateVacant>();
    // Later fills that find a leader stay in StateFilled instead of entering it again.
    if (!state<StateFilled>()) toState<StateFilled>();
    // The club needs no test here, because detectLeader() gives a row only when there is one. The
    // user's own row may still be absent.
    TabulonRowPtr mine = (*Game::Me()->alliance())["members"]->get(Game::Me()->id());
    bool calledThisWeek = mine && mine->getInt("called_schedule") == _scheduleId;
    _leaderNameText->setTypedText(_leader->getString("name"));
    _textLeaderCalledPlural.apply({Format::grouped(_leader->getInt("called"))});
    Text called = Format::grouped(calledThisWeek ? mine->getInt("called") : 0);
    // This compares row pointers. A missing own row cannot match, as _leader is set by now, so it
    // gets the second text with a count of 0.
    _textUserCalledPlural.setText(_leader == mine ? StringLocalized("club_you_lead")
                                                  : StringLocalized("club_you_called", {called}));
    _avatar->process(_leader->getString("userid"));
}

void ClubLeader::tapLeader() {
    if (_leader)
        ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>(_leader->getString("userid")));
}

// Motion

// The cup lands, its flame flares up, and the banner unrolls from its pole.
Sequence ClubLeader::playIntroAnimation() {
    _bannerTransform->setScale({0, 1});
    _cupTransform->setScale(0);
    _flameTransform->setScale({1, 0});
    _contentCanvasGroup->setAlpha(0);
    _contentRect->setAnchoredPosition({_contentRect->anchoredPosition().x, _contentRectStartPosition});
    resetPopEffect();
    // With the header's defaults the cup and the banner run from 0 to 0.4, then flame, flash,
    // content and balls start together at 0.4; the fade ends at 0.65 and the move at 0.7. Authored
    // values shift these.
    return Sequence(this)
        .insert(0, tween::scaleTo(_cupTransform, 1, 0.4).ease(Ease::OutBack))
        .insert(0, tween::scaleXTo(_bannerTransform, 1, _bannerDuration).ease(Ease::OutBack))
        .insertCall(_flameAnimationInsertPoint,
                    [this] {
                        burn();
                        TweenSequenceExtensions::DOFlashWhite(_bannerImage.get(), _bannerImageFlashDuration);
                    })
        .insert(_flameAnimationInsertPoint, tween::fadeTo(_contentCanvasGroup, 1, _contentFadeDuration))
        .insert(_flameAnimationInsertPoint, tween::moveYTo(_contentRect, 0, _contentMoveDuration).ease(Ease::OutCubic))
        .insertCall(_introPopBallsInsertPosition, [this] { popAll(false); });
}

void ClubLeader::burn() {
    tween::scaleYTo(_flameTransform, 1, 0.35).ease(Ease::OutBack).onComplete(whileAlive(this, [this] {
        // Starts only after the flare, since both drive the flame's scale. One round takes 0.42 +
        // 0.31 + 0.37 = 1.1 and ends at scale 1, where the flare ended too, so the loop repeats
        // without a jump.
        _burning = Sequence(this)
                       .append(tween::scaleTo(_flameTransform, Vec2{0.96f, 1.07f}, 0.42).ease(Ease::InOutSine))
                       .append(tween::scaleTo(_flameTransform, Vec2{1.03f, 0.95f}, 0.31).ease(Ease::InOutSine))
                       .append(tween::scaleTo(_flameTransform, 1, 0.37).ease(Ease::InOutSine))
                       .loops(-1);
    }));
}

Sequence ClubLeader::playOutroAnimation() {
    // Killed before the reset, or the running pops would go on moving elements that have just been
    // hidden.
    _popping.kill();
    resetPopEffect();
    return Sequence(this)
        .insert(0, tween::scaleXTo(_bannerTransform, 0, 0.15))
        .insert(0, tween::fadeTo(_contentCanvasGroup, 0, _contentFadeDuration))
        .insert(0, tween::moveYTo(_cupTransform, _outroCupPosition, _outroCupDuration));
}

void ClubLeader::hitEffect() {
    tween::punchScale(_cupTransform, {0.15f, 0.2f}, 0.4);
    Sequence(this)
        .append(tween::scaleYTo(_bannerTransform, 0.9f, 0.2))
        .append(tween::scaleYTo(_bannerTransform, 1, 0.2))
        .ease(Ease::OutBack);
}

// Elements are hidden by scale 0 and stay active, so popEffect() only has to scale them up to show
// them.
void ClubLeader::resetPopEffect() {
    auto reset = [](Object& element) {
        element.setAnchoredPosition({});
        element.setRotation(0);
        element.setScale(0);
    };
    for (const auto* list : {&_listShuffleClubBalls, &_listShuffleTickets, &_listShufflePoints})
        for (const Ref<Object>& element : *list) reset(*element);
    for (const Ref<SharedAvatarRound>& member : _listShuffleMembers) reset(member->object());
}

Sequence ClubLeader::popEffect(Object& element, size_t nth, size_t count, float size) {
    double at = whim().number(_shuffleIntervalMinRange, _shuffleIntervalMaxRange), seconds = _shuffleMoveDuration;
    // Each element has a lane of its own, and the random part keeps it near the middle of that
    // lane, so neighbours stay apart. With 5 elements and a bound of 50, nth 0 at 0.5 gives (2 *
    // 0.5 / 5 - 1) * 50 = -40, and nth 4 gives 40. The count must not be 0.
    double lane = static_cast<double>(nth) + whim().number(0.35, 0.65);
    auto aside = static_cast<float>((2 * lane / static_cast<double>(count) - 1) * _popEffectXBound);
    auto up = static_cast<float>(whim().number(_popEffectMinY, _popEffectMaxY));
    auto turn = static_cast<float>(whim().number(-_shuffleRotateRange, _shuffleRotateRange));
    // The sideways move lasts only as long as the rise, so the fall is straight down; its factor
    // turns an aside of -40 into -60. With at = 0.3 and a duration of 0.5, the element is full
    // size at 0.42, peaks at 0.8, starts to shrink at 1.18 and is gone at 1.3, just as it lands.
    return Sequence(this)
        .insert(at, tween::scaleTo(&element, size, 0.12))
        .insert(at, tween::moveYTo(&element, up, seconds).ease(Ease::OutBack))
        .insert(at, tween::turnTo(&element, turn, seconds).ease(Ease::InSine))
        .insert(at, tween::moveXTo(&element, 1.5f * aside, seconds).ease(Ease::Linear))
        .insert(at + seconds, tween::moveYTo(&element, 0, seconds).ease(Ease::InBack))
        .insert(at + 2 * seconds - 0.12, tween::scaleTo(&element, 0, 0.12));
}

Sequence ClubLeader::popAll(bool popTickets) {
    constexpr int32_t pointsInPlaceOfTickets = 637;
    // A round still running is cut off first, because both would drive the same elements.
    _popping.kill();
    resetPopEffect();
    _popping = Sequence(this);
    auto pop = [this](const std::vector<Ref<Object>>& elements) {
        for (size_t i = 0; i < elements.size(); ++i) _popping.insert(0, popEffect(*elements[i], i, elements.size()));
    };
    pop(_listShuffleClubBalls);
    // Without popTickets neither of these two lists hops. With it, a setting value of 1 picks the
    // points and other values the tickets.
    if (popTickets) pop(Helpers::settingInt(pointsInPlaceOfTickets) == 1 ? _listShufflePoints : _listShuffleTickets);
    // Members in table order fill the authored faces until either runs out. With 3 members and 5
    // faces, the first three hop in lanes 0 to 2 of 5 and the other two stay at scale 0.
    size_t next = 0, faces = _listShuffleMembers.size();
    if (Alliance* club = Game::Me()->alliance())
        for (TabulonRow& member : (*club)["members"]) {
            if (next == faces) break;
            SharedAvatarRound& face = *_listShuffleMembers[next];
            face.process(member.getString("userid"));
            _popping.insert(0, popEffect(face.object(), next++, faces, _shuffleMemberScale));
        }
    // _popping keeps the sequence so that a later round or the outro can kill it.
    return _popping.call([this] { resetPopEffect(); });
}

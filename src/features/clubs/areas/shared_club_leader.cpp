#include "features/clubs/areas/shared_club_leader.hpp"

#include "base/text/format.hpp"
#include "common/game/session.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/motion/move.hpp"
#include "features/social/avatar/shared_avatar.hpp"

using ClubLeader = SharedClubLeader;

const ClassInfo ClubLeader::info("SharedClubLeader", &MonoStateMachine::info, makes<ClubLeader>(),
                                 {field("_bannerTransform", &ClubLeader::_bannerTransform),
                                  field("_cupTransform", &ClubLeader::_cupTransform),
                                  field("_leaderNameText", &ClubLeader::_leaderNameText),
                                  field("_textLeaderCalledPlural", &ClubLeader::_textLeaderCalledPlural),
                                  field("_textUserCalledPlural", &ClubLeader::_textUserCalledPlural),
                                  field("_avatar", &ClubLeader::_avatar),
                                  field("_bannerDuration", &ClubLeader::_bannerDuration)});

class ClubLeader::ParentState : public StateOf<ClubLeader> {};
class ClubLeader::StateVacant : public ParentState {};
class ClubLeader::StateFilled : public ParentState {};

void ClubLeader::init(int32_t scheduleId) {
    _scheduleId = scheduleId;
    if (Alliance* club = Game::Me()->alliance())
        _following = (*club)["members"]->OnFrameAfterChange.add(this, [this] { fill(); });
    fill();
}

TabulonRowPtr ClubLeader::detectLeader() const {
    Alliance* club = Game::Me()->alliance();
    TabulonRowPtr best;
    if (club)
        for (TabulonRow& member : (*club)["members"])
            if (member.getInt("called_schedule") == _scheduleId && member.getInt("called") > 0 &&
                (!best || member.getInt("called") > best->getInt("called")))
                best = member.shared_from_this();
    return best;
}

void ClubLeader::fill() {
    TabulonRowPtr leader = detectLeader();
    if (!leader) return (void)toState<StateVacant>();
    if (!state<StateFilled>()) toState<StateFilled>();
    TabulonRowPtr mine = (*Game::Me()->alliance())["members"]->get(Game::Me()->id());
    bool calledThisWeek = mine && mine->getInt("called_schedule") == _scheduleId;
    _leaderNameText->setTypedText(leader->getString("name"));
    _textLeaderCalledPlural.apply({Format::grouped(leader->getInt("called"))});
    _textUserCalledPlural.apply({Format::grouped(calledThisWeek ? mine->getInt("called") : 0)});
    _avatar->process(leader->getString("userid"));
}

Sequence ClubLeader::playIntroAnimation() {
    _bannerTransform->setScale({0, 1});
    return Sequence(this).append(tween::scaleXTo(_bannerTransform, 1, _bannerDuration).ease(Ease::OutBack));
}
Sequence ClubLeader::playOutroAnimation() {
    return Sequence(this)
        .insert(0, tween::scaleXTo(_bannerTransform, 0, 0.15))
        .insert(0, tween::moveYTo(_cupTransform, 1000, 0.5));
}

void ClubLeader::hitEffect() {
    tween::punchScale(_cupTransform, {0.15f, 0.2f}, 0.4);
    Sequence(this)
        .append(tween::scaleYTo(_bannerTransform, 0.9f, 0.2))
        .append(tween::scaleYTo(_bannerTransform, 1, 0.2).ease(Ease::OutBack));
}
Sequence ClubLeader::popAll(bool) {
    return Sequence(this);
}

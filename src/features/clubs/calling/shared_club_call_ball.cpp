#include "features/clubs/calling/shared_club_call_ball.hpp"

#include "base/registry/convert_geometry.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/particles/particles.hpp"
#include "room/balls/bingo_ball.hpp"

using CallBall = SharedClubCallBall;

const ClassInfo CallBall::info(
    "SharedClubCallBall", &Component::info, makes<CallBall>(),
    {field("_startPosition", &CallBall::_startPosition), field("_calledBallParent", &CallBall::_calledBallParent),
     field("_target", &CallBall::_target), field("_calledBallParentCanvas", &CallBall::_calledBallParentCanvas),
     field("_clubBallParentCanvas", &CallBall::_clubBallParentCanvas),
     field("_clubBallImage", &CallBall::_clubBallImage), field("_haloParticle", &CallBall::_haloParticle)});

#include "features/clubs/balls/shared_club_ball.hpp"

#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "framework/pools/mono_pooler.hpp"

const ClassInfo SharedClubBall::info("SharedClubBall", &MonoPoolable::info, makes<SharedClubBall>(),
                                     {field("_letter", &SharedClubBall::_letter),
                                      field("_number", &SharedClubBall::_number),
                                      field("ballBackground", &SharedClubBall::ballBackground),
                                      field("ballColours", &SharedClubBall::ballColours)});

SharedClubBall* SharedClubBall::Make(const BingoBallCaller::Ball& ball) {
    Object* made = MonoPooler::Get("shared/SharedClubBall");
    auto* view = made ? made->get<SharedClubBall>() : nullptr;
    return view ? view->make(ball) : nullptr;
}

SharedClubBall* SharedClubBall::make(const BingoBallCaller::Ball& ball) {
    Text letter(std::string(1, ball.letter));
    _letter->setText(letter);
    _number->setText(std::to_string(ball.number));
    for (TypeRow& column : TypeSelect::Select("bingo_columns")) {
        auto index = static_cast<size_t>(column.id() - 1);
        if (column.getString("letter") != letter || index >= ballColours.size()) continue;
        ballBackground->setSprite(ballColours[index]);
        break;
    }
    return this;
}

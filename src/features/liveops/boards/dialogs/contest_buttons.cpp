#include "features/liveops/boards/dialogs/contest_buttons.hpp"

#include "common/content/content_slot.hpp"
#include "features/liveops/boards/dialogs/board_dialogs.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "framework/core/countdown.hpp"

const ClassInfo ContestButton::info("ContestButton", &Component::info, makes<ContestButton>(),
                                    {field("_modalKey", &ContestButton::_modalKey)},
                                    {method("tapOpen", &ContestButton::tapOpen)});
const ClassInfo LeagueButton::info("LeagueButton", &ContestButton::info, makes<LeagueButton>(),
                                   {field("_button", &LeagueButton::_button),
                                    field("_emblem", &LeagueButton::_emblem)});

void ContestButton::tapOpen() {
    MonoModal::Make(_modalKey);
}

void LeagueButton::onStarted() {
    eachSecond(this, [this] { update(); });
    nextFrame([this] { update(); });  // the first lobby makes the live operations as it starts
}

void LeagueButton::update() {
    RoomLeaderboardLiveOperation* week = ModalLeague::joined();
    _button->setActive(week != nullptr);
    if (!week) return;
    if (Text emblem = week->leagueSprite(); std::exchange(_shownEmblem, emblem) != emblem)
        Helpers::SetContent(_emblem.get(), emblem);
}

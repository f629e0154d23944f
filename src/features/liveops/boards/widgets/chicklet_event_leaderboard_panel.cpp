/*
 * Runs one event page as a state machine around a leaderboard operation. onStarted narrows the
 * operation's type and enters StateLoading, which picks the way on: a countdown while the
 * operation is inactive, straight to StateLoaded when a needed club is missing, or else a request
 * for the standings first. The end of the countdown and a change of club both lead back to
 * StateLoading, so that choice is made in one place. The separate _clubStateMachine only switches
 * between the board and the call to find a club.
 */
#include "features/liveops/boards/widgets/chicklet_event_leaderboard_panel.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/store/shop/open_shop.hpp"

#include "base/log/log.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/motion/move.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "features/liveops/boards/widgets/shared_leaderboard.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/modal_message.hpp"

const ClassInfo ChickletEventLeaderboardPanel::info(
    "ChickletEventLeaderboardPanel", &LiveOpsPanel1::info, makes<ChickletEventLeaderboardPanel>(),
    {field("_list", &ChickletEventLeaderboardPanel::_list),
     field("_buttonPlay", &ChickletEventLeaderboardPanel::_buttonPlay),
     field("_clubStateMachine", &ChickletEventLeaderboardPanel::_clubStateMachine),
     field("_promoImage", &ChickletEventLeaderboardPanel::_promoImage),
     field("_textActionNotInClub", &ChickletEventLeaderboardPanel::_textActionNotInClub),
     field("_textDescriptionProgression", &ChickletEventLeaderboardPanel::_textDescriptionProgression),
     field("_textDescription", &ChickletEventLeaderboardPanel::_textDescription),
     field("_startTimeNS", &ChickletEventLeaderboardPanel::_startTimeNS)},
    {method("tapAction", &ChickletEventLeaderboardPanel::tapAction),
     method("tapClub", &ChickletEventLeaderboardPanel::tapClub)});

namespace {
// A missing setting counts as no, because the pointer is tested before canAfford.
bool mayJoinClubs() {
    TabulonMLPtr requirement = Helpers::settingZML("alliance_join_req_ml");
    return requirement && requirement->canAfford();
}

// All that a table's "button_function" may name.
void runButtonFunction(std::string_view name) {
    if (name == "OpenShop") return Helpers::OpenShop();
    if (name == "OpenClub" || name == "openClub") return Helpers::OpenClub();
    Log::error("a leaderboard's button cannot \"" + std::string(name) + "\"");
}
}  // namespace

class ChickletEventLeaderboardPanel::StateLeaderboard : public MonoState {};
class ChickletEventLeaderboardPanel::StateNotInClub : public MonoState {};

class ChickletEventLeaderboardPanel::StateLoaded : public StateOf<ChickletEventLeaderboardPanel> {
    void enter() override {
        _m->_t = TickingTimer(this, 1, [this] { _m->updateTimer(); });
        _m->updateTimer();
        // A leader may take him in or throw him out meanwhile.
        Game::Me()->defaultRow()->onUpdate.add(this, [this, lacked = _m->lacksClub()](TabulonRow*) {
            // `lacked` keeps the answer from the time of entry, so other changes of the row are
            // ignored. When a player without a club is taken in, false differs from true, and
            // StateLoading then fetches the standings. In a contest that is not of clubs both are
            // false and nothing happens.
            if (_m->lacksClub() != lacked) toState<StateLoading>();
        });
        if (_m->lacksClub()) {
            _m->_clubStateMachine->toState<StateNotInClub>();
            mayJoinClubs() ? _m->_textActionNotInClub.apply({}) : _m->_buttonPlay->setActive(false);
        } else {
            _m->_clubStateMachine->toState<StateLeaderboard>();
            _m->showEmblem();
        }

        bool amongStories = Game::onShelf();
        if (amongStories) _m->_buttonPlay->setActive(false);
        TextLocalized& description = amongStories ? _m->_textDescriptionProgression : _m->_textDescription;
        if (!description.localizationsKey().empty()) description.apply({});
    }
};

class ChickletEventLeaderboardPanel::StateLoading : public StateOf<ChickletEventLeaderboardPanel> {
    void enter() override;
    void ask() {
        // Passing this state ties the request to it, so a reply that comes after the state was
        // left is dropped.
        SharedLeaderboard::FetchStandings(*_m->_roomLeaderboardOp, *this, [this](Boards::Entries standings) {
            _m->_list->show(std::move(standings));
            // Runs after a successful load with the list already filled, but not for a player who
            // lacks a club, as he skips the request.
            if (_m->_startCallback) _m->_startCallback();
            toState<StateLoaded>();
        });
    }
};

class ChickletEventLeaderboardPanel::StateNotStarted : public StateOf<ChickletEventLeaderboardPanel> {
    void enter() override {
        showTime();
        TickingTimer(this, 1, [this] {
            if (_m->_op->active())
                toState<StateLoading>();
            else
                showTime();
        });
    }
    // Counts to lateStart after the start time. The wait itself ends when active() turns true, not
    // when this text reaches zero.
    void showTime() { _m->_startTimeNS.apply({timeUntil(_m->_startTime + RoomLeaderboardLiveOperation::lateStart)}); }
};

// Stands below StateNotStarted because it enters that state, which in turn enters this one.
// Activity is tested before the club, so even a player without one sees the countdown. The club is
// tested before hasReset, so he does not wait for standings that he cannot have.
void ChickletEventLeaderboardPanel::StateLoading::enter() {
    RoomLeaderboardLiveOperation& op = *_m->_roomLeaderboardOp;
    _m->_list->clear();
    _m->showEmblem();
    if (!op.active())
        toState<StateNotStarted>();
    else if (_m->lacksClub())
        toState<StateLoaded>();
    else if (op.hasReset())
        ask();
    else
        op.onReady.add(this, [this] { ask(); });
}

void ChickletEventLeaderboardPanel::onStarted() {
    LiveOpsPanel1::onStarted();
    _roomLeaderboardOp = dynamic_cast<RoomLeaderboardLiveOperation*>(_op);
    // Thrown before StateLoading is entered, because the states and the buttons use
    // _roomLeaderboardOp without a test.
    if (!_roomLeaderboardOp) throw GameError("a leaderboard's panel needs a leaderboard's live operation");
    toState<StateLoading>();
}

// That of his league, as soon as he plays in one.
void ChickletEventLeaderboardPanel::showEmblem() {
    if (Text league = _roomLeaderboardOp->leagueSprite(); !league.empty())
        Helpers::SetContent(_promoImage.get(), league);
}

void ChickletEventLeaderboardPanel::onFocus() {
    if (_promoArea) tween::punchRotation(_promoArea, 8, 0.7, 5);
}

Text ChickletEventLeaderboardPanel::heading() const {
    // Casts _op itself, so it also answers before onStarted has set _roomLeaderboardOp. A null or
    // different operation gives the ordinary heading.
    auto* board = dynamic_cast<RoomLeaderboardLiveOperation*>(_op);
    TypeRowPtr league = board ? board->league() : nullptr;
    return league ? league->getString("name") : LiveOpsPanel1::heading();
}

bool ChickletEventLeaderboardPanel::lacksClub() const {
    return _roomLeaderboardOp->isAlliance() && !_roomLeaderboardOp->isAllianceReady();
}

void ChickletEventLeaderboardPanel::tapClub() {
    // Returns before closeCarousel, so the page stays open when there is only a warning.
    if (!Game::Me()->alliance() && !mayJoinClubs()) return ModalMessage::Make(StringLocalized("club_event_warning"));
    Helpers::OpenClub();
    closeCarousel();
}

void ChickletEventLeaderboardPanel::tapAction() {
    const TypeRowPtr& row = _roomLeaderboardOp->loRoomLeaderboard();
    if (!row) return;
    Text function = row->getString("button_function");
    // A missing club goes before the table: with "OpenShop" in the row, a player who lacks the
    // club is still sent to the clubs.
    if (lacksClub())
        Helpers::OpenClub();
    else if (function.empty() || function == "None")
        tapPreGame();
    else
        runButtonFunction(function);
    closeCarousel();
}

void ChickletEventLeaderboardPanel::closeCarousel() {
    if (_modal) _modal->close();
}

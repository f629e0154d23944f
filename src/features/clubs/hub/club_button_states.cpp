/*
 * Drives the button that leads to the clubs, in a state for a locked feature, for a player without
 * a club and for a member. StateLoading only decides which of these applies, and they go back to
 * it when the player's row changes in a way that matters to them. As a member, the button also
 * shows the progress on the card's cells and a countdown that fetches its end time from the
 * server. The current state also decides what a tap does.
 */
#include "features/clubs/hub/club_button_states.hpp"

#include <cmath>

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "common/format/numbers.hpp"
#include "common/game/session.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/text/label.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/tutorial/markers/ends_with_tutorial.hpp"
#include "framework/canvas/bring_forward.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/server_time.hpp"

using ClubButton = ClubButtonStates;

namespace {
constexpr float width = 245, widthForMembers = 340;
}

const ClassInfo ClubButton::info(
    "ClubButtonStates", &MonoStateMachine::info, makes<ClubButton>(),
    {field("_levelReq", &ClubButton::_levelReq), field("_progressText", &ClubButton::_progressText),
     field("_textTimer", &ClubButton::_textTimer), field("_timeArea", &ClubButton::_timeArea),
     field("_tutorialHighlight", &ClubButton::_tutorialHighlight),
     field("_tutorialHighlightInClub", &ClubButton::_tutorialHighlightInClub),
     field("_progressBar", &ClubButton::_progressBar), field("_layoutElement", &ClubButton::_layoutElement),
     field("_daubCounters", &ClubButton::_daubCounters), field("_lockedPopupText", &ClubButton::_lockedPopupText)},
    {method("tapMe", &ClubButton::tapMe), method("tapJoinClub", &ClubButton::tapJoinClub),
     method("setClubTutorialImage", &ClubButton::setClubTutorialImage),
     method("setClubTutorialHighlight", &ClubButton::setClubTutorialHighlight),
     method("bringForward", &ClubButton::bringForward)});

class ClubButton::StateReady : public MonoState {};
class ClubButton::StateNotReady : public MonoState {};

class ClubButton::ParentState : public StateOf<ClubButton> {
protected:
    template <class Call>
    void onPlayerChange(Call call) {
        Game::Me()->defaultRow()->onUpdate.add(this, [call](TabulonRow*) { call(); });
    }
};

class ClubButton::StateLoading : public ParentState {
public:
    // The lock is checked before the club, so a player whose feature is still locked gets the
    // locked button even if he belongs to a club.
    void enter() override {
        _m->_layoutElement->setPreferredWidth(width);
        if (!Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::ClubsId)) return (void)toState<StateLocked>();
        Game::Me()->alliance() ? (void)toState<StateInClub>() : (void)toState<StateNotInClub>();
    }
};

class ClubButton::StateInClub : public ParentState {
public:
    void enter() override {
        (*Game::Me())["club_card_cells"]->OnFrameAfterChange.add(this, [this] { _m->updateDetails(); });
        onPlayerChange([this] {
            // Goes back only when the club is gone. Unlike the two states below, this one would
            // otherwise set up its timer and listeners again at each change of the player's row.
            if (!Game::Me()->alliance()) toState<StateLoading>();
        });
        _m->_layoutElement->setPreferredWidth(widthForMembers);
        _timer = TickingTimer(this, 1, [this] { tick(); });
        // The timer first fires after a second; this call settles at once whether the time area is
        // visible, and sends the first request if no end is known.
        tick();
        _m->updateDetails();
    }
    void exit() override {
        _timer.dispose();
        // The width is given back for the states without a countdown. The check covers a layout
        // element that is already gone when the state ends.
        if (_m->_layoutElement) _m->_layoutElement->setPreferredWidth(width);
    }

private:
    // Only the time waits for the server. Between two collections there is nothing to count down to, and a server that
    // has no next one yet is not asked every second.
    void tick() {
        constexpr int32_t patience = 30;
        int32_t left = endTime - ServerTime::Now();
        _m->_timeArea->setActive(left >= 1);
        if (left >= 1) return _m->_textTimer->setText(Helpers::TimeToHuman(left, 2));
        // At first endTime and _asked are both 0, so the first tick asks without waiting. After a
        // request at 1000 the next goes out at 1030 at the earliest, and not while one is still
        // under way.
        if (ServerTime::Now() < _asked + patience || ServerRequest::IsAsked("ClubCollection")) return;
        // Noted before the request, so that the tick run by the answer finds the wait in force. An
        // answer with an end in the past would otherwise ask again immediately.
        _asked = ServerTime::Now();
        Server::ClubCollection(true, whileHere([this](const ServerRequest& reply) {
                                   endTime = static_cast<int32_t>(reply["collection"]["end_time"].integer());
                                   tick();
                               }));
    }

    int32_t endTime = 0, _asked = 0;  // when the last collection ends, and was fetched
    TickingTimer _timer;
};

class ClubButton::StateNotInClub : public ParentState {
public:
    void enter() override {
        // Joining a club is noticed here through the player's row: StateLoading looks again and
        // moves on to StateInClub.
        onPlayerChange([this] { toState<StateLoading>(); });
    }
};

class ClubButton::StateLocked : public ParentState {
public:
    void enter() override {
        onPlayerChange([this] { toState<StateLoading>(); });
        if (_m->_levelReq)
            _m->_levelReq->setText(std::to_string(Helpers::getFeatureLevelReq(Constants::FeatureUnlocks::ClubsId)));
    }
};

void ClubButton::onStarted() {
    // Without a player no state is entered here, since StateLoading reads his club straight away.
    if (Game::Me()) toState<StateLoading>();
}

void ClubButton::updateDetails() {
    TabulonRowSet* cells = (*Game::Me())["club_card_cells"];
    size_t waiting = cells->where("status", "=", "Daubed")->count();
    // Cells that are not "Open" count as progress, while only the "Daubed" ones light counters.
    // With 9 cells, 4 of them open and 2 daubed, 5 are hit: the bar stands at 5/9, the text says
    // 56, and 2 counters are ready.
    size_t hit = cells->count() - cells->where("status", "=", "Open")->count();
    // A set without cells gives 0 instead of a division by zero.
    double share = cells->count() > 0 ? static_cast<double>(hit) / static_cast<double>(cells->count()) : 0;
    _progressBar->setFillAmount(static_cast<float>(share));
    _progressText->setText(Helpers::Percent(std::to_string(std::lrint(share * 100))));
    // Counters are lit from the first on until the daubed cells run out. If there are more such
    // cells than counters, the surplus is not shown.
    for (Ref<MonoStateMachine>& counter : _daubCounters) {
        if (waiting > 0) {
            counter->toState<StateReady>();
            --waiting;
        } else {
            counter->toState<StateNotReady>();
        }
    }
}

void ClubButton::tapMe() {
    // The club is checked along with the state, which may lag behind: someone who has just joined
    // is taken to his club and not to the search.
    if (state<StateNotInClub>() && !Game::Me()->alliance()) return tapJoinClub();
    if (!state<StateLocked>()) return Helpers::OpenClub();
    constexpr int32_t clubs = Constants::FeatureUnlocks::ClubsId;
    SoundPlayer::PlaySound("effects/tap-locked");
    Text name = TypeSelect::Select("feature_unlocks", clubs)->getString("name");
    _lockedPopupText->animateScrollUpAndFade({name, std::to_string(Helpers::getFeatureLevelReq(clubs))});
}
void ClubButton::tapJoinClub() {
    MonoModal::Make("modal_alliance_search");
}

void ClubButton::setClubTutorialImage(int32_t on) {
    highlightForTutorial(*this, object(), _tutorialHighlight.get(), on == 1);
}
void ClubButton::setClubTutorialHighlight(int32_t on) {
    // Chosen at the moment of the call. If the player joins or leaves a club between switching on
    // and off, the second call gets the other highlight.
    const Ref<Object>& highlight = Game::Me()->alliance() ? _tutorialHighlightInClub : _tutorialHighlight;
    highlightForTutorial(*this, object(), highlight.get(), on == 1);
}
void ClubButton::bringForward(int32_t on) {
    // The number serves as a switch: 1 turns it on, and other values turn it off.
    Helpers::bringForward(object(), on == 1);
}

#include "services/ratings/modal_rating.hpp"

#include "common/platform/navigation.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/commands/account/profile.hpp"
#include "services/ratings/star_line.hpp"
#include "services/support/modal_support.hpp"

const ClassInfo ModalRating::info(
    "ModalRating", &MonoModalAnimated::info, makes<ModalRating>(),
    {field("_buttonClose", &ModalRating::_buttonClose), field("_stars", &ModalRating::_stars)},
    {method("tapClose", &ModalRating::tapClose), method("tapEnjoying", &ModalRating::tapEnjoying),
     method("tapNotEnjoying", &ModalRating::tapNotEnjoying), method("tapRating", &ModalRating::tapRating),
     method("tapGiveFeedback", &ModalRating::tapGiveFeedback), method("tapNoFeedback", &ModalRating::tapNoFeedback),
     method("tapShareNow", &ModalRating::tapShareNow), method("tapShareNever", &ModalRating::tapShareNever),
     method("tapShareLater", &ModalRating::tapShareLater)});

class ModalRating::ParentState : public StateOf<ModalRating> {
public:
    virtual void tapClose() { _m->close(); }
    virtual void leave() { tapClose(); }  // by the back key: not now

protected:
    virtual bool canBeClosed() const { return false; }
    void enter() override { _m->_buttonClose->setActive(canBeClosed()); }
};

class ModalRating::StateEnjoyingGame : public ParentState {
public:
    void leave() override {
        send(Answer::None);
        tapClose();
    }
};

class ModalRating::StateGiveRating : public ParentState {
public:
    void tapClose() override {
        if (_m->_stars->lit() == 0) send(Answer::Enjoying);
        _m->close();
    }

    // The stars light up first.
    void rate(int32_t stars) {
        constexpr int32_t all = 5;
        if (_m->_stars->lit() > 0) return;
        send(stars == all ? Answer::AllStars : Answer::SomeStars, stars);
        _m->_stars->light(stars, whileHere([this, stars] {
                              stars == all ? (void)toState<StateShareRating>() : (void)toState<StateGiveFeedback>();
                          }));
    }

private:
    bool canBeClosed() const override { return true; }
};

class ModalRating::StateGiveFeedback : public ParentState {};
class ModalRating::StateShareRating : public ParentState {
public:
    void leave() override { _m->tapShareLater(); }
};

class ModalRating::StateThankYou : public ParentState {
    bool canBeClosed() const override { return true; }
};

void ModalRating::Make(Step<ModalRating> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalRating>(std::move(initialization), prefabKey);
}

void ModalRating::send(Answer answer, int32_t stars) {
    ServerBase::RatingStateUpdate(static_cast<int32_t>(answer), stars);
}

void ModalRating::make() {
    MonoModalAnimated::make();
    openAt(static_cast<Answer>(Game::Me()->personal()->getInt("rating_state")));
}

void ModalRating::openAt(Answer answered) {
    switch (answered) {
        case Answer::None:
        case Answer::NotEnjoying:
            return void(toState<StateEnjoyingGame>());
        case Answer::Enjoying:
            return void(toState<StateGiveRating>());
        case Answer::AllStars:
        case Answer::Later:
            return void(toState<StateShareRating>());
        case Answer::SomeStars:
        case Answer::ToStore:
        case Answer::Never:
        case Answer::HadRated:
            return void(toState<StateThankYou>());
    }
}

void ModalRating::processInput() {
    if (closing()) return;
    if (auto* current = state<ParentState>()) current->leave();
}

void ModalRating::tapClose() {
    if (closing()) return;
    if (auto* current = state<ParentState>()) current->tapClose();
}

void ModalRating::tapEnjoying() {
    if (!state<StateEnjoyingGame>()) return;
    send(Answer::Enjoying);
    toState<StateGiveRating>();
}

void ModalRating::tapNotEnjoying() {
    if (!state<StateEnjoyingGame>()) return;
    send(Answer::NotEnjoying);
    toState<StateGiveFeedback>();
}

void ModalRating::tapRating(int32_t stars) {
    if (auto* rating = state<StateGiveRating>()) rating->rate(stars);
}

void ModalRating::tapGiveFeedback() {
    if (!state<StateGiveFeedback>() || closing()) return;
    ModalSupport::Make();
    close();
}

void ModalRating::tapNoFeedback() {
    if (state<StateGiveFeedback>()) close();
}

void ModalRating::tapShareNow() {
    if (!state<StateShareRating>() || closing()) return;
    send(Answer::ToStore);
    Helpers::OpenAppStore();
    close();
}

void ModalRating::tapShareNever() {
    if (!state<StateShareRating>() || closing()) return;
    send(Answer::Never);
    close();
}

void ModalRating::tapShareLater() {
    if (!state<StateShareRating>() || closing()) return;
    send(Answer::Later);
    close();
}

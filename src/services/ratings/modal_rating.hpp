#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class StarLine;

// Asks whether the player likes it here. Who does is asked for stars, and then to tell the store; who doesn't, what we
// should do better. Each answer goes to the server, and decides where the dialog goes on the next time.
class ModalRating : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // What the server keeps as "rating_state".
    enum class Answer { None, NotEnjoying, Enjoying, SomeStars, AllStars, ToStore, Never, Later, HadRated };

    class ParentState;
    class StateEnjoyingGame;
    class StateGiveRating;
    class StateGiveFeedback;
    class StateShareRating;
    class StateThankYou;

    static void Make(Step<ModalRating> initialization = {}, const Text& prefabKey = "modal_rating");
    static void send(Answer answer, int32_t stars = -1);
    void make() override;
    void processInput() override;

    // Each serves one state, and does nothing in the others.
    void tapClose();
    void tapEnjoying();
    void tapNotEnjoying();
    void tapRating(int32_t stars);
    void tapGiveFeedback();
    void tapNoFeedback();
    void tapShareNow();
    void tapShareNever();
    void tapShareLater();

private:
    void openAt(Answer answered);

    Ref<Object> _buttonClose;
    Ref<StarLine> _stars;
};

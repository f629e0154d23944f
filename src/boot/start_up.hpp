#pragma once

#include "base/life/event.hpp"

// What must be there before the first screen, layer by layer. The steps of a layer run side by side, in no order, and
// the next layer begins when all of them have ended. A feature registers its own beside its code:
//     const StartUp::Step step(StartUp::Layer::Mirrors, [](Action onEnd) { … });
namespace StartUp {
enum class Layer {
    Wiring,  // who listens to whom, and who answers the core's questions; nothing is known yet
    Tables,
    SignIn,
    Player,
    SessionLog,
    AdTerms,
    Terms,
    Packs,
    Services,     // online services, crash reports, attribution
    Preferences,  // notifications, consent, language, films
    Mirrors,      // with the calendar
    Catalogue,
    Friends,
    Background,  // the first screen does not wait for these
};

struct Step {
    using Body = std::function<void(Action onEnd)>;
    Step(Layer layer, Body body);
    Step(Layer layer, void (*atOnce)());
};

// Lets a feature answer one of the core's questions from the start.
template <class Question, class Answer>
struct Link : Step {
    Link() : Step(Layer::Wiring, [] { Question::template use<Answer>(); }) {}
};

void run(Action ready);
}  // namespace StartUp

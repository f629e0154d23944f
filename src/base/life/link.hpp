#pragma once

#include <memory>
#include <string>

#include "base/life/world.hpp"
#include "base/log/log.hpp"

// One question that a lower floor must put to a higher one. Its interface derives from this and says in its own bodies
// what holds when nobody knows; whoever can answer brings a subclass when the game starts, and the practice server its
// own. Asking while nobody answers is an error line.
//
//     class AdLink : public Link<AdLink> {
//     public:
//         static constexpr const char* about = "advertisements";
//         virtual bool adAvailable(int32_t placement) { return false; }
//     };
template <class Question>
class Link {
public:
    virtual ~Link() = default;

    static Question& current() {
        Answers& answers = *_answers;
        if (answers.given) return *answers.given;
        Log::error(std::string("nobody answers questions about ") + Question::about);
        return answers.nobody;
    }

    template <class Answer, class... Arguments>
    static Answer& use(Arguments&&... arguments) {
        auto made = std::make_unique<Answer>(std::forward<Arguments>(arguments)...);
        Answer& answer = *made;
        _answers->given = std::move(made);
        return answer;
    }

private:
    struct Answers {
        std::unique_ptr<Question> given;
        Question nobody;
    };
    static inline const PerWorld<Answers> _answers;
};

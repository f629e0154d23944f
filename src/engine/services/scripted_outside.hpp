#pragma once

#include <deque>
#include <vector>

#include "engine/services/outside.hpp"

// Plays all outside services by a script: for tests, and for a desktop that behaves like a phone. It writes down every
// call. What the script does not mention is answered with none.
//
//   {"ads": {"facts": {"ready": true},
//            "show": {"answer": {"shown": true}, "seconds": 2, "events": [["reward", {"amount": 1}], ["hidden",
//            {}]]}}}
//
// Events come after the answer, and carry the arguments of the call beside their own entries. An operation may
// have "facts" of its own, which hold once it has been called.
class ScriptedOutside : public Outside {
public:
    struct Call {
        std::string service, operation;
        Map arguments;
    };

    // The world's own, or none when it has a real one.
    static ScriptedOutside* current();

    void play(const Map& script);  // adds to what is there, or replaces it
    void answerNext(std::string_view service, std::string_view operation, Value answer);  // before the script's
    void setFact(std::string_view service, std::string_view name, Value value);
    void say(std::string_view service, std::string_view event, Value value = {});

    const std::vector<Call>& calls() const { return _calls; }
    std::vector<Map> calls(std::string_view service, std::string_view operation) const;  // their arguments
    void forgetCalls() { _calls.clear(); }

    Value fact(std::string_view service, std::string_view name) override;

protected:
    void begin(int id, std::string_view service, std::string_view operation, const Map& arguments) override;
    bool hasRule(std::string_view service, std::string_view operation);
    void writeDown(std::string_view service, std::string_view operation, const Map& arguments);

private:
    std::unordered_map<std::string, Map> _scripts;  // by service
    std::unordered_map<std::string, std::deque<Value>> _next;
    std::vector<Call> _calls;
};

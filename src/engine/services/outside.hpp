#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/life/event.hpp"
#include "base/value/value.hpp"

// The one door to what is neither the game, nor its server, nor its files: stores, advertisements, social networks and
// the rest of the device. The headers in the folders beside this one say what each service offers, so that a platform
// only has to bring a single bridge. Every answer comes, once, on a later frame: none when there is nothing to say.
class Outside {
public:
    using Answer = std::function<void(const Value&)>;

    static Outside& current();
    static void use(std::unique_ptr<Outside> outside);

    virtual ~Outside() = default;

    void ask(std::string_view service, std::string_view operation, const Map& arguments = {}, Answer answer = {});
    // What is known without asking; none when it is not known.
    virtual Value fact(std::string_view service, std::string_view name) = 0;
    // What a service says unasked.
    Event<const Value&>& event(std::string_view service, std::string_view name);

protected:
    // The bridge carries the question out, and finishes it, perhaps at once.
    virtual void begin(int id, std::string_view service, std::string_view operation, const Map& arguments) = 0;
    void finish(int id, Value answer, double seconds = 0);
    void raise(std::string_view service, std::string_view name, Value value, double seconds = 0);

private:
    int _last = 0;
    std::unordered_map<int, Answer> _waiting;
    std::unordered_map<std::string, Event<const Value&>> _events;
};

// One service by its name: what the headers of the services are made with.
class OutsideService {
public:
    constexpr explicit OutsideService(std::string_view name) : _name(name) {}

    void ask(std::string_view operation, const Map& arguments = {}, Outside::Answer answer = {}) const {
        Outside::current().ask(_name, operation, arguments, std::move(answer));
    }
    Value fact(std::string_view name) const { return Outside::current().fact(_name, name); }
    Event<const Value&>& event(std::string_view name) const { return Outside::current().event(_name, name); }

private:
    std::string_view _name;
};

#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/geometry/vec2.hpp"
#include "base/value/value.hpp"

class Graphic;
class Label;
class Object;
class Selectable;
class SharedInventory;

// What a player sees at this moment, and what he would find wrong with it. What lies behind the veil of a dialog, is
// faded out or has no size is not seen.
class Sight {
public:
    // In units of the design, 1920 x 1080, after all scaling.
    static constexpr float readingSize = 18;

    // As authored, texts still wait for their values, and things for their places.
    enum class Showing { InPlay, AsAuthored };
    explicit Sight(Showing showing = Showing::InPlay);

    // Also those that must be scrolled to; the topmost first.
    std::vector<Label*> labels() const;
    static std::string textOf(Label& label);
    static std::string withoutMarkup(std::string_view text);

    // One line each, with the object's path.
    std::vector<std::string> faultsOfLabels() const;
    std::vector<std::string> faultsOfButtons() const;
    std::vector<std::string> faultsOfPopUps() const;
    std::vector<std::string> faultsOfRound() const;  // it goes on where he cannot see it
    // `stored` gives the rows of one of the player's sets as the server has them.
    std::vector<std::string> faultsOfCounters(const std::function<Map(std::string_view rowSet)>& stored) const;

private:
    bool sees(const Object& object) const;
    std::string faultOf(Selectable& button) const;

    Showing _showing;
    Rect _screen, _safe;
    std::vector<Graphic*> _seen;  // from back to front
};

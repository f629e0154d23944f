#pragma once

class Object;

// On a screen's object: takes over the points of a contest that the player has won, until the screen lets them fly to
// that contest.
class ITokenKeeper {
public:
    virtual ~ITokenKeeper() = default;
    virtual void keepTournamentToken(Object& token) = 0;
};

#pragma once

#include "framework/pools/mono_poolable.hpp"

class Image;
class PopcornAnimation;
class SharedClubPointsPop;

// A member whose card a called ball has hit: his picture pops up and fades.
class SharedClubCallHit : public MonoPoolable {
    REGISTERED_CLASS
public:
    static SharedClubCallHit* Make(const Text& who);  // a user id
    void make(const Text& who);

private:
    // Authored.
    Ref<Image> _image;
    Ref<PopcornAnimation> _popcorn;
};

// The points that a hit brings the club pop up in the same way.
class SharedClubPointsPop : public MonoPoolable {
    REGISTERED_CLASS
public:
    static SharedClubPointsPop* Make();
    void make();

private:
    Ref<PopcornAnimation> _popcorn;  // authored
};

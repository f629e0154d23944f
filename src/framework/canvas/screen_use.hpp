#pragma once

#include <vector>

#include "base/geometry/vec2.hpp"

class Graphic;
class Object;

// What of the screen is in use at this moment: buttons, words and faces. Whatever comes up by itself asks here where it
// may stand, since it cannot know what is open:
//
//     Rect wish = purse.worldRect(), free = ScreenUse(purse).freePlace(wish);
//     purse.setWorldPosition(purse.worldPosition() + free.position() - wish.position());
class ScreenUse {
public:
    explicit ScreenUse(const Object& popUp);  // what belongs to it does not count

    // An area of this size that covers nothing, as near to the wish as there is one, but rather on open ground close by
    // than on a panel; else where it covers least. What may shrink to `leastScale` does so where a smaller one
    // finds that, or covers less than half as much.
    Rect freePlace(const Rect& wish, float leastScale = 1) const;
    // How much something would cover if it lay there: the share of each button, word and face, in all.
    float coverage(const Rect& area) const;
    // The buttons that a finger would miss if something lay there.
    std::vector<const Object*> buttonsUnder(const Rect& area) const;

    // What a player sees, from back to front: in front of the last veil, and not faded out.
    static std::vector<Graphic*> shown();

private:
    struct Use {
        Rect area;
        const Object* button;  // none for words and faces
    };
    Rect placeFor(const Rect& wish) const;
    bool isFree(const Rect& area) const;
    float onPanel(const Rect& area) const;  // how much of it would lie there
    Rect withPlate(const Rect& words, const std::vector<Rect>& below);
    void add(const Rect& area, const Object* button);

    std::vector<Use> _uses;
    std::vector<Rect> _panels;  // may be covered, if nothing else is free
};

/*
 * Reckons how long the shelf is, how much is seen of what stands on it, and how its bird moves.
 * booksOnEachSide derives from the width how many books fit beside the middle one. onStarted
 * lengthens the board by it once, and visibilityAt asks it anew each time, for the books as for
 * both ends.
 */
#include "lobby/hub/shared_progression_lobby_book_shelf.hpp"

#include "common/templates/templates.hpp"
#include "engine/input/pointers.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/puppet/puppet.hpp"
#include "framework/canvas/transform_extensions.hpp"

using Shelf = SharedProgressionLobbyBookShelf;

const ClassInfo Shelf::info("SharedProgressionLobbyBookShelf", &MonoStateMachine::info, makes<Shelf>(),
                            {field("_touchLayer", &Shelf::_touchLayer), field("_board", &Shelf::_board),
                             field("_row", &Shelf::_row), field("_before", &Shelf::_before),
                             field("_after", &Shelf::_after), field("_bird", &Shelf::_bird),
                             field("_chickletWidth", &Shelf::_chickletWidth),
                             field("_columnWidth", &Shelf::_columnWidth)},
                            {method("make", &Shelf::make)});

Shelf* Shelf::Make() {
    return Helpers::Create<Shelf>("shared/sharedProgressionLobbyBookShelf");
}

void Shelf::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::BottomMost);
    // The authored board already serves one book on each side. Two on each side add 482 * 2 = 964.
    _board->setWidth(_board->width() + _chickletWidth * 2 * static_cast<float>(booksOnEachSide() - 1));
}

int Shelf::booksOnEachSide() const {
    // A width of 3000 leaves 3000 - 460 - 482 = 2058, which holds two pairs of 964. Narrow screens
    // still get one.
    float room = object().width() - 2 * _columnWidth - _chickletWidth;
    return std::max(1, static_cast<int>(room / (2 * _chickletWidth)));
}

float Shelf::visibilityAt(float distance) const {
    constexpr float whole = 40, fading = 180;
    // With one book on each side, all is seen up to 482 + 40 = 522, half at 612 and nothing from
    // 702 on.
    float beyond = std::abs(distance) - _chickletWidth * static_cast<float>(booksOnEachSide()) - whole;
    return std::clamp(1 - beyond / fading, 0.f, 1.f);
}

void Shelf::placeEnds(float before, float after) {
    for (auto [end, x] : {std::pair{_before.get(), before}, {_after.get(), after}}) {
        end->setAnchoredPosition({x, end->anchoredPosition().y});
        end->get<CanvasGroup>()->setAlpha(visibilityAt(x));
        end->setActive(visibilityAt(x) > 0);
    }
}

bool Shelf::withinReach() const {
    std::vector<Object*> there = Pointers::objectsAt(_touchLayer->worldRect().centre());
    // The foremost object at the centre decides: a dialog on top is not below the shelf and makes
    // this false.
    return !there.empty() && there.front()->isBelow(&object());
}

void Shelf::slideIn(int from) {
    tween::moveXTo(_row, 0, 0.4).from(static_cast<float>(from) * 180).ease(Ease::OutCubic);
    tween::fadeTo(_row, 1, 0.25).from(0.f);
}

void Shelf::setBirdFlying(bool flying) {
    // Called with every movement of the shelf, so an unchanged state must return or the animation
    // would start over each time.
    if (std::exchange(_birdFlies, flying) == flying) return;
    _bird->play(flying ? "excite" : "idle", true);
    // Otherwise a rise and a fall could pull at the same height.
    _birdMotion.kill();
    _birdMotion = tween::moveYTo(_bird->object(), flying ? 20 : 0, 0.2);
}

#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;
class MLDisplay;

// One page of the book: up to four puzzles of one group. The group's last page has its reward.
struct PuzzlePage {
    static constexpr size_t most = 4;

    TypeRowPtr group;
    int32_t index = 0;  // within its group
    std::vector<TypeRowPtr> puzzles = {};
    TabulonMLPtr reward = {};

    size_t count() const { return puzzles.size(); }
    static std::vector<PuzzlePage> all();  // as the book has them
};

// One side of the open book: the group's name, its puzzles, and what all of them together pay.
class PuzzleBookSide : public Component {
    REGISTERED_CLASS
public:
    void show(const PuzzlePage* page);  // none: there is nothing yet

private:
    // Authored.
    std::vector<Ref<Object>> _rows;  // of pictures
    Ref<Object> _noData;
    Ref<MLDisplay> _reward;
    Ref<Label> _groupName;
};

// The book of all puzzles, two pages at a time: finished pictures in colour, the others as outlines.
class ModalPuzzleBook : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make();
    void make() override;

    void tapPageLeft() { turn(-2); }
    void tapPageRight() { turn(2); }
    TypeRowPtr groupTypeOfSide(int32_t side) const;  // 0 left, 1 right; or none

private:
    const PuzzlePage* pageOfSide(size_t side) const;
    void turn(int32_t pages);
    void populate();

    // Authored.
    std::vector<Ref<PuzzleBookSide>> _sides;
    Ref<Object> _leftButton, _rightButton;

    std::vector<PuzzlePage> _pages;
    size_t _pageIndex = 0;  // the left one's
};

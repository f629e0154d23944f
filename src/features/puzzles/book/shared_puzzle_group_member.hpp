#pragma once

#include "data/types/type_row.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class Label;

// A puzzle in the book: its picture with name and count once the player has finished it, an outline before that, and a
// question mark while it cannot be had. Its own prize may still wait when that of its page is claimed, which is
// complete by then. A tap shows a finished picture large.
class SharedPuzzleGroupMember : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedPuzzleGroupMember* Make(const TypeRowPtr& member);
    void tapZoomPuzzle();

    class StateLoading;
    class StateLoaded;

private:
    void init(const TypeRowPtr& member);

    // Authored.
    Ref<Image> _foreground;
    Ref<Object> _frame, _outline;
    Ref<Label> _count, _name;

    TypeRowPtr _member;
    int32_t _finished = 0;
};

// One finished picture, as large as fits.
class ModalEnlargedPuzzle : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(const TypeRowPtr& puzzle);
    void tapClose() { close(); }

private:
    // Authored.
    Ref<Image> _picture;
    Ref<Label> _title;
};

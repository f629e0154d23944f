#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/draw/sprite.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class MLDisplay;
class ScratchCardGameBase;
class ScratchSurface;

// One field of a scratch card: wax over a picture, or over a letter with its prize. When enough of the wax is gone the
// rest flakes off, and a field that belongs to the win lights up.
class ScratchTile : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(ScratchCardGameBase& card, const SpritePtr& picture, bool wins);
    void init(ScratchCardGameBase& card, const Text& letter, const TypeRowPtr& prize, bool wins);

    bool isWinner() const { return _isWinner; }
    bool isClear() const { return _isClear; }
    void clearWax();   // all that is left
    void celebrate();  // the whole card is open

private:
    void init(ScratchCardGameBase& card, bool wins);
    void rubbed(float gone);

    // Authored.
    Ref<ScratchSurface> _scratch;
    Ref<Object> _body;               // pulses
    Ref<Object> _winningBackground;  // below what it shows, once it has won
    Ref<Image> _item;
    Ref<Label> _number;
    Ref<MLDisplay> _amount;
    SoundClipPtr _success;

    Ref<ScratchCardGameBase> _scratchCard;
    bool _isWinner = false, _isClear = false;
};

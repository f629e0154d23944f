#pragma once

#include "data/live/row.hpp"
#include "data/user/puzzle_pieces.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class Mask;
class RawImage;
class SharedPuzzle;
class Texture;

// A puzzle's picture in its frame: what was found in colour, the gaps as a dusky outline. It is loaded when both the
// picture and the mask are there, or when the picture cannot be had. All panels of one puzzle share their mask.
class SharedPuzzleOnly : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateLoading;
    class StateLoaded;

    void createPuzzle(int32_t type, SharedPuzzle& panel);
    bool loaded() const;

    bool attachPiece(int32_t row, int32_t column);  // false when it lies there already
    // The picture for its way into the book, in front of everything. Whoever takes it destroys it.
    Object& claimPuzzleAnimReady();

    struct MaskCache {
        int32_t typeId = 0;
        PuzzlePieces found;
        std::shared_ptr<Texture> texture;
    };
    static inline const PerWorld<MaskCache> TextureMaskCache;

private:
    void loadPicture();
    void showPictures();
    void buildMask();
    void endThread();

    // Authored.
    Ref<Image> _silhouette, _foreground, _turnInPicture;
    Ref<RawImage> _maskImage;
    Ref<Object> _turnIn;
    std::vector<Ref<Object>> _overlay;  // the cuts, which a finished picture has not

    Ref<SharedPuzzle> _panel;
    TypeRowPtr _type;
    PuzzlePieces _found;
    int _threads = 0;  // what is still being loaded
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/draw/image.hpp"
#include "features/clubs/card/active_club_card_cell.hpp"
#include "framework/core/promise.hpp"

// The picture of a keepsake on its way through the air, above all else.
class SharedCollectionItem : public Component {
    REGISTERED_CLASS
public:
    static SharedCollectionItem* Make(const Value& picture);
    SharedCollectionItem* make(const Value& picture);
    void kill() { object().destroy(); }

private:
    Ref<Image> _image;  // authored
};

// Cheers for a full card of the club by itself, on any screen that shows one: its daubs fly into the middle, and the
// keepsake that they have won flies to its place. Making one does it all, and nobody keeps it. The callback comes once.
class BingoClubCallBingo {
public:
    BingoClubCallBingo(Action callback, int32_t pick, SoundClipPtr bingoSound, SoundClipPtr pageFlip);

private:
    struct Course;
};

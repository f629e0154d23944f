#pragma once

#include "data/types/type_row.hpp"
#include "engine/scene/component.hpp"

class CanvasGroup;
class Image;
class SharedDaub;

// A dauber on a display: its moving mark, or its picture when only that is wanted, and always for the first one, which
// everybody has.
class DauberView : public Component {
    REGISTERED_CLASS
public:
    void show(const TypeRowPtr& dauber);
    void showPicture(const TypeRowPtr& dauber);
    bool moves() const { return bool(_daub); }

private:
    void clear();

    // Authored.
    bool spriteOnly = false;
    Ref<Object> _daubArea;
    Ref<Image> _plainDauber;  // with a canvas group

    Ref<SharedDaub> _daub;
};

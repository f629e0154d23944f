#pragma once

#include "engine/scene/object.hpp"
#include "engine/template/template.hpp"

// Lists of what there is, for the developer menu and its panels: each fills its object with one item for every picture,
// clip or sound that it finds, so that a new one appears by itself.
class GalleryPart : public Component {
    REGISTERED_CLASS
protected:
    void onStarted() override { fill(); }
    virtual void fill() = 0;
    Object& addItem(const Text& title);

private:
    TemplateRef _item;  // with an object "title" for its name
};

// The pictures of one folder of the atlas.
class GalleryPictures : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;

private:
    std::string _folder;
};

// A button for each clip that a puppet can play.
class GalleryClips : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;

private:
    Ref<Object> _puppet;
};

// A button for each particle effect, which then fills the stage in place of the one before.
class GalleryEffects : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;

private:
    Ref<Object> _stage;
};

// A button for each sound of a folder; music replaces what played before.
class GallerySounds : public GalleryPart {
    REGISTERED_CLASS
protected:
    void fill() override;

private:
    std::string _folder;
    bool _music = false;
};

// Any object that tilts, turns and pulses, to see the drawing follow.
class GalleryMover : public Component {
    REGISTERED_CLASS
protected:
    void onStarted() override;
};

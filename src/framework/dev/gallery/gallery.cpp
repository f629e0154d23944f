/*
 * Fills panels with one item for each picture, clip, effect or sound that is found when the panel
 * starts. Each `fill` searches its own source, such as the atlas, a puppet's clips or a resource
 * folder, and passes a short title to `addItem`, which copies the item template under the
 * component's object. Tap handlers keep their own copies of names and references, and check the
 * references when tapped, since a puppet or stage may be gone by then. `GalleryMover` stands apart
 * and only runs a looping motion.
 */
#include "framework/dev/gallery/gallery.hpp"

#include "base/life/world.hpp"
#include "engine/draw/image.hpp"
#include "engine/files/file_name.hpp"
#include "engine/files/files.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/particles/particles.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/sound/sound.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"

// It has no maker because `fill` is pure virtual; the concrete galleries name this info as their
// parent.
const ClassInfo GalleryPart::info("GalleryPart", &Component::info, nullptr, {field("_item", &GalleryPart::_item)});
const ClassInfo GalleryPictures::info("GalleryPictures", &GalleryPart::info, makes<GalleryPictures>(),
                                      {field("_folder", &GalleryPictures::_folder)});
const ClassInfo GalleryClips::info("GalleryClips", &GalleryPart::info, makes<GalleryClips>(),
                                   {field("_puppet", &GalleryClips::_puppet)});
const ClassInfo GalleryEffects::info("GalleryEffects", &GalleryPart::info, makes<GalleryEffects>(),
                                     {field("_stage", &GalleryEffects::_stage)});
const ClassInfo GallerySounds::info("GallerySounds", &GalleryPart::info, makes<GallerySounds>(),
                                    {field("_folder", &GallerySounds::_folder),
                                     field("_music", &GallerySounds::_music)});
const ClassInfo GalleryMover::info("GalleryMover", &Component::info, makes<GalleryMover>());

// A template without a "title" label still gives an item, just without a text. A missing template
// throws, as there is nothing to copy.
Object& GalleryPart::addItem(const Text& title) {
    auto item = _item.get();
    if (!item) throw GameError("no item template");
    Object& made = item->copy(&object());
    if (Object* label = made.child("title"); label && label->get<Label>()) label->get<Label>()->setText(title);
    return made;
}

void GalleryPictures::fill() {
    Value atlas = Files::readJson(Files::resources(), "art/atlas.json");
    const Map* pictures = atlas["pictures"].ifMap();
    if (!pictures) return;
    for (auto& [name, place] : *pictures) {
        // The slash keeps out folders that merely begin alike: for "icons", the name "icons/ink"
        // passes and is titled "ink", while "icons_big/ink" does not. The image below still needs
        // the full name.
        if (!name.view().starts_with(_folder + "/")) continue;
        Object& item = addItem(name.view().substr(_folder.size() + 1));
        if (Object* picture = item.child("picture")) picture->get<Image>()->setPicture(name);
    }
}

void GalleryClips::fill() {
    auto* puppet = _puppet ? _puppet->get<Puppet>() : nullptr;
    if (!puppet || !puppet->kind()) return;
    for (const auto& clip : puppet->kind()->clips) {
        Text name = clip.name;
        // "idle" is queued behind the clip, so the puppet goes on to it after the clip that was
        // tapped.
        addItem(name).get<Button>()->onTap.add([who = Ref<Puppet>(puppet), name] {
            if (!who) return;
            who->play(name);
            who->queue("idle", true);
        });
    }
}

void GalleryEffects::fill() {
    for (const std::string& file : Files::resources().list("particles")) {
        Text name = FileName::stem(file);
        addItem(name).get<Button>()->onTap.add([stage = _stage, name] {
            if (!stage) return;
            // The stage is emptied first, so tapping again restarts an effect instead of laying a
            // second one over it.
            stage->destroyChildren();
            Object& effect = Object::make(name, stage.get());
            effect.stretch();
            effect.add<Particles>().setEffect(name);
        });
    }
}

void GallerySounds::fill() {
    for (std::string file : Files::resources().list("sound/" + _folder)) {
        if (!file.ends_with(".ogg")) continue;
        // Takes the part from the last slash up to the last dot: with the folder "ui",
        // "sound/ui/click.ogg" gives "/click" and so the name "ui/click". The title then drops the
        // folder and its slash, leaving "click".
        std::string name = _folder + file.substr(file.rfind('/'), file.rfind('.') - file.rfind('/'));
        addItem(name.substr(_folder.size() + 1)).get<Button>()->onTap.add([name, music = _music] {
            // One for all music buttons of a world, even those of different panels, so whichever
            // is tapped fades out the piece that any other started. Plain sounds return before
            // they touch it and may overlap.
            static PerWorld<Ref<SoundSource>> playing;
            if (!music) return void(Sound::current().play(name));
            if (*playing) (*playing)->fadeOut(0.5);
            SoundOptions options;
            options.loop = true;
            options.group = "music";
            *playing = Sound::current().play(name, options);
        });
    }
}

// Both parts take 4: the turn in one go, the scaling as 2 down to 0.8 and 2 back up. Each round
// therefore ends at the angle and size it began with, and the next one follows without a jump.
void GalleryMover::onStarted() {
    Sequence(&object())
        .append(tween::turnBy(object(), 360, 4).ease(Ease::InOutSine))
        .join(tween::scaleTo(object(), object().scale() * 0.8f, 2).loops(2, Loop::Yoyo))
        .loops(-1);
}

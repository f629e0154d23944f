/*
 * Flies the daubs of the club card to the object named "free", then the won keepsake from there to
 * its slot. The constructor starts one flight per cell, each a little later than the one before,
 * and the last to arrive sets off flyKeepsake(). What the later steps need lies in a Course that
 * their callbacks hold by shared pointer, so it outlives the BingoClubCallBingo itself.
 */
#include "features/clubs/balls/bingo_club_call_bingo.hpp"

#include <memory>

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/root/game.hpp"

const ClassInfo SharedCollectionItem::info("SharedCollectionItem", &Component::info, makes<SharedCollectionItem>(),
                                           {field("_image", &SharedCollectionItem::_image)},
                                           {method("kill", &SharedCollectionItem::kill)});

SharedCollectionItem* SharedCollectionItem::Make(const Value& picture) {
    auto* item = Helpers::Create<SharedCollectionItem>("shared/sharedCollectionItem");
    return item ? item->make(picture) : nullptr;
}
SharedCollectionItem* SharedCollectionItem::make(const Value& picture) {
    Helpers::SetContent(_image.get(), picture);
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    return this;
}

// What its steps share; each of them holds it.
struct BingoClubCallBingo::Course {
    Promise callback;
    TypeRowPtr won;
    Ref<Object> middle;
    SoundClipPtr bingoSound;

    // The place is 1 plus the number of items in the same collection with a smaller id: of ids 11,
    // 12 and 14, winning 14 gives "slot3". It needs won to be set, which flyKeepsake() checks
    // first.
    Text slotName() const {
        int place = 1;
        for (TypeRow& other : TypeSelect::Select("club_collection_items"))
            place += other.getInt("collection") == won->getInt("collection") && other.id() < won->id();
        return "slot" + std::to_string(place);
    }

    void flyKeepsake(const std::shared_ptr<Course>& self) const {
        // Without a won item, its slot on the screen or the middle, no keepsake flies.
        Object* slot = won ? Scene::current().find(slotName().view()) : nullptr;
        auto* item = slot && middle ? SharedCollectionItem::Make(won->getRaw("sprite")) : nullptr;
        if (!item) return;
        Object& art = item->object();
        art.setWorldPosition(middle->worldPosition());
        art.setScale(0);
        Sequence(item)
            .append(tween::scaleTo(art, 1, 0.5).ease(Ease::OutBack))
            .append(tween::moveWorldTo(art, slot->worldPosition(), 0.5).ease(Ease::InOutCubic))
            .call([self, place = Ref(slot)] {
                // Reached after 0.5 + 0.5, when the keepsake lies on its slot. The slot may have
                // gone by then, hence the Ref; if it is still there, it must have a first child.
                SoundPlayer::PlaySoundClip(self->bingoSound);
                auto* picture = place ? place->childAt(0)->getBelow<Image>() : nullptr;
                if (picture) picture->setColour(Colour::white);
            })
            .append(tween::scaleTo(art, 1.25f, 0.25))
            .append(tween::scaleTo(art, 0.85f, 0.15))
            .append(tween::scaleTo(art, 0, 0.5))
            .call([self, item] {
                self->callback();
                item->kill();
            });
    }
};

BingoClubCallBingo::BingoClubCallBingo(Action callback, int32_t pick, SoundClipPtr bingoSound, SoundClipPtr pageFlip) {
    constexpr double apart = 0.1;
    auto course =
        std::make_shared<Course>(Course{Promise(std::move(callback)), TypeSelect::Select("club_collection_items", pick),
                                        Scene::current().find("free"), std::move(bingoSound)});
    std::vector<ActiveClubCardCell*> cells = Scene::current().findComponents<ActiveClubCardCell>();
    for (size_t i = 0; i < cells.size() && course->middle; ++i) {
        Object* mark = cells[i]->daubArt();
        Object* home = mark->parent();
        // Read before the mark changes layer, since the end of its flight puts it back with these.
        Vec2 place = mark->anchoredPosition(), size = mark->scale();
        double offset = apart * static_cast<double>(i);
        Game::DelayedCallback([pageFlip] { SoundPlayer::PlaySoundClip(pageFlip); }, offset);
        TransformExtensions::SetCanvasLayer(*mark, CanvasManager::Layer::TopMost, Placement::KeepWorld);
        Sequence flight(mark);
        // Cell 3 sets off at 0.3 and arrives at 1.05. As each flight to the middle takes the same
        // 0.75, the last cell is also the last to arrive, and so the one to launch the keepsake.
        flight.wait(offset).append(tween::moveWorldTo(mark, course->middle->worldPosition(), 0.75));
        if (i + 1 == cells.size()) flight.call([course] { course->flyKeepsake(course); });
        flight.append(tween::scaleTo(mark, 0, 1)).call([mark, place, size, back = Ref(home)] {
            // With its old parent gone, the mark has nowhere to return to.
            if (!back) return mark->destroy();
            mark->setParent(back.get());
            mark->setAnchoredPosition(place);
            mark->setScale(size);
            mark->setActive(false);
        });
    }
}

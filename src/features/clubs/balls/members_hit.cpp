/*
 * Plays what happens when a called ball gets to the members' button, namely stars, a sound, a
 * flash and a pop-up with points for each entry in the list of hits.
 */
#include "features/clubs/balls/members_hit.hpp"

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "engine/scene/scene.hpp"
#include "features/clubs/balls/shared_club_call_hit.hpp"
#include "fx/decor/pops.hpp"
#include "fx/skeleton/sprite_flash_effect.hpp"

void MembersHit::flash() {
    Object* members = Scene::current().find("buttonMembers/members");
    if (auto* flash = members ? members->get<SpriteFlashEffect>() : nullptr) flash->Flash();
}

void MembersHit::show(const Value& hits, Object* content, const SoundClipPtr& sound) {
    constexpr int stars = 7;
    // Stars start at the button and keep their place on the screen when moved to content; without
    // content they stay under the button.
    if (Object* button = Scene::current().find("buttonMembers"))
        for (int i = 0; i < stars; ++i)
            if (auto* star = SharedStarParticle::Make(button); star && content)
                star->object().setParent(content, Placement::KeepWorld);
    SoundPlayer::PlaySoundClip(sound);
    flash();
    for (size_t i = 0; hits.ifList() && i < hits.ifList()->size(); ++i) {
        SharedClubCallHit::Make(Convert::text(hits[i]));
        SharedClubPointsPop::Make();
    }
}

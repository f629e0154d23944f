#include "features/progression/mascot/quip_motion.hpp"

#include "common/localization/game_texts.hpp"
#include "engine/puppet/puppet.hpp"
#include "fx/skeleton/moods.hpp"

Text QuipMotion::clipOf(const Text& key) {
    const Value* text = GameTexts::all().find(key);
    Text clip = text ? clipOfMood(Text((*text)["mood"].text())) : Text();
    return clip.empty() ? Text("talk") : clip;
}

void QuipMotion::play(Puppet* puppet, const Text& key) {
    if (!puppet) return;
    for (const Text& clip : {clipOf(key), Text("talk")})
        if (puppet->has(clip)) return puppet->playOnce(clip);
}

/*
 * Walks the table of moods and clips from the front, so the first entry with the asked name
 * decides.
 */
#include "fx/skeleton/moods.hpp"

#include "base/log/log.hpp"
#include "common/settings/constants.hpp"

Text clipOfMood(const Text& mood) {
    if (mood.empty() || mood == "None") return {};
    for (auto& [name, clip] : Constants::CharacterAnimation::characterAnimation)
        if (mood == name) return Text(clip);
    Log::missing("mood", mood);
    return {};
}

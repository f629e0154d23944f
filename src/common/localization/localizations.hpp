#pragma once

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "base/value/value.hpp"

// The player's language, and the texts of the table "localizations_2" in it. Whoever wants a text makes a
// StringLocalized; this is for those who start the game, change the language, or have texts of their own in several.
// Until the table is there, and for what it lacks, the texts that came with the game are shown.
namespace Localizations2 {
inline const PerWorld<Event<>> OnInitialized;
inline const PerWorld<Event<int32_t>> OnLanguageChanged;  // the language's id, when its texts are there

// At the start. Always calls back, in English when the player's language cannot be had.
void Initialize(Action callback);
bool Initialized();

// Asks the server to change the player's language; then come its texts and content packs, and the callback.
void SetLanguage(int32_t id, Action callback, Action onLangNotAvailable = {});
void SetLanguageAutoDetect(Action callback);
// For another player who reads on here. Calls back when the texts and packs of his language are there.
void FollowPlayer(Action callback);
int32_t AutoDetectLanguage();  // what the device suggests, as a row of "languages"
Text DeviceLanguageCode();     // "en" when the device speaks none that is known

int32_t MyLanguage();  // 1 when the player has none
Text MyLanguageCode();
Text ShownLanguageCode();  // before he is known: the one that was shown last, or the device's

void UpdateLocalizationMap();
const Text* Find(const Text& key);  // none when there is no such text
Text Get(const Text& key);          // "" when there is none
// "button_play". Other words may stand in a key's place, and are then shown as they are.
bool LooksLikeKey(std::string_view text);

// Words of durations, with the English ones in reserve.
Text textTimeDay();
Text textTimeDays();
Text textTimeHour();
Text textTimeHours();
Text textTimeMinute();
Text textTimeMinutes();
Text textTimeSecond();
Text textTimeSeconds();
}  // namespace Localizations2

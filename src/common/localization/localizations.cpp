#include "common/localization/localizations.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/localization/game_texts.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/platform/profile.hpp"
#include "net/commands/account/session.hpp"

namespace {
// Kept on the device, for what is said before the server has answered.
constexpr std::string_view lastLanguage = "last_language";

struct State {
    std::unordered_map<Text, Text> texts;
    Text code = Settings::current().text(lastLanguage, Localizations2::DeviceLanguageCode());  // of the texts
    bool initialized = false;
};
PerWorld<State> state;

TypeRow* language(std::string_view column, std::string_view value) {
    TypeTable* languages = TypeSelect::Singleton().find("languages");
    return languages ? languages->firstWhere(column, value) : nullptr;
}
TypeRow* myLanguage() {
    User* player = Game::PreferredMe();
    return player ? language("code", Convert::text(player->val("lang"))) : nullptr;
}
bool active(const TypeRow* language) {
    return language && language->getInt("active") != 0;
}

Text word(const char* key, const char* english) {
    const Text* text = Localizations2::Find(key);
    return text ? *text : Text(english);
}

// The first row tells whether the table has the language at all.
void fill(const Text& code) {
    State& now = *state;
    now.code = code;
    Settings::current().set(lastLanguage, code.string());
    TypeTablePtr table = TypeSelect::Select("localizations_2");
    TypeRowPtr first = table ? table->first() : nullptr;
    bool known = first && first->hasColumn(code);
    for (TypeRow& row : table)
        now.texts[row.getString("key")] = row.getString(known && row.hasColumn(code) ? code.view() : "en");
    Format::writeLike(word("localizations_number", "1,234.5").view());
}

void showMyLanguage(Action callback) {
    using namespace Localizations2;
    UpdateLocalizationMap();
    AssetBundleLoader::LoadForLanguage(MyLanguageCode(), [callback = std::move(callback)] {
        if (callback) callback();
        (*OnLanguageChanged)(MyLanguage());
    });
}
}  // namespace

namespace Localizations2 {
void Initialize(Action callback) {
    if (state->initialized) return callback();
    auto finish = [callback] {
        (*OnInitialized)();
        callback();
    };
    if (!TypeSelect::Exists("localizations_2")) return finish();

    auto begin = [finish](const Text& code) {
        fill(code);
        state->initialized = true;
        AssetBundleLoader::LoadForLanguage(code, finish);
    };
    if (active(myLanguage())) return begin(MyLanguageCode());
    auto changed = [finish] {
        state->initialized = true;
        finish();
    };
    SetLanguage(AutoDetectLanguage(), changed, [begin] { begin("en"); });
}

bool Initialized() {
    return state->initialized;
}

void SetLanguage(int32_t id, Action callback, Action onLangNotAvailable) {
    TypeRowPtr row = TypeSelect::Select("languages", id);
    if (!active(row.get())) {
        Helpers::Log("Language id code " + std::to_string(id) + (row ? " is not active" : " is not valid"));
        if (onLangNotAvailable) onLangNotAvailable();
        return;
    }
    ServerBase::LangSet(row->getString("code"), [=](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) {
            if (onLangNotAvailable) onLangNotAvailable();
            return;
        }
        showMyLanguage(callback);
    });
}

void FollowPlayer(Action callback) {
    bool same = !state->initialized || !active(myLanguage()) || MyLanguageCode() == ShownLanguageCode();
    same ? callback() : showMyLanguage(std::move(callback));
}

void SetLanguageAutoDetect(Action callback) {
    SetLanguage(AutoDetectLanguage(), std::move(callback));
}

int32_t AutoDetectLanguage() {
    TypeRow* row = language("code", DeviceLanguageCode());
    if (!active(row)) row = language("code", "en");
    return row ? row->id() : 1;
}

Text DeviceLanguageCode() {
    return PlatformProfile::current().languageCode();
}

int32_t MyLanguage() {
    TypeRow* row = myLanguage();
    return row ? row->id() : 1;
}

Text MyLanguageCode() {
    if (!TypeDataLoader::LoadComplete()) return "en";
    TypeRowPtr row = TypeSelect::Select("languages", MyLanguage());
    return row ? row->getString("code") : Text("en");
}

Text ShownLanguageCode() {
    return state->code;
}

void UpdateLocalizationMap() {
    fill(MyLanguageCode());
}

const Text* Find(const Text& key) {
    const State& now = *state;
    if (auto found = now.texts.find(key); found != now.texts.end()) return &found->second;
    const Value& own = GameTexts::all()[key];
    const Text* mine = own[now.code.view()].ifText();
    return mine ? mine : own["en"].ifText();
}

Text Get(const Text& key) {
    const Text* text = Find(key);
    return text ? *text : Text();
}

bool LooksLikeKey(std::string_view text) {
    auto small = [](char c) { return c >= 'a' && c <= 'z'; };
    auto inKey = [&](char c) { return small(c) || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_'; };
    return text.find('_') != text.npos && small(text[0]) && std::ranges::all_of(text, inKey);
}

Text textTimeDay() {
    return word("localizations_time_day", "day");
}
Text textTimeDays() {
    return word("localizations_time_days", "days");
}
Text textTimeHour() {
    return word("localizations_time_hour", "hour");
}
Text textTimeHours() {
    return word("localizations_time_hours", "hours");
}
Text textTimeMinute() {
    return word("localizations_time_minute", "minute");
}
Text textTimeMinutes() {
    return word("localizations_time_minutes", "minutes");
}
Text textTimeSecond() {
    return word("localizations_time_second", "second");
}
Text textTimeSeconds() {
    return word("localizations_time_seconds", "seconds");
}
}  // namespace Localizations2

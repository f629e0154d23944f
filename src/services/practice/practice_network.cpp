#include "services/practice/practice_network.hpp"

#include <algorithm>
#include <ctime>
#include <random>

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/config.hpp"
#include "data/types/type_select.hpp"
#include "engine/files/settings.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/practice/practice_gift.hpp"

namespace {
constexpr const char *loginKey = "practice_login", *cardKey = "practice_card", *goneKey = "practice_gifts_gone",
                     *askedKey = "practice_asked";
constexpr int64_t aDay = 86400, anHour = 3600, aMinute = 60;

Map rememberedMap(const std::string& key) {
    return mapIn(Json::read(Settings::current().text(key)));
}

// Whoever logs in next on this device has presents of his own.
std::string ofReader(const char* key) {
    return std::string(key) + "_" + std::string(rememberedMap(loginKey)["user"].text());
}

std::string asTheNetworkWritesIt(int64_t moment) {
    auto seconds = static_cast<std::time_t>(moment);
    std::tm utc{};
    gmtime_r(&seconds, &utc);
    char text[32];
    std::strftime(text, sizeof(text), "%Y-%m-%dT%H:%M:%S+0000", &utc);
    return text;
}

// Cards have fifteen digits. Of all such numbers only one in 97 is a card's, so that a slip of the pen leads nowhere.
constexpr int64_t leastCard = 100'000'000'000'000, oneIn = 97;

bool isCard(int64_t number) {
    return number >= leastCard && number < 10 * leastCard && number % oneIn == 1;
}

constexpr std::string_view readerPrefix = "practice-";

Text inGroups(int64_t card) {
    constexpr size_t group = 5;
    std::string digits = std::to_string(card);
    for (size_t end = digits.size(); end > group;) digits.insert(end -= group, " ");
    return digits;
}

Value friends() {
    List all;
    if (TypeTablePtr people = TypeSelect::Select("practice_friends"))
        for (TypeRow& row : people) all.add(Map{{"id", row.idText()}, {"name", row.getString("name")}});
    return Map{{"data", all}};
}

// Each day's by itself: whoever is asked anew has still sent what he was asked for the day before.
Text answerOf(std::string_view id, int64_t day) {
    return std::to_string(day) + "_" + std::string(id);
}

// What has come since yesterday: by itself at each one's own hour, or a minute after he was asked.
Value requests() {
    constexpr int64_t everySoManyDays = 4;
    int64_t now = ServerTime::Now();
    Map gone = rememberedMap(ofReader(goneKey)), asked = rememberedMap(ofReader(askedKey));
    Value people = friends();
    List all;
    for (int64_t day = now / aDay - 1; day <= now / aDay; ++day) {
        int64_t nth = 0;
        for (const Value& sender : *people["data"].ifList()) {
            ++nth;
            int64_t time = day * aDay + nth * anHour, answer = asked[answerOf(sender["id"].text(), day)].integer();
            if (answer > 0)
                time = answer;
            else if ((day + nth) % everySoManyDays != 0)
                continue;
            Text id = PracticeGift{day, Text(sender["id"].text())}.write();
            if (time > now || gone.has(id)) continue;
            all.add(Map{{"id", id},
                        {"from", sender},
                        {"data", R"({"type":"gift"})"},
                        {"created_time", asTheNetworkWritesIt(time)}});
        }
    }
    return Map{{"data", all}};
}
}  // namespace

// The game's own chance can be foretold.
Text PracticeNetwork::newCard() {
    std::random_device device;
    std::uniform_int_distribution<int64_t> any(leastCard / oneIn + 1, 10 * leastCard / oneIn - 1);
    return inGroups(any(device) * oneIn + 1);
}

bool PracticeNetwork::hasCard() {
    return Settings::current().has(cardKey);
}

Text PracticeNetwork::card() {
    if (!hasCard()) takeCard(newCard().view());
    return inGroups(Settings::current().integer(cardKey));
}

bool PracticeNetwork::takeCard(std::string_view written) {
    std::string digits(written);
    std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
    int64_t number = Convert::parseInteger(digits).value_or(0);
    if (!isCard(number)) return false;
    Settings::current().set(cardKey, number);
    return true;
}

bool PracticeNetwork::isReader(std::string_view user) {
    return user.starts_with(readerPrefix) &&
           isCard(Convert::parseInteger(user.substr(readerPrefix.size())).value_or(0));
}

// Whose login is from before there were cards gets one now.
Value PracticeNetwork::login() {
    Map kept = rememberedMap(loginKey);
    if (kept.empty()) return {};
    return kept.has("name") ? Value(kept) : logIn({});
}

Value PracticeNetwork::logIn(const List& permissions) {
    Map login = rememberedMap(loginKey).copy();
    if (!login.has("name")) {
        login.set("name", card());
        Text reader = std::string(readerPrefix) + std::to_string(Settings::current().integer(cardKey));
        if (!login.has("user")) login.set("user", reader);
        // So that no log names it: it is all that opens his game. Of an older login's card the server learns by this.
        login.set("token", reader);
    }
    List granted = listIn(login["permissions"]).copy();
    for (const Value& permission : permissions)
        if (std::ranges::count(granted, permission) == 0) granted.add(permission);
    login.set("permissions", granted);
    Settings::current().set(loginKey, Json::write(login));
    return login;
}

void PracticeNetwork::logOut() {
    Settings::current().remove(loginKey);
}

Value PracticeNetwork::get(std::string_view path) {
    if (path.starts_with("/me/friends")) return friends();
    if (path.starts_with("/me/apprequests")) return requests();
    if (path.starts_with("/me?"))
        return Map{{"id", login()["user"]},
                   {"name", "Robin Reader"},
                   {"first_name", "Robin"},
                   {"last_name", "Reader"},
                   {"email", "robin@example.com"}};
    return Map{{"data", List()}};
}

void PracticeNetwork::remove(std::string_view request) {
    Map gone = rememberedMap(ofReader(goneKey)), kept;
    int64_t today = int64_t{ServerTime::Now()} / aDay;
    for (auto& [id, day] : gone)
        if (day.integer() >= today - 1) kept.set(id, day);
    kept.set(request, today);
    Settings::current().set(ofReader(goneKey), Json::write(kept));
}

void PracticeNetwork::sent(const Map& request) {
    if (request["data"].text() != R"({"type":"gift"})") return;
    int64_t answer = int64_t{ServerTime::Now()} + aMinute, day = answer / aDay;
    Map asked;
    for (auto& [id, time] : rememberedMap(ofReader(askedKey)))
        if (time.integer() / aDay >= day - 1) asked.set(id, time);
    for (const Value& id : *request["to"].ifList()) asked.set(answerOf(id.text(), day), answer);
    Settings::current().set(ofReader(askedKey), Json::write(asked));
}

// The pictures that the practice server has for its regulars.
Text PracticeNetwork::pictureOf(std::string_view id) {
    constexpr int64_t pictures = 16;
    int64_t number = Convert::parseInteger(id).value_or(0) % pictures + 1;
    std::string file = "/clients/art/avatar-" + std::string(number < 10 ? "0" : "") + std::to_string(number) + ".png";
    return Config::ServerAddress() + file;
}

#include "app/browser/page_services.hpp"

#include <cstdlib>

#include "engine/assets/browser/page_picture.hpp"
#include "engine/files/files.hpp"
#include "services/practice/practice_pages.hpp"

// See page_services.js. What has an id answers by one of the calls below.
extern "C" {
void browserOpens(const char* address);
void browserForgets(const char* parameter);
void browserStaysAwake(bool stays);
void browserCopies(const char* text);
void browserPastes(int id);
void browserShares(const char* text, const char* address, const char* picture, size_t size);
void browserPicks(int id);
void pageBeginsAgain();
bool storageLasts();
}

Value PageServices::fact(std::string_view service, std::string_view name) {
    if (service == "device" && name == "forgets") return !storageLasts();
    return PracticeServices::fact(service, name);
}

void PageServices::begin(int id, std::string_view service, std::string_view operation, const Map& arguments) {
    auto asked = [&](std::string_view which, std::string_view what) { return service == which && operation == what; };
    auto text = [&](std::string_view name) { return std::string(arguments[name].text()); };
    if (asked("sharing", "paste")) return browserPastes(id);
    if (asked("photos", "pick")) return browserPicks(id);
    if (asked("device", "beginAnew")) pageBeginsAgain();
    if (asked("device", "keepAwake")) browserStaysAwake(true);
    if (asked("device", "forgetParameter")) browserForgets(text("name").c_str());
    if (asked("sharing", "copy")) browserCopies(text("text").c_str());
    if (asked("device", "openAddress") && !PracticePages::has(text("address"))) browserOpens(text("address").c_str());
    if (asked("sharing", "share")) {
        std::string picture = Files::cache().read(text("file")).value_or("");
        browserShares(text("text").c_str(), text("address").c_str(), picture.data(), picture.size());
    }
    PracticeServices::begin(id, service, operation, arguments);
}

// The page calls these.
extern "C" {
void pagePasted(int id, const char* text) {
    static_cast<PageServices&>(Outside::current()).answer(id, text);
}
// No pixels when the player has chosen nothing, or no picture.
void pagePicked(int id, uint8_t* pixels, int width, int height) {
    constexpr std::string_view file = "photo.pix";
    std::string picture = pixels ? packPagePicture(pixels, width, height) : "";
    std::free(pixels);
    bool kept = !picture.empty() && Files::cache().write(file, picture);
    static_cast<PageServices&>(Outside::current()).answer(id, kept ? Value(file) : Value());
}
}

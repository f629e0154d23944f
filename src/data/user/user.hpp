#pragma once

#include "base/life/world.hpp"
#include "common/localization/string_localized.hpp"
#include "data/live/live_object.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"

class Alliance;
class ServerRequest;
class UserAnalytics;

// A player. Only the active puzzle is kept here: all else is read from the player's rows, the tables and the settings
// when it is asked for. What is static is about the one who is signed in (Game::Me), whoever else is looked at.
class User : public TabulonObject {
public:
    static constexpr std::string_view objectType = "user";
    User(Text id, Text type, TabulonAuthority& authority);
    ~User() override;

    // Who it is.
    Text name();
    int32_t getLevel();    // 1 until the change of levels was explained
    Alliance* alliance();  // the club, or none
    bool isDev() { return getInt("dev") == 1; }
    bool skipAgePrompt() { return isDev() && getInt("skip_age") == 1; }
    static int32_t vipUser();

    // How rounds are played.
    bool fastMode();
    bool autoDaub();
    bool daubGodMode() { return isDev() && getInt("daub_god_mode") != 0; }

    // What is worn; there is a default for each.
    TypeRowPtr getActiveDaubber();
    TypeRowPtr getActiveFrame();

    // What is in the purse.
    static int32_t pinkTicketBank();
    static int32_t bingoTokenBank();
    static int32_t clubballBank();
    static int32_t powerUpBank();
    static int32_t powerupCountOfRarity(int32_t rarity);  // all below 0
    static bool hasDesignerPass();
    // The same payout with its power-ups as generic ones, by rarity. Empty unless the game uses these.
    static TabulonMLPtr convertPowerupsToGeneric(const TabulonMLPtr& payout);

    // What can be had today.
    static bool dailySpinReset();
    static bool dailyTickeBonus();
    static TabulonRowPtr getDailyRewardListener();
    static bool dailyRewardReset();
    static int32_t dailyRewardCoolDown();  // seconds

    // Puzzles. The active one is fetched when none is known or its time is over; when that fails, `OnGameError` and
    // `onFailed` hear of it, and nobody else.
    using PuzzleCallback = std::function<void(const TabulonRowPtr&)>;
    const TabulonRowPtr& puzzle() const { return _puzzle; }
    void activePuzzleGet(PuzzleCallback puzzleCB, Action onFailed = {});
    void fireActivePuzzle(PuzzleCallback puzzleCB = {}, Action onFailed = {});
    Event<const TabulonRowPtr&> puzzleCbEvent;
    static bool isPuzzleCompleted(int32_t id);
    static bool canClaimPuzzleGroup(int32_t id);

    // The name of the screen that is the lobby.
    static Text getLobbyContext();
    void setLobbyContext(const Text& cachedContext);

    void levelUp(std::function<void(const ServerRequest&)> callback = {}, const Map& additionalParameters = {});

    // For those who help players.
    static std::vector<Text> GetSupportTags();
    static Map GetCustomMetaData();
    StringLocalized& gameError() { return _gameErrorLocalized; }

    // From the first call on, tells of whatever the game's analytics want to know about the one who is signed in.
    void initUserAnalytics();

    static inline const PerWorld<Event<const Text&, int32_t>> OnAttribute;  // a name and its new value
    static inline const PerWorld<Event<int32_t, TabulonML&>> OnLevelUp;     // the new level, and what it has paid
    static inline const PerWorld<Event<StringLocalized&>> OnGameError;      // to be shown

private:
    bool playsByItself(int32_t leastBoost, int32_t mostBoost);
    int32_t equipped(std::string_view slotSetting);

    TabulonRowPtr _puzzle;
    StringLocalized _gameErrorLocalized{"game_error"};
    std::unique_ptr<UserAnalytics> _analytics;
};

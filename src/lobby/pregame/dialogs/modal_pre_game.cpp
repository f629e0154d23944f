#include "lobby/pregame/dialogs/modal_pre_game.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/live/row.hpp"
#include "data/ml/value_lookup.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/boards/rows/leaderboard_rows.hpp"
#include "features/liveops/events/event_art.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/core/countdown.hpp"
#include "lobby/pregame/tiles/chicklet_pre_game.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/tournaments/daily_tournament_sync.hpp"
#include "sync/tournaments/tournament_sync.hpp"

const ClassInfo ModalPreGame::info(
    "ModalPreGame", &ModalRoomChoice::info, makes<ModalPreGame>(),
    {field("_logo", &ModalPreGame::_logo), field("_educationButton", &ModalPreGame::_educationButton),
     field("_mascot", &ModalPreGame::_mascot), field("_tournamentTime", &ModalPreGame::_tournamentTime),
     field("_tournamentRank", &ModalPreGame::_tournamentRank), field("_eventIdText", &ModalPreGame::_eventIdText),
     field("_dailyTournamentButton", &ModalPreGame::_dailyTournamentButton)},
    {method("setClose", &ModalPreGame::setClose), method("tapEducation", &ModalPreGame::tapEducation),
     method("tapDailyTouranament", &ModalPreGame::tapDailyTouranament),
     method("tapStockUp", &ModalPreGame::tapStockUp)});

namespace {
constexpr std::string_view GenericLogoPath = EventArt::GenericLogoPathPME;
constexpr std::string_view GenericPlaylistPath = R"(["{0}","eventPlaylist"])";
constexpr std::string_view GenericBackgroundPath = R"(["{0}","{1}_Background"])";
}  // namespace

void ModalPreGame::Make(Step<ModalPreGame> afterMake, const Text& prefabKey) {
    MonoModal::Make<ModalPreGame>({}, prefabKey, std::move(afterMake));
}

void ModalPreGame::make() {
    ModalRoomChoice::make();
    showEventId();
    makeChicklets(Helpers::ToInt32(entry("bingo_room_group")));
    Game::Me()->personal()->onUpdate.add(this, [this](TabulonRow*) { updateCardBoostDisplays(); });
    showEventArt();
    followStreak();
    playTutorials();
    if (_educationButton)
        _educationButton->setActive(Helpers::settingZML(Constants::Settings::LiveOpsUnlockML, 1)->canAfford());
    if (_tournamentTime) {
        constexpr int32_t dailyContest = 1;
        if (auto today = TournamentSync::FindCurrentTournamentByType(dailyContest))
            _tournamentEndTime = today->endTime();
        askForTournament();
        _t = eachSecond(this, [this] { updateTournamentTime(); });
    }
    // The dialog that has made way for this one gives the music back to the screen as it goes.
    if (!music().empty()) afterSeconds(0.1, [this] { Helpers::MusicStartNew(music()); });
}

void ModalPreGame::initPregameChicklet(ChickletPreGame& chicklet) {
    ModalRoomChoice::initPregameChicklet(chicklet);
    chicklet.setStockUpShop(stockUpKey());
    chicklet.setRoomData(Helpers::GetPrefabRow(Convert::text(entry("modal_bingo_room"))));
    // The second half of a double tap must not pay for a round.
    chicklet.restPlayButton(1);
}

void ModalPreGame::showEventId() {
    if (!_eventIdText) return;
    bool shown = !entry("scheduler_id").none() && Game::Me()->isDev();
    _eventIdText->object().setActive(shown);
    if (shown) _eventIdText->setText("id: " + Convert::text(ValueLookup::Lookup(entry("scheduler_id"))).string());
}

void ModalPreGame::showEventArt() {
    if (entry("acronym").none() || entry("bundle").none()) return;
    auto address = [this](std::string_view path) { return EventArt::address(path, *data()); };
    auto playMusic = [this, playlist = address(GenericPlaylistPath)] {
        setMusic(playlist);
        Helpers::MusicStartNew(playlist);
    };
    AssetBundleLoader::LoadAssetBundle(Convert::text(entry("bundle")), whileAlive(this, playMusic));
    if (_background) Helpers::SetContent(_background.get(), address(GenericBackgroundPath));
    if (_logo) Helpers::SetContent(_logo.get(), address(GenericLogoPath));
    EventArt::showMascot(address(EventArt::GenericMascotPath), _mascot.get());
}

void ModalPreGame::playTutorials() {
    List tutorials = Helpers::TutorialsOf(*this);
    if (tutorials.empty()) return;
    auto allow = whileAlive(this, [this](bool allowed) {
        _canClose = allowed;
        if (_dailyTournamentButton) _dailyTournamentButton->setInteractable(allowed);
    });
    allow(false);
    Helpers::TriggerTutorials(tutorials, [allow]() mutable { allow(true); }, [allow](bool) mutable { allow(true); });
}

// Taps

void ModalPreGame::processInput() {
    if (_canClose) ModalRoomChoice::processInput();
}

Text ModalPreGame::stockUpKey() const {
    return entry("modal_stockup").none() ? Text() : Convert::text(entry("modal_stockup"));
}

void ModalPreGame::tapEducation() {
    MonoModal::Make(Convert::text(entry("modal_education_key")));
}

void ModalPreGame::tapDailyTouranament() {
    MonoModal::Make("modal_daily_tournament_rank");
}

void ModalPreGame::tapStockUp() {
    if (!stockUpKey().empty()) return MonoModal::Make(stockUpKey());
    Helpers::OpenShop(Helpers::settingInt(Constants::Settings::UsualShopTab));
}

// The day's contest

void ModalPreGame::askForTournament() {
    _askedAt = ServerTime::Now();
    DailyTournamentSync::GetDailyTournamentInfo(
        Helpers::ToInt32(Game::Me()->id()),
        whileAlive(this, [this](const ServerRequest* reply) { handleTournament(reply); }));
}

void ModalPreGame::handleTournament(const ServerRequest* reply) {
    constexpr int32_t day = 86400;
    if (reply && reply->wasSuccessful()) {
        _tournamentEndTime = Helpers::ToInt32(reply->parsed()["end"]);
        showTournamentRank(reply->parsed());
    } else {
        _tournamentEndTime = ServerTime::Now() + day;
        Helpers::LogError("Server Error Code: " + std::to_string(reply ? reply->code() : 0));
    }
    updateTournamentTime();
}

// He takes part from his first round of the day on.
void ModalPreGame::showTournamentRank(const Value& contest) {
    if (!_tournamentRank) return;
    _tournamentRank->object().setActive(Helpers::ToInt32(contest["myTier"]) > 0);
    _tournamentRank->initData(Map{{"userid", Game::Me()->id()},
                                  {"rank", "#" + Format::grouped(Helpers::ToInt32(contest["rank"]))},
                                  {"best", "t" + Convert::text(contest["myTier"]).string()}});
}

void ModalPreGame::updateTournamentTime() {
    constexpr int32_t betweenQuestions = 5;
    _tournamentTime->setText(timeUntil(_tournamentEndTime));
    int32_t now = ServerTime::Now();
    if (now > _tournamentEndTime && now - _askedAt >= betweenQuestions) askForTournament();
}

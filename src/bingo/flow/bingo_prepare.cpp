#include "bingo/flow/bingo_prepare.hpp"

#include "base/value/convert.hpp"
#include "bingo/caller/ball.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/rules/item_conversions.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "engine/files/settings.hpp"
#include "engine/sound/sound.hpp"
#include "engine/template/template.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/round/round.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "services/ads/places/ad_placement.hpp"

const ClassInfo BingoPrepare::info("BingoPrepare", &Component::info, makes<BingoPrepare>(), {},
                                   {method("setAudioMix", &BingoPrepare::setAudioMix)});

// The steps from the tap to the round. It is held by whatever it waits for, and so outlives the screen.
class BingoPrepare::Launch : public std::enable_shared_from_this<Launch> {
public:
    Launch(BingoPrepare& owner, int32_t cardAmount, BingoRoomSettingsPtr room, Callback callback)
        : _owner(&owner), _cardAmount(cardAmount), _bingoRoom(std::move(room)), _callback(std::move(callback)) {}

    static inline const PerWorld<std::weak_ptr<Launch>> beforeTheCurtain;

    void canAffordCheck() {
        const TypeRowPtr& room = _bingoRoom->bingoRoomType();
        bool affordable = room && room->getZML("cost_ml", static_cast<float>(_cardAmount))->canAfford();
        if (affordable && hasCards()) return showInterstitial();
        stop(nullptr);
        apologize();
    }

private:
    // The server's tables may be newer than this game: he would pay, and see no card.
    bool hasCards() const {
        Text path = Convert::text(_bingoRoom->prefabData()["card_path"]);
        return path.empty() || Template::find(path);
    }

    void showInterstitial() {
        constexpr int32_t aroundARound = 15;
        if (Helpers::settingInt(Constants::Settings::AdInterstitialControlId) != 0 || !AdPlayer::IsReady())
            return runBingoGameBegin();
        Helpers::Log("BingoPrepare trying to show interstitial");
        AdPlacement* placement = AdPlayer::GetPlacement(aroundARound);
        if (!placement || !placement->isAvailable()) {
            Helpers::Log("BingoPrepare Ad Placement not available");
            return runBingoGameBegin();
        }
        Helpers::Log("BingoPrepare Ad Placement calling play");
        placement->play([self = shared_from_this()](AdPlayer::ViewResult result) {
            Helpers::Log("BingoPrepare Ad Placement handleAfterAdView " + toParameter(result).string());
            self->runBingoGameBegin();
        });
    }

    void runBingoGameBegin() {
        if (!_owner) return stop(nullptr);  // the screen has gone behind the film: he would pay for no round
        Map more = Helpers::ServerAdditionalParameters(true);
        more.set("boost_level", std::to_string(_bingoRoom->boostLevel()));
        Server::BingoGameBegin(
            _cardAmount, _bingoRoom->id(),
            WaitingVeil::until([self = shared_from_this()](const ServerRequest& reply) { self->afterCommand(reply); }),
            more);
    }

    void afterCommand(const ServerRequest& reply) {
        if (!reply.wasSuccessful()) {
            stop(&reply);
            return explainRefusal(reply);
        }
        _req = keepReply(reply);
        logPlayed();
        payoutPregame();
    }

    void logPlayed() const {
        constexpr const char* lights[] = {"classic_played", "super_played", "mega_played", "epic_played",
                                          "legendary_played"};
        AnalyticsManager::LogEvent("attribution_play_game_token");
        AnalyticsManager::LogEvent(std::to_string(_cardAmount) + "_card_games");
        if (auto light = static_cast<size_t>(_bingoRoom->boostLevel() - 1); light < std::size(lights))
            AnalyticsManager::LogEvent(lights[light]);
    }

    void payoutPregame() {
        if (!_owner) return stop(nullptr);
        TabulonMLPtr payout = Helpers::ServerRequestPayout(*_req, "pregame_payout");
        ModalItemsReceived* gift =
            payout->tokens().empty() ? nullptr : ModalItemsReceived::Make(payout, {.req = _req.get()});
        afterClosing(gift, [self = shared_from_this()] { self->switchContext(); });
    }

    // What he has just got is taken first: the curtain would take it along. But nobody can take what the choice of
    // cards covers, where it came while that was still loading.
    void switchContext() {
        if (ModalItemsReceived* shown = ModalItemsReceived::Open(); shown && shown->object().active())
            return afterClosing(shown, [self = shared_from_this()] { self->switchContext(); });
        beforeTheCurtain->reset();
        if (_owner) _owner->onQueueComplete();
        if (_callback) _callback(_req.get());
        ModalScreenTransition::cover([self = shared_from_this()] {
            Game::loadContext("contextBingo", [self] { Game::WaitTillEndOfFrame([self] { self->handOver(); }); });
        });
    }

    void handOver() const {
        if (auto* information = Context::Get<BingoInformation>())
            information->initialize(_bingoRoom, _cardAmount, _req->parsed());
    }

    void stop(const ServerRequest* reply) {
        beforeTheCurtain->reset();
        if (_owner) _owner->_launch.reset();
        if (_callback) _callback(reply);
    }

    Ref<BingoPrepare> _owner;
    int32_t _cardAmount;
    BingoRoomSettingsPtr _bingoRoom;
    Callback _callback;
    std::shared_ptr<const ServerRequest> _req;
};

void BingoPrepare::playBingoCore(int32_t cardAmount, BingoRoomSettingsPtr bingoRoom, Callback callback) {
    if (!_launch.expired()) return;
    if (!bingoRoom) throw GameError("a round needs a room");
    SharedDesignerPassProgressManager::cacheCollectedDesignerPoints();
    auto launch = std::make_shared<Launch>(*this, cardAmount, std::move(bingoRoom), std::move(callback));
    _launch = *Launch::beforeTheCurtain = launch;
    launch->canAffordCheck();
}

bool BingoPrepare::prepareStarted() {
    return !Launch::beforeTheCurtain->expired();
}

bool BingoPrepare::isLaunching() {
    auto* prepare = Context::Get<BingoPrepare>();
    return prepare && !prepare->_launch.expired();
}

void BingoPrepare::setAudioMix() {
    constexpr std::pair<const char*, const char*> groups[] = {
        {"musicMute", "MusicVolume"}, {"soundMute", "SFXVolume"}, {"voicesMuted", "VoicesVolume"}};
    Map volumes = Helpers::settingDictionary("volume_settings_bingo").value_or(Map());
    for (auto [muted, parameter] : groups)
        if (volumes.has(parameter) && Settings::current().integer(muted) != 1)
            Sound::current().mixer().setNumber(parameter, Convert::needInteger32(volumes[parameter]));
}

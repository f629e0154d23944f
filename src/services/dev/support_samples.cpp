#include "common/settings/config.hpp"
#include "data/user/user.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/text/label.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/root/game.hpp"
#include "services/practice/practice_desk.hpp"
#include "services/ratings/modal_rating.hpp"
#include "services/ratings/publishing_ratings.hpp"
#include "services/settings/modal_more_games.hpp"
#include "services/support/support_manager.hpp"

// For a panel of the developer menu: the help desk and the store as they may be, and each page of the ratings.
namespace {
const DialogSample deskSample("modal_practice_desk", PracticeDesk::open);
const DialogSample gamesSample("modal_more_games", [] { ModalMoreGames::Make(); });

class SupportSamples : public Component {
    REGISTERED_CLASS

    void openDesk(bool open) {
        if (auto* outside = ScriptedOutside::current()) outside->setFact("support", "available", open);
        tell(open ? "The help desk is open." : "The help desk is closed: players get the form.");
    }
    void askDesk() { SupportManager::Instance()->showHelp(); }
    void closeStore() {
        if (auto* outside = ScriptedOutside::current()) outside->answerNext("device", "openAddress", {});
        tell("The next page, of the web or of a store, will not open.");
    }

    void rate(int32_t state) {
        if (!Game::Me()) return tell("This needs a server.");
        Game::Me()->personal()->set("rating_state", state);
        ModalRating::Make();
    }

    void rateInStore() {
        if (!Game::Me()) return tell("This needs a server.");
        using Response = PublishingRatings::ExternalPromptResponse;
        auto inGame = [](const std::function<void(int32_t)>& answer) {
            ModalConfirm1::Make(StringLocalized("rating_enjoying"), [answer] { answer(5); });
        };
        auto inStore = [](const std::function<void(Response)>& answer) {
            ModalConfirm1::Make(StringLocalized("rating_store"), [answer](ModalConfirm1& dialog) {
                dialog.initYesButtonCallback([answer] { answer(Response::Okay); });
                dialog.initNoButtonCallback([answer] { answer(Response::Later); });
            });
        };
        PublishingRatings::Start(inGame, inStore, false, {}, "https://apps.apple.com/app/id0",
                                 "market://details?id=" + std::string(Config::AppPackage));
        if (!PublishingRatings::getRatings()) tell("Nothing is asked: he has answered, or this device has no store.");
    }

    void tell(const Text& text) {
        if (_shown) _shown->setText(text);
    }

    Ref<Label> _shown;
};
const ClassInfo SupportSamples::info(
    "SupportSamples", &Component::info, makes<SupportSamples>(), {field("_shown", &SupportSamples::_shown)},
    {method("openDesk", &SupportSamples::openDesk), method("askDesk", &SupportSamples::askDesk),
     method("closeStore", &SupportSamples::closeStore), method("rate", &SupportSamples::rate),
     method("rateInStore", &SupportSamples::rateInStore)});
}  // namespace

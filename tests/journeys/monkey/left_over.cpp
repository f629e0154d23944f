#include "tests/journeys/monkey/left_over.hpp"

#include "base/value/convert.hpp"
#include "common/audio/music_play_list.hpp"
#include "common/audio/music_player.hpp"
#include "common/game/screens.hpp"
#include "data/user/user.hpp"
#include "display/counters/mono_shared.hpp"
#include "engine/draw/image.hpp"
#include "engine/input/reach.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "engine/sound/sound.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/toast/shared_vovudi_vevov_toast.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/tutorial/guides/tapigator.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/canvas/screen_use.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/input/back_receiver.hpp"
#include "framework/input/event_mediator.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "fx/bars/polishing_leveling_bar.hpp"
#include "lobby/hub/modal_lobby_progression_base.hpp"
#include "lobby/observers/main_observers.hpp"
#include "room/offers/modal_additional_daubs.hpp"
#include "services/ads/ad_player.hpp"
#include "sync/rewards/login_reward_groups.hpp"
#include "tests/journeys/support/sight.hpp"

using Zolvane::Tutorial::Tapigator;
using Zolvane::Tutorial::Tutorial;

namespace {
// With the person whose profile it is. His list of friends to choose from may lie below his own.
std::string keyOf(const MonoModal& dialog) {
    std::string key = dialog.type() ? dialog.type()->getString("key").string() : std::string();
    auto* profile = dynamic_cast<const ModalProfileV2*>(&dialog);
    if (!profile || !profile->who()) return key;
    return key + " " + (profile->mode() == ModalProfileV2::Mode::Select ? "choice" : profile->who()->id().string());
}

// Each tells of something else.
bool isMessage(std::string_view key) {
    return key.empty() || key.ends_with("_info") || key.starts_with("modal_confirm") ||
           key.starts_with("modal_message");
}

// By a dialog, which may be in no list, the menu or the chat.
bool isCovered() {
    return std::ranges::any_of(Scene::current().root().getAllBelow<IBackReceiver>(), [](IBackReceiver* open) {
        bool isJudged = dynamic_cast<ModalLobbyProgressionBase*>(open) || dynamic_cast<ModalScreenTransition*>(open);
        return open->takesBackKey() && !isJudged;
    });
}

bool musicIsHeard() {
    if (MusicPlayer::Mute()) return true;
    auto* own = Context::Get<MusicPlayList>();
    return MusicPlayer::IsPlaying() && Sound::current().mixer().gain("music") > 0.5f &&
           (!own || MusicPlayer::Singleton().currentPlaylist() == own->playListDefinition());
}

void judgeDialogs(std::vector<std::string>& faults) {
    std::vector<Ref<MonoModal>> open = MonoModal::OpenModals();
    std::erase_if(open, [](auto& dialog) { return dialog->closing(); });
    for (size_t i = 1; i < open.size(); ++i)
        if (std::string key = keyOf(*open[i]); key == keyOf(*open[i - 1]) && !isMessage(key))
            faults.push_back("a dialog lies on another one of its kind: " + key);
    MonoModal* newest = open.empty() ? nullptr : open.back().get();
    if (newest && newest->interactabilityPaused())
        faults.push_back("a dialog's buttons stay paused: " + newest->object().path());
}

void judgeLobby(std::vector<std::string>& faults) {
    auto* queue = ContextQueue::Running();
    auto* observers = Context::Get<MainObservers>();
    Object* menu = Scene::current().find("openMenu");
    struct Case {
        bool stays;
        std::string what;
    };
    for (auto& [stays, what] : {
             Case{queue != nullptr, "the queue stands" + (queue ? " at " + queue->currentStep().step.string() : "")},
             Case{!ModalScreenTransition::isAway(), "the curtain hangs"},
             Case{MonoModal::ScreenIsHidden(), "the screen stays hidden"},
             Case{menu && !Reach::answers(*menu), "the menu cannot be tapped"},
             Case{observers && (observers->isPaused() || !observers->isIdle()), "conversions are held back"},
             Case{MonoShared::AreUpdatesPaused(), "the counters are held"},
             Case{EventMediator::EscapeEventPaused(), "the back key is held"},
             Case{AdPlayer::Paused(), "advertisements are held back"},
             Case{!musicIsHeard(), "the music is away"},
             Case{*SharedVovudiVevovToast::DisableTapCreate, "a toast's button stays off"},
             Case{LoginRewardGroups::IsModalOpen(), "a gift counts as open"},
             Case{*ModalAdditionalDaubs::AddtionalDaubsActive, "the offer of daubs counts as open"},
         })
        if (stays) faults.push_back("in a lobby at rest " + what);
}

// Above a lobby without dialogs there is nothing for long.
void judgeWhatLiesAbove(std::vector<std::string>& faults) {
    for (Graphic* graphic : ScreenUse::shown()) {
        std::string path = graphic->object().path();
        bool above = path.starts_with("TopMost/") || path.starts_with("DoNotDestroy/");
        if (above && graphic->alpha() > 0.05f) faults.push_back("over a lobby at rest lies " + path);
    }
}

void judgeLesson(std::vector<std::string>& faults) {
    if (!Tapigator::CurrentTarget() && !Scene::current().find("DialogTapBlocker"))
        faults.push_back("a lesson waits for nothing: " + Tutorial::Running().back()->name().string());
}

// What somebody has chosen has two digits at most. Those that wait for a tap breathe, or pulse.
void judgeButtons(std::vector<std::string>& faults) {
    constexpr float breath = 1.031f;
    for (auto* button : Scene::current().findComponents<Selectable>()) {
        float size = std::abs(button->object().scale().y), digits = size * 100;
        if (!button->running() || std::abs(digits - std::round(digits)) < 0.02f || (size > 1 && size < breath) ||
            Tweens::current().any(&button->object()))
            continue;
        faults.push_back("a button stays at " + std::to_string(size) + " of its size (" + button->object().path() +
                         ")");
    }
}

// With words beside it, such as "37/60". Where several bars share them nothing can be said, nor on a rail or on the way
// to a level, where each begins at the step before.
void judgeBars(std::vector<std::string>& faults) {
    constexpr float blur = 0.12f;  // rounded ends
    for (Label* label : Sight().labels()) {
        std::string words = Sight::textOf(*label);
        size_t slash = std::min(words.find('/'), words.size());
        auto part = Convert::parseInteger(words.substr(0, slash));
        auto whole = Convert::parseInteger(words.substr(std::min(slash + 1, words.size())));
        if (!part || !whole || *part < 0 || *part > *whole || *whole == 0) continue;
        if (label->object().path().find("/rail/") != std::string::npos) continue;

        const Object* place = label->object().parent();
        if (place && place->get<PolishingLevelingBar>()) continue;
        std::vector<Image*> bars = place ? place->getAllBelow<Image>() : std::vector<Image*>();
        std::erase_if(bars, [](Image* image) { return image->fill() != Image::Fill::Horizontal; });
        float share = static_cast<float>(*part) / static_cast<float>(*whole);
        if (bars.size() == 1 && std::abs(bars[0]->fillAmount() - share) > blur)
            faults.push_back("a bar says " + words + " and shows " + std::to_string(bars[0]->fillAmount()) + " (" +
                             bars[0]->object().path() + ")");
    }
}
}  // namespace

std::vector<std::string> faultsOfLeftOvers() {
    std::vector<std::string> faults;
    judgeDialogs(faults);
    judgeButtons(faults);
    judgeBars(faults);
    if (!Game::inLobby() || isCovered()) return faults;
    if (!Tutorial::Running().empty()) {
        judgeLesson(faults);
    } else {
        judgeLobby(faults);
        judgeWhatLiesAbove(faults);
    }
    return faults;
}

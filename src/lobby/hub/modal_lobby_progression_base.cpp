/*
 * Sets up the lobby and decides from when on the player may act in it. make fills the surroundings
 * and the carousel, then turns to the running ContextQueue. Two gates stand before the books:
 * letPlay lets taps through to Play, and letBooksOpen sets _booksMayOpen, without which
 * handleBookSelected selects nothing. Play can come first, as it waits for the queue or for the
 * transition to be away, whichever is sooner, while the books wait for the queue alone.
 * showUnlessCovered hides and shows lobby and shelf together, and opens the books if the queue
 * completed under cover.
 */
#include "lobby/hub/modal_lobby_progression_base.hpp"

#include "boot/art/background_swapper.hpp"
#include "common/platform/navigation.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/platform/profile.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/decorating/entry/shared_progression_vovudi_vevov_events.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/events/shared_progression_lobby_events.hpp"
#include "features/liveops/kinds/lobby_operation.hpp"
#include "features/progression/mascot/speech_bubble.hpp"
#include "features/store/lobby/shared_progression_lobby_lto.hpp"
#include "features/tutorial/markers/ends_with_tutorial.hpp"
#include "framework/canvas/bring_forward.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/input/event_mediator.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/chrome/lobby_background.hpp"
#include "lobby/hub/shared_progression_lobby_book_shelf.hpp"
#include "lobby/queue/main_queue.hpp"

using Hub = ModalLobbyProgressionBase;

const ClassInfo Hub::info("ModalLobbyProgressionBase", &MonoModal::info, makes<Hub>(),
                          {field("_sharedBookshelf", &Hub::_sharedBookshelf),
                           field("_sharedEvents", &Hub::_sharedEvents),
                           field("_horizontalScrollSnap", &Hub::_horizontalScrollSnap),
                           field("_middleTray", &Hub::_middleTray),
                           field("_animBlocker", &Hub::_animBlocker),
                           field("_storyInteractionParent", &Hub::_storyInteractionParent),
                           field("_playBookButton", &Hub::_playBookButton),
                           field("_blurbLockedStoryContainer", &Hub::_blurbLockedStoryContainer),
                           field("_leftArrow", &Hub::_leftArrow),
                           field("_rightArrow", &Hub::_rightArrow),
                           field("_prevButton", &Hub::_prevButton),
                           field("_nextButton", &Hub::_nextButton),
                           field("_bookend", &Hub::_bookend),
                           field("_hamburgerMenuButton", &Hub::_hamburgerMenuButton),
                           field("_hamburgerTutorialHighlight", &Hub::_hamburgerTutorialHighlight),
                           field("_sharedLTOIcon", &Hub::_sharedLTOIcon),
                           field("_sharedVovudiVevovEvents", &Hub::_sharedVovudiVevovEvents),
                           field("_missionsButton", &Hub::_missionsButton),
                           field("_missionsTutorialHighlight", &Hub::_missionsTutorialHighlight),
                           field("_starLevel", &Hub::_starLevel),
                           field("_txtBlurbLockedStory", &Hub::_txtBlurbLockedStory),
                           field("_txtBlurbUnlockingStory", &Hub::_txtBlurbUnlockingStory),
                           field("_textBlurbLockedStoryComingSoon", &Hub::_textBlurbLockedStoryComingSoon),
                           field("_exitMarigale", &Hub::_exitMarigale),
                           field("_storyUnlockSound", &Hub::_storyUnlockSound),
                           field("_openSFX", &Hub::_openSFX),
                           field("_tapLockedSfx", &Hub::_tapLockedSfx),
                           field("_cleanseSfx", &Hub::_cleanseSfx),
                           field("_chickletScaleDistance", &Hub::_chickletScaleDistance),
                           field("_chickletMaxScale", &Hub::_chickletMaxScale),
                           field("_chickletMinScale", &Hub::_chickletMinScale)},
                          {method("openModal", &Hub::openModal), method("tapOpenSales", &Hub::tapOpenSales),
                           method("tapPlayStory", &Hub::tapPlayStory), method("tapNextBook", &Hub::tapNextBook),
                           method("tapNextStories", &Hub::tapNextStories),
                           method("tapPreviousStories", &Hub::tapPreviousStories), method("goToBook", &Hub::goToBook),
                           method("setBingoPassButtonTutorialHighlight", &Hub::setBingoPassButtonTutorialHighlight),
                           method("setHamburgerButtonTutorialHighlight", &Hub::setHamburgerButtonTutorialHighlight),
                           method("tapHurry", &Hub::tapHurry), method("tapDailyRank", &Hub::tapDailyRank),
                           method("tapDailyRewardButton", &Hub::tapDailyRewardButton)},
                          {function("tapDailyRewardTutorialButton", &Hub::tapDailyRewardTutorialButton)});

namespace {
const DialogSample partOfItsScreen("modal_lobby_progression_base", nullptr);
}

void Hub::make() {
    MonoModal::make();
    OnScreenHidden->add(this, &Hub::showUnlessCovered);
    // The row reports later changes; the call below shows the level as it is now.
    Game::Me()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { showPlayer(); });
    showPlayer();
    object().toBack();
    dressForSeason();
    if (const List* keys = (*data())["featured_events"].ifList()) _sharedEvents->getKeys(*keys);
    // The books stand from here on, but none is selected: _booksMayOpen is still false when the
    // carousel settles on its first page.
    setUpCarousel();
    if (const List* offers = data() ? (*data())["limited_time_offers"].ifList() : nullptr)
        _sharedLTOIcon->setUpContent(*offers);
    if (const List* seasons = data() ? (*data())["featured_vovudi_vevov"].ifList() : nullptr)
        _sharedVovudiVevovEvents->getKeys(*seasons);

    ContextQueue* queue = ContextQueue::Running();
    // Without a queue nothing would ever report completion, so both gates are set going at once.
    if (!queue) return queueCompleted();
    // Completion calls letPlay(true) as well, so a queue that ends before the transition's extra
    // second does not keep Play waiting.
    queue->onQueueComplete.add(this, &Hub::queueCompleted);
    // A lobby that begins anew before his eyes does not take Play away from him.
    letPlay(ModalScreenTransition::isAway());
    // On a slow line it takes long, but he need not: as with all that he opens meanwhile, it waits for him.
    ModalScreenTransition::whenAway(whileAlive(this, [this] { afterSeconds(1, [this] { letPlay(true); }); }));
}

// Each look finds its place behind the books by itself. The way to the lobby looks alike from the next start on.
void Hub::dressForSeason() {
    // Too early, it leaves only a listener and comes back here once the live operations exist.
    // Nothing below has happened by then, so no background is made twice.
    if (!LiveOps::IsCreated()) return void(LiveOps::OnCreated->add(this, &Hub::dressForSeason));
    Map onTheWay;
    for (const LobbyLiveOperation* look : LiveOps::ActiveItems<LobbyLiveOperation>()) {
        // A look may bring a background, loading art, both or neither; the two are asked
        // separately.
        if (Text path = look->background(); !path.empty())
            if (auto* background = Helpers::Create<LobbyBackground>(path)) background->make();
        // The whole map is replaced, so loading art, welcome art and playlist come from one look.
        // If several have loading art, the last one wins.
        if (Text art = look->loadingArt(); !art.empty())
            onTheWay = {{"loading_art", art}, {"welcome_art", look->welcomeArt()}, {"playlist", look->playlist()}};
    }
    // Called without any such look too, then with an empty map.
    BackgroundSwapper::keep(onTheWay);
}

void Hub::onFrame() {
    MonoModal::onFrame();
    followKeys();
}

void Hub::onDestroyed() {
    // The shelf is on a canvas layer of its own and is handled apart from this object: destroyed
    // here, shown and hidden in showUnlessCovered. It may be gone already, hence the test.
    if (_sharedBookshelf) _sharedBookshelf->object().destroy();
    MonoModal::onDestroyed();
}

void Hub::queueCompleted() {
    // Noted before anything else, because showUnlessCovered relies on it when the lobby is covered
    // at this moment.
    _queueCompleted = true;
    letPlay(true);
    // Under a full-screen dialog the opening would pass unseen; it is then left to
    // showUnlessCovered.
    if (object().active()) letBooksOpen();
}

void Hub::letPlay(bool may) {
    // Kept beside the canvas group, which stops taps only. The keyboard reaches tapPlayStory by
    // another way and is stopped there by this flag.
    _mayPlay = may;
    _storyInteractionParent->get<CanvasGroup>()->setTakesTaps(may);
}

// Out of the middle one rises its hero.
void Hub::letBooksOpen() {
    constexpr double opening = 0.5, rising = 0.9;
    // The speaker is announced for the whole stretch, 0.5 + 0.9 = 1.4 seconds, though the wait
    // below is only the first part: the hero needs the rest to rise.
    SpeechBubble::awaitSpeaker(opening + rising);
    afterSeconds(opening, [this] {
        _booksMayOpen = true;
        // A shelf at rest has settled already, while the gate was shut, and will not report it
        // again, so its book is selected by hand. One that still moves will call
        // handleBookSelected when it settles.
        if (_horizontalScrollSnap->resting()) handleBookSelected(_currentBookHighlightIndex);
    });
}

void Hub::showPlayer() {
    _starLevel->setText(std::to_string(Game::Me()->getLevel()));
}

void Hub::showUnlessCovered() {
    bool seen = !ScreenIsHidden();
    if (_sharedBookshelf) _sharedBookshelf->object().setActive(seen);
    // Must come before the books are let open, so that their delay begins with a lobby that is
    // active again.
    object().setActive(seen);
    // _booksMayOpen turns true only after the delay, so a cover that comes and goes within it can
    // start the opening twice. The second time handleBookSelected finds its book selected already
    // and returns.
    if (seen && _queueCompleted && !_booksMayOpen) letBooksOpen();
}

// Who leaves the game in a browser closes the page, or goes back to the one before.
bool Hub::takesBackKey() const {
    // A press that another receiver has just taken must not also ask whether to quit.
    return PlatformProfile::current().system != PlatformProfile::System::Web && !EventMediator::justTaken();
}

void Hub::processInput() {
    ModalConfirm1::MakeParting(_exitMarigale, Action(Helpers::QuitGame));
}

void Hub::setHamburgerButtonTutorialHighlight(int32_t enable) {
    // Exactly 1 switches on; 0 and any other number switch off. The other two helpers for
    // tutorials read their number the same way.
    highlightForTutorial(*this, *_hamburgerMenuButton, _hamburgerTutorialHighlight.get(), enable == 1);
}

// Static, and therefore registered as a function and not among the methods: it can be called
// without a lobby at hand.
void Hub::tapDailyRewardTutorialButton() {
    MonoModal::Make("modal_daily_reward_progression_main_queue_tutorial");
}

void Hub::setBingoPassButtonTutorialHighlight(int32_t enable) {
    highlightForTutorial(*this, *_missionsButton, _missionsTutorialHighlight.get(), enable == 1);
}

void Hub::bringForward(Object& object, int32_t enable) {
    Helpers::bringForward(object, enable == 1);
}

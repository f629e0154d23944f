#include "features/progression/shelf/shared_story_book_base.hpp"

#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/deferred.hpp"
#include "common/rules/player_room.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "features/progression/mascot/quip_controller.hpp"
#include "features/tutorial/firstplay/modal_meta_unlock_intro.hpp"
#include "framework/core/threader.hpp"
#include "lobby/hub/modal_lobby_progression_base.hpp"
#include "net/commands/progress/missions.hpp"
#include "net/commands/progress/things.hpp"
#include "net/pipeline/server_request.hpp"

using Book = SharedStoryBookBase;

const ClassInfo Book::info("SharedStoryBookBase", &StoryBook::info, makes<Book>(),
                           {field("bookParent", &Book::bookParent),
                            field("dioramaParent", &Book::dioramaParent),
                            field("readStoryButton", &Book::readStoryButton),
                            field("stamp", &Book::stamp),
                            field("cover", &Book::cover),
                            field("title", &Book::title),
                            field("pureVersion", &Book::pureVersion),
                            field("bookInfo", &Book::bookInfo),
                            field("featherParent", &Book::featherParent),
                            field("lock", &Book::lock),
                            field("lightBeams", &Book::lightBeams),
                            field("cleanseQuill", &Book::cleanseQuill),
                            field("infoTitle", &Book::infoTitle),
                            field("infoChapter", &Book::infoChapter),
                            field("villainQuipText", &Book::villainQuipText),
                            field("featherImages", &Book::featherImages),
                            field("chains", &Book::chains),
                            field("corruptionOpen", &Book::corruptionOpen),
                            field("chargeUpEffect", &Book::chargeUpEffect),
                            field("villainQuipController", &Book::villainQuipController),
                            field("featherScaleUpSize", &Book::featherScaleUpSize)});

class Book::StateLocked : public StateOf<Book> {
    void enter() override { _m->setLocked(true); }
};

class Book::StateActive : public StateOf<Book> {};

class Book::StateOpen : public StateOf<Book> {
    void enter() override {
        if (!MonoModal::ScreenIsHidden()) SoundPlayer::PlaySound(_m->modal->openSFX());
        _m->animateOpenBook();
    }
    void exit() override {
        if (!_m->ending()) _m->animateBookClosed();
    }
};

class Book::StateClose : public StateOf<Book> {
    void enter() override {
        _m->afterSeconds(1, whileHere([this] { toState<StateActive>(); }));
    }
};

// The book strains at its chains while the server is asked, and they break only when it has agreed.
class Book::StateUnlock : public StateOf<Book> {
    void enter() override {
        _m->lockTray(true);
        _m->activeSequenceUnlock = _m->doUnlockAnimation().onComplete(whileHere([this] { _both.release(); }));
        Server::CraftingUnlock(_m->_story->id(), whileHere([this](const ServerRequest&) { _both.release(); }));
    }

    // What comes next covers the shelf: first he sees his new book, and hears what Mr. Ombry has to say. Who plays it
    // at once has left by then, and no later lobby shall wait.
    void exit() override {
        constexpr double toBeSeen = 6;
        _m->lockTray(false);
        Game::DelayedCallback(ModalLobbyProgressionBase::releaseObservers, toBeSeen);
    }

    void decide() {
        _m->endStraining();
        if (!_m->isUnlocked()) return (void)toState<StateLocked>();
        _m->animateChains().onComplete(whileHere([this] {
            _m->modal->checkStorybookInteractionState();
            toState<StateOpen>();
        }));
    }

    Threader _both{2, [this] { decide(); }};
};

void Book::initPrefabData(const Text& prefabKey) {
    StoryBook::initPrefabData(prefabKey);
    _story = Story::find(Convert::integer32(data().value_or(Map())["crafting_node"]).value_or(0));
    if (!_story) throw GameError("the book \"" + prefabKey.string() + "\" names no story");

    cover->setPicture(_story->cover());
    title->setText(_story->title());
    stamp->setActive(isBookCleansed());
    enableBookInfo(false);
    if (isUnlocked() || pureVersion)
        toState<StateActive>();
    else
        toState<StateLocked>();
}

TabulonRowPtr Book::craftingPRow() const {
    return Recipes::playerRow(_story->id());
}

TypeRowPtr Book::previousCraftingTRow() const {
    return Recipes::childAt(craftingTRow()->getInt("parent_node"), _story->number() - 1);
}

bool Book::isUnlocked() const {
    return _story->number() == 1 || craftingPRow()->getInt("unlocked") == 1;
}

bool Book::isBookCleansed() const {
    return craftingPRow()->getInt("cleanse_seen") == 1;
}

int32_t Book::getCurrentChapter() const {
    auto last = static_cast<int32_t>(_story->chapters().size());
    int32_t chapter = 1;
    while (chapter < last && _story->inkAtEndOf(chapter) <= _story->ink()) ++chapter;
    return chapter;
}

void Book::bookSelected() {
    selected = true;
    if (state<StateOpen>() || state<StateUnlock>()) return;
    lockTray(false);  // what has something to show locks it again
    if (!state<StateLocked>())
        toState<StateOpen>();
    else if (craftingTRow()->getZML("unlock_ml")->canAfford())
        toState<StateUnlock>();
}

void Book::bookDeselected() {
    selected = false;
    if (state<StateOpen>()) toState<StateClose>();
}

// The one in the middle can be played before the lobby lets it open.
void Book::tapLockedBook() {
    if (state<StateLocked>()) SoundPlayer::PlaySound(modal->tapLockedSfx());
    if (!selected) return modal->restsAt(*this) ? modal->tapPlayStory() : comeToTheMiddle();
    if (state<StateLocked>()) {
        lock->setRotation(0);
        tween::turnTo(lock, 0, 0.6).from(16.f).ease(Ease::OutElastic);
        return bookSelected();  // the server may have refused it before
    }
    if (!state<StateOpen>()) return;
    isBookComplete() ? read() : tapPlay();
}

// The packs of a restored story may have made room for others.
void Book::read() {
    const Text pages = (*data())["chapter_view_prefab"].text();
    Helpers::LoadFullScreenBundles(pages, whileAlive(this, [this, pages] { openDialog(pages); }));
}

void Book::tapPlay() {
    if (ModalMetaUnlockIntro::AskBeforeFirstRound()) return;
    const Value& chapters = (*data())["pregame_prefab"];  // a restored book has none: its pages lead to the round
    openDialog(chapters.none()
                   ? Convert::text(Helpers::PrefabGet((*data())["chapter_view_prefab"].text(), "pre_game_prefab"))
                   : Text(chapters[std::to_string(getCurrentChapter())].text()));
}

void Book::hurry() {
    constexpr double pace = 5;
    activeSequenceOpen.speed(pace);
    activeSequenceUnlock.speed(pace);
}

// A dialog may have to wait for its pack, or never come. More taps meanwhile open no second one.
void Book::openDialog(const Text& prefabKey) {
    constexpr double patience = 3;
    if (_awaitingDialog.waiting() || (_dialog && !_dialog->closing())) return;
    _awaitingDialog = afterSeconds(patience, [] {});
    MonoModal::Make(
        [book = Ref(this)](MonoModal& dialog) {
            if (!book || (book->_dialog && !book->_dialog->closing())) return dialog.object().destroy();
            book->_awaitingDialog.stop();
            book->_dialog = &dialog;
        },
        prefabKey);
}

void Book::lockTray(bool locked) {
    if (modal) locked ? modal->enableInputBlocker() : modal->disableInputBlocker();
}

void Book::updateCraftingRowAnimationFlag() {
    Server::ProgressionFlagCleanseSeen(_story->id());
}

#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/platform/navigation.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/rules/player_room.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/progression/chapter/modal_progression_chapter_view.hpp"
#include "features/progression/story/story.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "lobby/pregame/tiles/chicklet_pre_game.hpp"
#include "sync/unlocks/feature_unlocks_sync.hpp"

using StoryPreGame = ModalProgressionPreGame;

class StoryPreGame::ParentState : public StateOf<StoryPreGame> {};

class StoryPreGame::StatePreGame : public ParentState {
    void enter() override {
        constexpr int32_t preGame = 25;
        FeatureUnlocksSync::Instance().waitForPendingUnlocks(whileHere([this] {
            RollCallLocation::Make(preGame, whileHere([this] { _m->playTutorials(); }), &_m->object())->fire();
        }));
    }
};

class StoryPreGame::StateLoading : public ParentState {
    void enter() override {
        _m->makeRooms(_m->story().currentChapter());
        toState<StatePreGame>();
    }
};

const ClassInfo StoryPreGame::info(
    "ModalProgressionPreGame", &ModalRoomChoice::info, makes<StoryPreGame>(),
    {field("_chapterFillStars", &StoryPreGame::_chapterFillStars), field("_title", &StoryPreGame::_title),
     field("_chapter", &StoryPreGame::_chapter), field("_villain", &StoryPreGame::_villain),
     field("_collectionItemId", &StoryPreGame::_collectionItemId), field("_closeSound", &StoryPreGame::_closeSound),
     field("_closeButton", &StoryPreGame::_closeButton), field("_cardBlocker", &StoryPreGame::_cardBlocker),
     field("_chapterSelectBlocker", &StoryPreGame::_chapterSelectBlocker),
     field("_infoParent", &StoryPreGame::_infoParent),
     field("_infoParentHighlight", &StoryPreGame::_infoParentHighlight), field("_infoBar", &StoryPreGame::_infoBar),
     field("_infoButton", &StoryPreGame::_infoButton), field("_salesPack", &StoryPreGame::_salesPack)},
    {method("tapClose", &StoryPreGame::tapClose), method("tapInfo", &StoryPreGame::tapInfo),
     method("tapOpenChapterView", &StoryPreGame::tapOpenChapterView),
     method("openSalesPack", &StoryPreGame::openSalesPack),
     method("tapCloseDailyRewardTutorial", &StoryPreGame::tapCloseDailyRewardTutorial),
     method("fillProgressStarsDisplay", &StoryPreGame::fillProgressStarsDisplay),
     method("highlightInfoBar", &StoryPreGame::highlightInfoBar),
     method("setDefaultInfoBar", &StoryPreGame::setDefaultInfoBar),
     method("disableCloseButton", &StoryPreGame::disableCloseButton),
     method("enableCloseButton", &StoryPreGame::enableCloseButton),
     method("setCardBlocker", &StoryPreGame::setCardBlocker)},
    {function("setTutorialPause", &StoryPreGame::setTutorialPause)});

namespace {
const DialogSample storyPreGameSample("pregame_*", [] { StoryPreGame::Make({}, "pregame_soup_for_a_dragon"); });
}  // namespace

void StoryPreGame::Make(Step<StoryPreGame> initialization, const Text& prefabKey) {
    auto prepare = [initialization = std::move(initialization)](StoryPreGame& dialog) {
        if (const Value* done = dialog.type()->find("offload_bundles"); done && !done->none())
            AssetBundleLoader::RemoveBundles(dialog.type()->getJsonList("offload_bundles").value_or(List()));
        if (initialization) initialization(dialog);
    };
    Helpers::LoadFullScreenBundles(prefabKey, [=] { MonoModal::Make<StoryPreGame>(prepare, prefabKey); });
}

Story StoryPreGame::story() const {
    std::optional<Story> found = Story::find(Helpers::ToInt32(entry("story_recipe_node")));
    if (!found) throw GameError("the dialog before a round names no story");
    return *found;
}

void StoryPreGame::make() {
    Story own = story();
    ModalRoomChoice::make();
    own.load(whileAlive(this, [this, playlist = own.playlist()] {
        setMusic(playlist);
        Helpers::MusicStartNew(playlist);
    }));
    showStory(own);
    TabulonMLPtr whoBuys = Helpers::settingZML("pregame_sale_req");
    _salesPack->setActive(whoBuys && whoBuys->canAfford());
    followStreak();
    toState<StateLoading>();
}

void StoryPreGame::showStory(const Story& story) {
    Helpers::SetContent(_background.get(), story.softBackground());
    Helpers::SetContent(_villain.get(), List{"prefab", story.villain()});

    auto chapters = static_cast<int32_t>(story.chapters().size());
    _title->setText(story.title());
    _chapter->setText(story.isRestored()
                          ? StringLocalized("story_state_restored").value()
                          : StringLocalized("story_chapter_of", {story.currentChapter(), chapters}).value());
    for (int32_t chapter = 1; const Ref<Image>& star : _chapterFillStars) {
        star->object().parent()->setActive(chapter <= chapters);
        fillProgressStarsDisplay(chapter - 1,
                                 chapter <= story.currentChapter() ? Story::inDrop(story.share(chapter)) : 0);
        ++chapter;
    }
}

void StoryPreGame::fillProgressStarsDisplay(int32_t index, float fill) {
    if (auto star = static_cast<size_t>(index); star < _chapterFillStars.size())
        _chapterFillStars[star]->setFillAmount(fill);
}

void StoryPreGame::makeRooms(int32_t chapter) {
    Text key = Convert::text(entry("chapter_bingo_rooms")[std::to_string(chapter)]);
    _activeBingoHallRow = Helpers::GetPrefabRow(key);
    Value firstRoom = Helpers::PrefabGet(key, "bingo_rooms")["1"];
    TypeRowPtr room = firstRoom.none() ? nullptr : TypeSelect::Select("bingo_rooms", firstRoom);
    if (!room) throw GameError("chapter " + std::to_string(chapter) + " has no rooms");
    makeChicklets(room->getInt("group_id"));
}

void StoryPreGame::initPregameChicklet(ChickletPreGame& chicklet) {
    ModalRoomChoice::initPregameChicklet(chicklet);
    chicklet.togglePlayButton(false);
    chicklet.setRoomData(_activeBingoHallRow);
    chicklet.setCollectionIemId(_collectionItemId);
    chicklet.setCollectionItemArea(!story().isRestored());
}

// Tutorials before the round

// The story's own comes first, then one of the list.
void StoryPreGame::playTutorials() {
    Tweens::current().setSpeed(1);
    Value key = entry("story_tutorial_key");
    if (*pauseTutorials || key.none() || !Helpers::TutorialAvailableFromKey(Convert::text(key)))
        return playListedTutorial();
    holdForTutorial();
    Action next = whileAlive(this, [this] { playListedTutorial(); });
    Helpers::TriggerTutorialWithKey(Convert::text(key), next, [next](bool) { next(); });
}

void StoryPreGame::playListedTutorial() {
    Value names = entry("tutorials_progression");
    if (*pauseTutorials || !names.ifList() || !Helpers::TutorialsAvailable(*names.ifList()))
        return enableChickletButtons();
    holdForTutorial();
    Action done = whileAlive(this, [this] { enableChickletButtons(); });
    Helpers::TriggerTutorials(*names.ifList(), done, [done](bool) { done(); });
}

void StoryPreGame::holdForTutorial() {
    if (!_lobbyPause) _lobbyPause.emplace();
    for (const Ref<ChickletPreGame>& chicklet : _chicklets) chicklet->setButtonDisabledColor();
}

void StoryPreGame::enableChickletButtons() {
    _lobbyPause.reset();
    for (const Ref<ChickletPreGame>& chicklet : _chicklets) {
        chicklet->togglePlayButton(true);
        chicklet->setButtonDisabledDefault();
    }
}

// Taps

void StoryPreGame::close() {
    if (closing()) return;
    SoundPlayer::PlaySoundClip(_closeSound);
    ModalRoomChoice::close();
}

void StoryPreGame::processInput() {
    if (_closeButton->interactable()) ModalRoomChoice::processInput();
}

void StoryPreGame::tapInfo() {
    Value own = entry("prefab_education");
    MonoModal::Make<MonoModal>([](MonoModal& info) { info.setLayer(CanvasManager::Layer::TopMost); },
                               own.none() ? Text("modal_progression_education") : Convert::text(own));
}

void StoryPreGame::tapOpenChapterView() {
    ModalProgressionChapterView::Make([](ModalProgressionChapterView& view) { view.offersPlay = false; },
                                      Convert::text(entry("chapter_view_prefab")));
}

void StoryPreGame::openSalesPack(int32_t prefabId) {
    SalePackages::whenThere([prefabId] { MonoModal::Make(Helpers::GetPrefabKey(prefabId)); });
}

// What tutorials ask for

void StoryPreGame::tapCloseDailyRewardTutorial() {
    afterARound() ? close() : Helpers::reloadContext();
}

void StoryPreGame::highlightInfoBar() {
    constexpr float swing = 6;
    _chapterSelectBlocker->setActive(true);
    _infoBar->setParent(_infoParentHighlight.get(), Placement::KeepWorld);
    _infoBar->setAnchoredPosition({});
    _infoBar->toBack();
    Sequence(this)
        .append(tween::turnTo(_infoButton, swing, 0.5).ease(Ease::InOutCubic))
        .append(tween::turnTo(_infoButton, -swing, 0.5).loops(7, Loop::Yoyo))
        .append(tween::turnTo(_infoButton, 0, 0.5));
}

void StoryPreGame::setDefaultInfoBar() {
    _chapterSelectBlocker->setActive(false);
    _infoBar->setParent(_infoParent.get(), Placement::KeepWorld);
    _infoBar->toBack();
}

void StoryPreGame::disableCloseButton() {
    _closeButton->setInteractable(false);
}

void StoryPreGame::enableCloseButton() {
    _closeButton->setInteractable(true);
}

void StoryPreGame::setCardBlocker() {
    _cardBlocker->object().setActive(true);
    _cardBlocker->setAlpha(1);
    Sequence(this).wait(1.5).append(tween::fadeTo(_cardBlocker, 0, 1)).call([this] {
        _cardBlocker->object().setActive(false);
    });
}

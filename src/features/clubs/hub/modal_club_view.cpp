#include "features/clubs/hub/modal_club_view.hpp"

#include "common/settings/constants.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/areas/shared_club_collection_area.hpp"
#include "features/clubs/areas/shared_club_completion_area.hpp"
#include "features/clubs/areas/shared_club_leader.hpp"
#include "features/clubs/calling/shared_club_card_area.hpp"
#include "features/clubs/calling/shared_club_view_animations.hpp"
#include "features/clubs/card/shared_club_daub_log.hpp"
#include "features/clubs/contest/modal_club_scrap.hpp"
#include "features/clubs/joining/club_invitation.hpp"
#include "features/clubs/joining/modal_alliance_search.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/progression/mascot/quips.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "framework/screens/context.hpp"
#include "fx/decor/pops.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/chat_room.hpp"
#include "net/realtime/socket_manager.hpp"
#include "room/balls/bingo_ball.hpp"

using ClubHub = ModalClubView;

const ClassInfo ClubHub::info(
    "ModalClubView", &MonoModal::info, makes<ClubHub>(),
    {field("_animationBlocker", &ClubHub::_animationBlocker),
     field("_tutorialBlockerFull", &ClubHub::_tutorialBlockerFull),
     field("_collectionArea", &ClubHub::_collectionArea),
     field("_completionArea", &ClubHub::_completionArea),
     field("_clubCardArea", &ClubHub::_clubCardArea),
     field("_clubLeaderArea", &ClubHub::_clubLeaderArea),
     field("_canvasGroup", &ClubHub::_canvasGroup),
     field("_buttonParent", &ClubHub::_buttonParent),
     field("_backgroundCanvas", &ClubHub::_backgroundCanvas),
     field("_chatButtonProgression", &ClubHub::_chatButtonProgression),
     field("_cardAreaOffPosition", &ClubHub::_cardAreaOffPosition),
     field("_collectionAreaOffPosition", &ClubHub::_collectionAreaOffPosition),
     field("_membersBarButtonOffPosition", &ClubHub::_membersBarButtonOffPosition),
     field("_cardAreaOffPositionOutro", &ClubHub::_cardAreaOffPositionOutro),
     field("_collectionAreaOffPositionOutro", &ClubHub::_collectionAreaOffPositionOutro),
     field("_cardAreaRect", &ClubHub::_cardAreaRect),
     field("_collectionAreaRect", &ClubHub::_collectionAreaRect),
     field("_membersBarRect", &ClubHub::_membersBarRect),
     field("_waiting", &ClubHub::_waiting),
     field("_backgroundCanvasFadeInTime", &ClubHub::_backgroundCanvasFadeInTime)},
    {method("init", static_cast<void (ClubHub::*)()>(&ClubHub::init)), method("tapClose", &ClubHub::tapClose),
     method("tapChatProgression", &ClubHub::tapChatProgression), method("setClose", &ClubHub::setClose),
     method("setTutorialFlag", &ClubHub::setTutorialFlag), method("setTutorialBlocker", &ClubHub::setTutorialBlocker),
     method("setCardContentTopLayer", &ClubHub::setCardContentTopLayer),
     method("setCardContentDefault", &ClubHub::setCardContentDefault)});

namespace {
const PerWorld<Ref<ClubHub>> openHub;
constexpr const char* searchForAClub = "modal_alliance_search";
const DialogSample clubRoom("modal_club_view", [] { ClubHub::Make([](ClubHub& hub) { hub.init(); }); });
}  // namespace

class ClubHub::ParentState : public StateOf<ClubHub> {};
class ClubHub::StateLoading : public ParentState {
public:
    void enter() override { _m->load(); }
};
class ClubHub::StateLoaded : public ParentState {};

// Opening

void Helpers::OpenClub() {
    bool member = Game::Me() && Game::Me()->alliance();
    if (!member && opensLater(Constants::FeatureUnlocks::ClubsId)) return;
    if (!member) return MonoModal::Make(searchForAClub);
    if (ClubHub::Open() && ClubHub::Open()->isBeforeHim()) return;
    ModalAllianceSearch::StopLooking();  // an invitation may have taken him in meanwhile
    ClubHub::Make([](ClubHub& hub) { hub.init(); });
}

void ClubHub::Make(Step<ClubHub> initialization, const Text& prefabKey) {
    MonoModal::Make<ClubHub>(std::move(initialization), prefabKey);
}
ClubHub* ClubHub::Open() {
    return openHub->get();
}
bool ClubHub::isBeforeHim() const {
    return !_leaving && !closing() && _club == Text(std::to_string(Game::Me()->getInt("alliance"))) && isOnTop();
}
void ClubHub::InteractButtons(bool active) {
    if (Open()) Open()->_canvasGroup->setInteractable(active);
}
bool ClubHub::isProgressionLobby() {
    return Game::Context() && Game::Context()->object().name() == Constants::General::LobbyContext;
}

void ClubHub::onCreated() {
    MonoModal::onCreated();
    _intro = playIntroAnimation();
}

void ClubHub::init(const ServerRequest& reply) {
    _r = keepReply(reply);
    init();
}

void ClubHub::init() {
    if (!Game::Me() || !Game::Me()->alliance()) {
        MonoModal::Make(searchForAClub);
        return close();
    }
    _club = Game::Me()->alliance()->id();
    if (Text ball = BingoBall::equippedTemplate(); MonoPooler::PoolSize(ball) == 0) MonoPooler::Create(ball);
    Game::Me()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { userUpdated(); });
    _clubCardArea->clubBingoBegin.add(this, [this] { _canClose = false; });
    _clubCardArea->clubBingoEnd.add(this, [this] {
        setClose(1);
        playTutorials();
    });
    _showWaiting = Sequence(this);
    _showWaiting.wait(0.5).append(tween::fadeTo(_waiting, 1, 0.3));  // a quick reply comes before that
    toState<StateLoading>();
}

void ClubHub::make() {
    if (closing()) return;
    if (ClubHub* before = Open()) before->leaveAtOnce();
    MonoModal::make();
    *openHub = this;
    if (_chatButtonProgression) _chatButtonProgression->object().setActive(isProgressionLobby());
}

// Loading

void ClubHub::load() {
    if (_r) return gotCollection(*_r);
    _asked = ServerTime::Now();
    Server::ClubCollection(false, whileAlive(this, [this](const ServerRequest& reply) { gotCollection(reply); }));
}

void ClubHub::hideWaiting() {
    _showWaiting.kill();
    tween::fadeTo(_waiting, 0, 0.3);
}

void ClubHub::gotCollection(const ServerRequest& reply) {
    if (_leaving) return;
    if (!reply.wasSuccessful()) {
        explainRefusal(reply);
        return leaveAtOnce();
    }
    _r = keepReply(reply);
    int64_t current = collection()["id"].integer(), leftOver = 0;
    for (TabulonRow& keepsake : (*Game::Me())["club_collection_items"])
        if (keepsake.getLong("schedule_id") < current) leftOver += keepsake.getLong("amount");
    leftOver < 1 ? showAreas() : sellLeftOver();
}

// Keepsakes of earlier weeks complete nothing any more. Who closes the offer is paid all the same, and sees it.
void ClubHub::sellLeftOver() {
    auto clear = [this] {
        Server::ClubClearItems([self = Ref(this)](const ServerRequest& reply) {
            afterClosing(ModalItemsReceived::Make(TabulonML::Make(reply["paid"])), [self] {
                if (self) self->showAreas();
            });
        });
    };
    ModalClubScrap::Make([self = Ref(this), clear](ModalClubScrap& offer) {
        if (!self) return offer.object().destroy();
        offer.init(static_cast<int32_t>(self->collection()["id"].integer()));
        offer.onClose.add(self.get(), clear);
    });
}

void ClubHub::showAreas() {
    if (_leaving) return;
    toState<StateLoaded>();
    if (_collectionArea) _collectionArea->init(*this, *_r);
    if (!_r) return;  // its week ended while left-over keepsakes were sold, and the next one is on its way
    hideWaiting();
    if (_completionArea) _completionArea->init(scheduleId());
    _clubCardArea->init(*_r);
    if (_clubLeaderArea) _clubLeaderArea->init(scheduleId());
    tween::fadeTo(_collectionAreaRect, 1, 0.3);
    if (!_clubCardArea->bingoReady()) playTutorials();  // they are about calling numbers
}

// A server that has no next collection yet is not asked every second.
void ClubHub::eventEnd() {
    constexpr int32_t patience = 30;
    int32_t next = _asked > endTime() ? _asked + patience : endTime() + 1;
    if (!state<StateLoaded>() || ServerTime::Now() < next) return;
    _r = nullptr;
    toState<StateLoading>();
}

Value ClubHub::collection() const {
    return _r && (*_r)["collection"].ifMap() ? (*_r)["collection"] : Value();
}
int32_t ClubHub::scheduleId() const {
    return state<StateLoaded>() ? static_cast<int32_t>(collection()["id"].integer()) : 0;
}
int32_t ClubHub::endTime() const {
    return static_cast<int32_t>(collection()["end_time"].integer());
}

// Motion

Sequence ClubHub::playIntroAnimation() {
    auto putAt = [](const Ref<Object>& part, std::optional<float> x, std::optional<float> y) {
        Vec2 place = part->anchoredPosition();
        part->setAnchoredPosition({x.value_or(place.x), y.value_or(place.y)});
    };
    _animationBlocker->setActive(true);
    _backgroundCanvas->setAlpha(0);
    putAt(_collectionAreaRect, {}, _collectionAreaOffPosition);
    putAt(_cardAreaRect, {}, _cardAreaOffPosition);
    putAt(_membersBarRect, _membersBarButtonOffPosition, {});

    Sequence intro(this);
    if (_clubLeaderArea) _clubLeaderArea->playIntroAnimation();
    intro.call([this] { tween::fadeTo(_backgroundCanvas, 1, _backgroundCanvasFadeInTime); })
        .append(tween::moveYTo(_cardAreaRect, 0, 0.5).ease(Ease::OutBack, 1.1))
        .join(tween::moveYTo(_collectionAreaRect, 0, 0.5).ease(Ease::OutBack, 1.1))
        .join(tween::moveXTo(_membersBarRect, 0, 0.5).ease(Ease::OutCubic))
        .call([this] {
            if (_collectionArea) _collectionArea->startLoopingBoxAnim();
            _animationBlocker->setActive(false);
            _introAnimationDone = true;
            IntroAnimationComplete();
        });
    return intro;
}

Sequence ClubHub::playOutroAnimation() {
    _intro.kill();
    hideWaiting();
    if (auto* calls = Scene::current().findComponent<SharedClubDaubLog>()) calls->leave();
    if (_collectionArea) _collectionArea->killLoopingBoxAnim();
    if (auto* henrik = _membersBarRect->getBelow<Quips>()) henrik->fallSilent();
    if (auto* flight = object().getBelow<SharedClubViewAnimations>())  // a ball may be in the air
        tween::fadeTo(*flight->object().get<CanvasGroup>(), 0, 0.15);
    tween::fadeTo(_buttonParent, 0, 0.15);
    _buttonParent->setInteractable(false);
    // A tablet is higher than the authored way, and below a phone's room lies its home bar.
    constexpr float homeBar = 100;
    float way = object().rect().height + homeBar;
    float down = std::min(_cardAreaOffPositionOutro, -way), up = std::max(_collectionAreaOffPositionOutro, way);
    Sequence outro(this);
    outro.insert(0, tween::moveXTo(_membersBarRect, _membersBarButtonOffPosition, 0.5).ease(Ease::OutCubic))
        .insert(0, tween::moveYTo(_cardAreaRect, down, 0.5).ease(Ease::OutCubic))
        .insert(0, tween::moveYTo(_collectionAreaRect, up, 0.5).ease(Ease::OutCubic))
        .insert(0, tween::fadeTo(_backgroundCanvas, 0, _backgroundCanvasFadeInTime));
    if (_clubLeaderArea) outro.insert(0, _clubLeaderArea->playOutroAnimation());
    return outro;
}

// Leaving

void ClubHub::tapClose() {
    if (held() || std::exchange(_leaving, true)) return;
    SharedClubCardArea::StopAutoCall();
    _animationBlocker->setActive(true);
    onLeaving();
    playOutroAnimation().call([this] {
        leaveAtOnce();  // also when something has begun to hold it meanwhile
    });
}

void ClubHub::close() {
    if (ending() || held()) return;
    for (PopcornAnimation* popcorn : object().getAllBelow<PopcornAnimation>()) popcorn->done();
    if (Open() == this) *openHub = nullptr;
    MonoModal::close();
}

void ClubHub::processInput() {
    if (!held()) tapClose();
}

void ClubHub::userUpdated() {
    Alliance* club = Game::Me()->alliance();
    if (!club && !held()) return tapClose();
    if (!club || club->id() != _club) leaveAtOnce();
}

void ClubHub::leaveAtOnce() {
    _mustClose = true;
    close();
}

void ClubHub::holdEnded() {
    if (_mustClose && !held()) close();
}

void ClubHub::tapChatProgression() {
    auto* chat = SharedChatClient::Singleton();
    if (!chat || !isProgressionLobby()) return;
    chat->tapTab();
    if (!chat->isVisible()) return;
    // Who has just joined the club is still on his way into its chat.
    SocketManager::whenInRoom(SharedChatClient::ClubRoom, [chat = Ref(chat)](SocketManager::ChatRoom&) {
        if (chat && chat->isVisible()) chat->openToTab(SharedChatClient::ClubRoom);
    });
}

// For tutorials

bool ClubHub::hasAvailableTutorials() const {
    return Helpers::TutorialsAvailable(Helpers::TutorialsOf(*this));
}
void ClubHub::playTutorials() {
    Helpers::TriggerTutorials(Helpers::TutorialsOf(*this));
}
void ClubHub::putOffTutorials() {
    for (const auto& lesson : Zolvane::Tutorial::Tutorial::Running()) lesson->giveUp();
}
void ClubHub::setClose(int32_t on) {
    _canClose = on == 1;
    holdEnded();
}
void ClubHub::setTutorialFlag(int32_t on) {
    _inTutorial = on == 1;
    holdEnded();
}
void ClubHub::setTutorialBlocker(int32_t on) {
    _tutorialBlockerFull->setActive(on == 1);
}
void ClubHub::setCardContentTopLayer() {
    _cardAreaHome = _clubCardArea->object().parent();
    _clubCardAreaSiblingIndex = _clubCardArea->object().siblingIndex();
    TransformExtensions::SetCanvasLayer(_clubCardArea->object(), CanvasManager::Layer::TopMost, Placement::KeepWorld);
}
void ClubHub::setCardContentDefault() {
    if (!_cardAreaHome) return;
    _clubCardArea->object().setParent(_cardAreaHome.get(), Placement::KeepWorld);
    _clubCardArea->object().setSiblingIndex(_clubCardAreaSiblingIndex);
}

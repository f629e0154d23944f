/*
 * Runs the decorating screen, which shows either a scrolling row of all rooms or the inside of one
 * room. The areas' rooms are laid end to end in `_roomNodes`, and that order gives both their
 * place in the row and the number in their asset names. createTray() fills either view, and
 * scrollNodeToTarget() moves whichever tray it is given. When a room or an area is finished, a
 * celebration plays first; afterwards the pause and the waiting observers are released, which lets
 * the next step begin.
 */
#include "features/decorating/scroller/modal_vovudi_vevov_scroll_single1.hpp"

#include <numeric>

#include "base/log/log.hpp"
#include "base/text/characters.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/audio/playlist.hpp"
#include "common/content/content_slot.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/rules/player_room.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/items/chicklet_vovudi_vevov.hpp"
#include "features/decorating/progress/shared_vovudi_vevov_progress.hpp"
#include "features/decorating/recipe/modal_recipe_crafting_vovudi_vevov1.hpp"
#include "features/decorating/scroller/polishing_scroll_parallax_tray.hpp"
#include "features/decorating/scroller/room_host.hpp"
#include "features/decorating/scroller/shared_vovudi_vevov_icon_tray.hpp"
#include "features/decorating/side/modal_node_completed3.hpp"
#include "features/passes/missions/shared_missions_single.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"

using Scroller = ModalVovudiVevovScrollSingle1;

const ClassInfo Scroller::info(
    "ModalVovudiVevovScrollSingle1", &ModalVovudiVevov::info, makes<Scroller>(),
    {field("_mascotAnchor", &Scroller::_mascotAnchor), field("_logo", &Scroller::_logo),
     field("_backdrop", &Scroller::_backdrop), field("_veil", &Scroller::_veil),
     field("_spotlight", &Scroller::_spotlight), field("_roomAnchor", &Scroller::_roomAnchor),
     field("_decorAnchor", &Scroller::_decorAnchor), field("_backgroundAnchor", &Scroller::_backgroundAnchor),
     field("_backMostAnchor", &Scroller::_backMostAnchor), field("_areaScroll", &Scroller::_areaScroll),
     field("_parallaxLayers", &Scroller::_parallaxLayers), field("_sides", &Scroller::_sides),
     field("_closeButton", &Scroller::_closeButton), field("_backButton", &Scroller::_backButton),
     field("_inventoryToast", &Scroller::_inventoryToast), field("_designerPassButton", &Scroller::_designerPassButton),
     field("_host", &Scroller::_host), field("_gift", &Scroller::_gift), field("_missions", &Scroller::_missions)},
    {method("updateTopBar", &Scroller::updateTopBar), method("tapDesignerPass", &Scroller::tapDesignerPass)});

void Scroller::Make(Step<Scroller> initialization, const Text& prefabKey) {
    Helpers::LoadFullScreenBundles(prefabKey, [=] { MonoModal::Make<Scroller>(initialization, prefabKey); });
}

// Building it

void Scroller::make() {
    // inPack(), the music and the designer pass build their names from this, so it is read before
    // anything is created.
    _eventAcronym = Convert::text(setting("acronym"));
    ModalVovudiVevov::make();
    Helpers::CreateSceneObject(inPack("area", "Area_Backmost"), _backMostAnchor.get());
    setUpDesignerPass();
    // Without an operation there is nothing to dress or to count missions for. setUpDesignerPass()
    // copes with that case and has already run.
    if (!_op) return _sides->object().setActive(false);
    dress();
    // A group that is absent or unreadable counts as 0, and the missions stay hidden.
    int32_t missionGroup = Convert::integer32(_op->data()["mission_group"]).value_or(0);
    _missions->object().setActive(missionGroup > 0);
    if (missionGroup > 0) _missions->init(missionGroup);
    _areaScroll->onMoved.add(this, &Scroller::updateTopBar);
    onPieceArrived.add(this, [this](const CraftingNode&) {
        _host->praise();
        progressInfo()->updateProgress();
    });
}

// "area" and "RoomTray" of the season "House" are ["house_area", "House_RoomTray"].
Value Scroller::inPack(std::string_view pack, std::string_view thing) const {
    return List{Characters::lower(_eventAcronym) + "_" + std::string(pack),
                _eventAcronym.string() + "_" + std::string(thing)};
}

void Scroller::dress() {
    Text general = Characters::lower(_eventAcronym) + "_general";
    // The bundle may arrive after the dialog has gone, hence whileAlive().
    AssetBundleLoader::whenLoaded(general, whileAlive(this, [this, general] {
                                      setMusic(Json::write(List{general, "eventPlaylist"}));
                                      Helpers::MusicStartNew(music());
                                  }));
    if (Text logo = Helpers::getBundlePath(Constants::Settings::EventLogoPath, _eventAcronym); !logo.empty())
        Helpers::SetContent(_logo.get(), logo);
    Helpers::SetContent(_mascotAnchor.get(), _op->getMascot());
}

void Scroller::setupCraftingNodes() {
    // Areas of three and four rooms give seven entries, with the second area's first room at index
    // 3. The rooms are appended, so a second call would double the row.
    for (const CraftingNode& area : _op->Nodes())
        _roomNodes.insert(_roomNodes.end(), area.childNodes().begin(), area.childNodes().end());
}

void Scroller::createCraftingNodes(const CraftingNode& parentNode) {
    _closeButton->setActive(isStateArea());
    _backButton->setActive(isStateRoom());
    if (isStateRoom()) return createRoom(parentNode);
    // The row is built once and kept while the player is inside a room; coming back just scrolls
    // it.
    if (!_roomTray) createAreaTray();
    showBackdrop(parentNode);
    showSides(true);
    // Until areaBoundsSetup() clears this, updateTopBar() ignores movement, since the borders
    // between the areas are not measured yet.
    _initialScroll = true;
    scrollToRoom(_lastVisitRoomNode ? *_lastVisitRoomNode : *_op->getActiveRoomNode(), 0);
}

SharedVovudiVevovIconTray* Scroller::createTray(const Value& source, Object& anchor,
                                                const std::vector<CraftingNode>& nodes) {
    clearAnchor(anchor);
    Object* made = Helpers::CreateSceneObject(source, &anchor);
    auto* tray = made ? made->get<SharedVovudiVevovIconTray>() : nullptr;
    if (tray) tray->makePlaces(nodes.size());
    // Nodes and chicklets are matched by index below, so their numbers must agree. A mismatch is
    // logged and yields no tray, which the callers have to expect.
    if (!tray || tray->chicklets().size() != nodes.size()) {
        Log::error("the tray " + Json::write(source) + " does not hold " + std::to_string(nodes.size()) + " items");
        return nullptr;
    }
    bool rooms = isStateArea();
    for (size_t i = 0; i < nodes.size(); ++i)
        tray->chicklets()[i]->setupChicklet({.op = *_op,
                                             .node = nodes[i],
                                             .modal = *this,
                                             .isRoom = rooms,
                                             .premiumEffect = !rooms && _op->isPremiumRoot(nodes[i])},
                                            rooms ? nullptr : _inventoryToast.get());
    return tray;
}

void Scroller::createAreaTray() {
    _roomTray = createTray(inPack("area", "RoomTray"), *_roomAnchor, _roomNodes);
    if (!_roomTray) return;
    _areaScroll->setContent(&_roomTray->object());
    constexpr const char* layers[] = {"Area_Background2", "Area_Background1", "Area_Midground"};
    // The shorter of the two lists decides, so fewer than three authored layers are allowed. Each
    // layer is tied to the row's tray.
    for (size_t i = 0; i < std::min(std::size(layers), _parallaxLayers.size()); ++i)
        _parallaxLayers[i]->init(inPack("area", layers[i]), &_roomTray->object());
}

void Scroller::createRoom(const CraftingNode& room) {
    auto found = std::ranges::find(_roomNodes, room.nodeId(), &CraftingNode::nodeId);
    if (found == _roomNodes.end()) return Log::error("Room node not found. Id: " + std::to_string(room.nodeId()));
    // Rooms are numbered from 1 across all areas. Index 3 of the season "House" loads its tray as
    // ["house_rm4", "House_Rm4_Tray"].
    std::string number = std::to_string(found - _roomNodes.begin() + 1);
    clearAnchor(*_backgroundAnchor);
    Helpers::CreateSceneObject(inPack("rm" + number, "Rm" + number + "_Background"), _backgroundAnchor.get());
    _decorTray = createTray(inPack("rm" + number, "Rm" + number + "_Tray"), *_decorAnchor, room.childNodes());
    if (_decorTray) _decorTray->furnish(room);

    // The room settles from slightly too large to its true size, as if the player had stepped in.
    Object& inside = *activeStateObject();
    inside.setScale(1.08f);
    tween::scaleTo(&inside, 1, 0.45).ease(Ease::OutCubic);
    _gift->fetch(room);
}

void Scroller::clearRoom() {
    if (!_decorAnchor) return;
    // The glide moves the tray that is about to be cleared, so it has to stop first. The veil's
    // own tweens are ended as well, or they could raise its alpha again after it is set to 0.
    _gliding.kill();
    clearAnchor(*_decorAnchor);
    clearAnchor(*_backgroundAnchor);
    Tweens::current().kill(_veil.get());
    _veil->setAlpha(0);
}

void Scroller::roomBoundsSetup() {
    // The action is taken out before it runs, so it runs once at most and may leave a new one
    // behind. If the room's tray could not be made, it is dropped.
    if (Action next = std::exchange(_afterDecorCreated, {}); next && _decorTray) next();
}

// The row of rooms

void Scroller::areaBoundsSetup() {
    if (!_roomTray) return;
    _boundaries.clear();
    // A room with sequence number 1 begins a new area, and the border lies halfway between it and
    // the room before. If those two are centred at -900 and -1300, the border is -1100. The first
    // area has none, because the loop starts at the second room.
    for (size_t i = 1; i < _roomNodes.size(); ++i)
        if (_roomNodes[i].getSequenceNumber() == 1)
            _boundaries.push_back(
                std::midpoint(calculateScrollDistance(_roomNodes[i - 1]), calculateScrollDistance(_roomNodes[i])));
    _initialScroll = false;
    updateTopBar();
    // A player who returns from a room stays where he was; the search for something ready is for a
    // visit that has no last room.
    if (!_lastVisitRoomNode) showWhatIsReady();
}

// The lobby's badge also counts pieces that can be made again, and they may stand in a room that he has long left.
void Scroller::showWhatIsReady() {
    auto ready = [](const CraftingNode& room) {
        return room.isUnlocked() &&
               (room.canCraft() || std::ranges::any_of(room.childNodes(), &CraftingNode::worthMaking));
    };
    // The row already stands at the active room. If that has something to offer, there is no need
    // to move; otherwise the search runs from the end, so the latest ready room wins.
    if (ready(*_op->getActiveRoomNode())) return;
    auto latest = std::ranges::find_if(_roomNodes.rbegin(), _roomNodes.rend(), ready);
    if (latest != _roomNodes.rend()) scrollToRoom(*latest, 1);
}

// The place of the tray at which that room stands in the middle.
float Scroller::calculateScrollDistance(const CraftingNode& room) const {
    ChickletVovudiVevov* item = _roomTray->find(room.nodeId());
    if (!item) return 0;
    // The result does not depend on how far the row is scrolled now. With the tray at -500 and the
    // room 300 right of the middle, it is -800; once there, the offset is 0 and the result is
    // still -800.
    return _roomTray->object().anchoredPosition().x - _roomAnchor->toLocal(item->object().worldPosition()).x;
}

void Scroller::scrollToRoom(const CraftingNode& node, double duration, Action callback) {
    scrollNodeToTarget(roomTray(), node, _roomAnchor.get(), duration, std::move(callback));
}

Sequence Scroller::scrollToRoomSequence(const CraftingNode& node, double duration) {
    return scrollNodeToTargetSequence(roomTray(), node, _roomAnchor.get(), duration);
}

void Scroller::scrollNodeToTarget(SharedVovudiVevovIconTray* tray, const CraftingNode& node, Object* target,
                                  double duration, Action callback) {
    // The callback runs even when there is nothing to scroll, so that a chain of steps does not
    // stall.
    if (!tray) return callback ? callback() : void();
    if (tray == decorTray()) return scrollToDecoration(node, target, duration, std::move(callback));
    // Without a target the room goes to the middle. A target 200 left of it shifts the destination
    // by -200.
    float offMiddle = target ? _roomAnchor->toLocal(target->worldPosition()).x : 0;
    _areaScroll->moveTo({calculateScrollDistance(node) + offMiddle, 0}, duration, std::move(callback));
}

Sequence Scroller::scrollNodeToTargetSequence(SharedVovudiVevovIconTray* tray, const CraftingNode& node, Object* target,
                                              double duration) {
    // The scroll starts when the sequence reaches it, perhaps long after this call. So the node is
    // copied and the tray and the target are held as Refs. The wait covers the scroll, which runs
    // outside this sequence.
    return Sequence(this)
        .call([this, tray = Ref(tray), node, target = Ref(target), duration] {
            scrollNodeToTarget(tray.get(), node, target.get(), duration);
        })
        .wait(duration);
}

void Scroller::updateTopBar() {
    if (_initialScroll || !isStateArea()) return;
    float x = _roomTray->object().anchoredPosition().x;
    // The tray moves left as the player goes on, so each border greater than x has been passed.
    // With borders at -1100 and -2600, x = -1500 gives 1, the second area, and x = -500 gives 0,
    // the first.
    auto passed = std::ranges::count_if(_boundaries, [x](float boundary) { return x < boundary; });
    const CraftingNode& area = _op->Nodes()[static_cast<size_t>(passed)];
    // This runs on every movement, so the bar and the backdrop are renewed just when a border is
    // crossed.
    if (area.nodeId() == _activeAreaNode->nodeId()) return;
    _activeAreaNode = area;
    progressInfo()->updateContent(area, _op->isFinalArea(area));
    showBackdrop(area);
}

// An area may bring a picture of its own, which lies over the farthest layer.
void Scroller::showBackdrop(const CraftingNode& area) {
    Value picture = area.data().value_or(Map())["backdrop"];
    if (!picture.none()) Helpers::SetContent(_backdrop.get(), picture);
    Tweens::current().kill(_backdrop.get());
    // An area without a picture fades out the one that is still set. During the initial scroll the
    // change is immediate.
    tween::fadeTo(_backdrop, !picture.none(), _initialScroll ? 0 : 0.5);
}

// Inside a room

void Scroller::showSides(bool shown) {
    // Taps are switched at once, not after the fade, so buttons that are on their way out no
    // longer answer.
    _sides->setTakesTaps(shown);
    Tweens::current().kill(_sides.get());
    tween::fadeTo(_sides, shown, 0.3);
}

void Scroller::scrollToDecoration(const CraftingNode& node, Object* target, double duration, Action callback) {
    constexpr float besideTheTarget = 64, veiled = 0.62f;
    ChickletVovudiVevov* item = _decorTray ? _decorTray->find(node.nodeId()) : nullptr;
    if (!item) return callback ? callback() : void();
    // Without a target the place stays (0, 0), the tray's rest, and the steps below undo the veil,
    // the spotlight and the singling out. With a target at (-300, 50) and the item at (200, -20)
    // in the tray, the tray goes to (-436, 70), which puts the item 64 right of the target.
    Vec2 place;
    if (target)
        place = _decorAnchor->toLocal(target->worldPosition()) - item->object().anchoredPosition() +
                Vec2{besideTheTarget, 0};
    _decorTray->singleOut(target ? item : nullptr, 0.3);
    showSides(!target);
    if (target) _spotlight->setWorldPosition(target->worldPosition());
    _gliding.kill();
    _gliding = Sequence(this);
    _gliding.append(tween::moveTo(&_decorTray->object(), place, duration).ease(Ease::OutCubic))
        .join(tween::fadeTo(_veil, target ? veiled : 0, std::min(duration, 0.3)))
        .join(tween::scaleTo(_spotlight, target ? 1.f : 0.f, duration / 2));
    if (callback) _gliding.call(std::move(callback));
}

void Scroller::setRectMovementType(SharedVovudiVevovIconTray* tray, ScrollView::Movement type) {
    if (!tray) return;
    if (tray == roomTray()) return _areaScroll->stop(), _areaScroll->setMovement(type);
    _gliding.kill();
    // A room has no scroll view, so any type but Free sends its tray back to rest. The first
    // decoration merely satisfies the lookup; without a target it has no influence on the place.
    if (type != ScrollView::Movement::Free) scrollToDecoration(_activeRoomNode->childNodes().front(), nullptr, 0.5);
}

void Scroller::openDecorationNode(const CraftingNode& node) {
    if (ChickletVovudiVevov* item = _decorTray ? _decorTray->find(node.nodeId()) : nullptr) item->tapOpenNode();
}

void Scroller::animateToCraftingModal(const CraftingNode& node, Action callback) {
    Ref room = _roomTray ? _roomTray->find(node.nodeRow()->getInt("parent_node")) : nullptr;
    bool isTaught = !lessons().empty();  // which begins with the rooms
    // If the trip cannot be made, the caller's callback still runs, and at once.
    if (!room || listenersPaused() || isTaught) return callback ? callback() : void();
    _sharedDesignerPass->object().setActive(false);
    setAnimationScreen(true);
    Sequence(this)
        .append(scrollToRoomSequence(*room->node(), 1))
        .call([=, this] {
            // This is set before the room is opened, because roomBoundsSetup() picks it up when
            // the room's tray is in place. The pause is checked again after the 0.4 seconds, since
            // something else may have begun meanwhile.
            _afterDecorCreated = [=, this] {
                afterSeconds(0.4, [=, this] { listenersPaused() ? void() : openDecorationNode(node); });
            };
            room->tapOpenNode();
        })
        .wait(0.5)
        .call([=, this] {
            // The screen stays covered if the listeners have been paused in the meantime;
            // otherwise the player gets it back.
            setAnimationScreen(listenersPaused());
            if (callback) callback();
        });
}

// Finishing

void Scroller::celebrate(const CraftingNode& node, Action afterwards) {
    // An open recipe would lie over the room that is being celebrated.
    closeRecipe();
    showSides(false);
    ModalNodeCompleted3::Make(*_op, node, {}, whileAlive(this, std::move(afterwards)), {},
                              Convert::text(setting("modal_node_completed")));
}

// Tags and buttons leave, so that the room is seen whole, and its pieces hop one after the other.
void Scroller::roomCrafted(const CraftingNode& room) {
    progressInfo()->completeBar(SharedCraftingProgress::Filling::Tween);
    Sequence joy(this);
    joy.wait(1).call([=, this] {
        celebrate(room, [this] {
            // Forgetting the decoration and going back to the row come before the release, so
            // whatever was waiting finds the row and not the finished room.
            lastVisitDecorationNode.reset();
            tapBack();
            releaseObservers();
            releasePause();
        });
    });
    if (!_decorTray) return;
    auto items = _decorTray->chicklets();
    // Sorted by place, the pieces hop from left to right: the first at 1.6 seconds, the next at
    // 1.82 and 2.04. Each step is bound to its own piece, because the tray may be cleared while
    // the sequence still runs.
    std::ranges::sort(items, {}, [](auto& item) { return item->object().anchoredPosition().x; });
    for (size_t i = 0; i < items.size(); ++i) {
        items[i]->disableDim();
        joy.insertCall(1, whileAlive(items[i].get(), [item = items[i]] { item->fadeTags(0, 0.3); }));
        joy.insertCall(1.6 + 0.22 * double(i), whileAlive(items[i].get(), [item = items[i]] { item->hop(); }));
    }
}

void Scroller::areaCrafted(const CraftingNode& area) {
    bool last = _op->isFinalArea(area);
    progressInfo()->showCaseComplete(last);
    progressInfo()->completeBar(SharedCraftingProgress::Filling::Tween);
    afterSeconds(1, [=, this] {
        celebrate(area, [=, this] {
            showSides(true);
            // After the last area there is no row to move on to, so the pause and the observers
            // are released right here.
            if (!last) return goToNextArea(area);
            releasePause();
            releaseObservers();
        });
    });
}

// The release makes the next area's first room ask for its unlocking, which waits in `nextAreaChicklet`. When
// the release has begun another celebration, the room asks again after that.
void Scroller::goToNextArea(const CraftingNode& finished) {
    _areaAnim = true;
    _lastVisitRoomNode.reset();
    lastVisitDecorationNode.reset();
    _activeAreaNode = finished;
    releasePause();
    // The area in which the release and the request take place differs: during the release it is
    // the finished one, during the request the operation's active one. Afterwards it is set back
    // to the finished one, so updateTopBar() sees a change when the border is passed.
    _activeAreaNode = _op->getActiveParentNode();
    _areaAnim = false;
    // Emptying the slot keeps an old request from being repeated at the next area.
    if (Ref<ChickletVovudiVevov> first = std::exchange(nextAreaChicklet, nullptr); first && !listenersPaused())
        first->requestAnimation();
    _activeAreaNode = finished;  // until the row has scrolled past the border
    afterSeconds(5, [this] {
        releaseObservers(whileAlive(this, [this] { _op->onFinalArea() ? premiumEducation() : void(); }));
    });
}

void Scroller::payStartSupplyBox(Action onClose) {
    Value name = setting("tutorial_speaker");
    TypeRow* speaker = TypeSelect::Select("tutorial_speakers")->firstWhere("name", name.text("vovudi_vevov_speaker"));
    // If the named speaker has no row, the season's mascot speaks in its place.
    payStarterBox(speaker ? speaker->getString("sprite") : _op->getMascot(), SharedMascot::Facing::AsDrawn,
                  std::move(onClose));
}

// Leaving

void Scroller::closeRecipe() {
    CloseModalsOfType<ModalRecipeCraftingVovudiVevov1>();
}

void Scroller::tapBack() {
    if (!isStateRoom()) return;
    closeRecipe();
    // A recipe still waiting for its room must not open in the next room that is entered.
    _afterDecorCreated = nullptr;
    showArea();
}

void Scroller::setUpDesignerPass() {
    bool offered = _op && SharedDesignerPass::launched();
    _designerPassButton->setActive(offered);
    if (offered) _sharedDesignerPass->initialize(_eventAcronym);
    // The pass is switched off before the two handlers are attached, so this first change does not
    // reach them.
    _sharedDesignerPass->object().setActive(false);
    _sharedDesignerPass->OnEnabled.add(this, &Scroller::hideDesignerPassElements);
    _sharedDesignerPass->OnDisabled.add(this, &Scroller::showDesignerPassElements);
}

void Scroller::setDesignerPassElements(bool shown) {
    for (Object* element : {&_sides->object(), headerParent(), &_areaScroll->object()}) element->setActive(shown);
    // Inside a room the back button does this work, so leaving the pass there must not bring the
    // close button out.
    _closeButton->setActive(shown && !isStateRoom());
}

void Scroller::tapDesignerPass() {
    Renderer::dissolve();
    _sharedDesignerPass->object().setActive(true);
    _sharedDesignerPass->tryRollcall();
}

void Scroller::tapClose() {
    // Each tap leaves one level: first the designer pass, then the room, and last the dialog
    // itself.
    if (showsDesignerPass()) {
        Renderer::dissolve();
        return _sharedDesignerPass->object().setActive(false);
    }
    isStateRoom() ? tapBack() : close();
}

void Scroller::processInput() {
    // The back key does what the close button does, but not during a tutorial or while the
    // animation screen is up.
    if (!isTutorialActive() && !animationScreen()->activeSelf()) tapClose();
}

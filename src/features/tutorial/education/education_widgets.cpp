/*
 * Fills the parts of an education's pages with numbers and names from the player's progress and
 * the type tables. The group of rooms reads its dialog's row on start, selects the rooms and hands
 * one to each card by init(), which then sets its texts, its state and its areas. The capsule and
 * the instructions have no such step and fill themselves on start. Where the row or a table has
 * nothing to give, texts mostly stay as they were authored.
 */
#include "features/tutorial/education/education_widgets.hpp"

#include <cmath>

#include "base/text/format.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/dates.hpp"
#include "common/game/session.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"
#include "framework/widgets/shared_popup_text.hpp"

using RoomCard = ChickletEducationBingoRoom2;
using RoomGroup = SharedEducationBingoRoomGroup2;
using EventsCapsule = SharedEducationCapsule;
using Instructions = SharedEducationPremiumMilestoneInstructions;

const ClassInfo RoomCard::info(
    "ChickletEducationBingoRoom2", &MonoStateMachine::info, makes<RoomCard>(),
    {field("_xpMultiplier", &RoomCard::_xpMultiplier), field("_numberOfRewards", &RoomCard::_numberOfRewards),
     field("_numberOfClubBalls", &RoomCard::_numberOfClubBalls), field("_unlockText", &RoomCard::_unlockText),
     field("_rewardIcon", &RoomCard::_rewardIcon), field("_rewardName", &RoomCard::_rewardName),
     field("_clubBallArea", &RoomCard::_clubBallArea), field("_grayScaleMat", &RoomCard::_grayScaleMat),
     field("_greyscaleEventItemParents", &RoomCard::_greyscaleEventItemParents),
     field("_lockedEventArea", &RoomCard::_lockedEventArea), field("_sharedPopupText", &RoomCard::_sharedPopupText),
     field("_designerPointsArea", &RoomCard::_designerPointsArea),
     field("_designerPointMultText", &RoomCard::_designerPointMultText)},
    {method("tapCapsulePreEvent", &RoomCard::tapCapsulePreEvent)});
const ClassInfo RoomGroup::info("SharedEducationBingoRoomGroup2", &MonoStateMachine::info, makes<RoomGroup>(),
                                {field("chicklets", &RoomGroup::chicklets), field("_myModal", &RoomGroup::_myModal)});
const ClassInfo EventsCapsule::info("SharedEducationCapsule", &MonoStateMachine::info, makes<EventsCapsule>(),
                                    {field("_eventUnlockDescription", &EventsCapsule::_eventUnlockDescription)});
const ClassInfo Instructions::info("SharedEducationPremiumMilestoneInstructions", &Component::info,
                                   makes<Instructions>(),
                                   {field("_myModal", &Instructions::_myModal),
                                    field("_textDaubItems", &Instructions::_textDaubItems),
                                    field("_textEarnCustomizations", &Instructions::_textEarnCustomizations),
                                    field("_textDaubItemsAddOn", &Instructions::_textDaubItemsAddOn)});
const ClassInfo ChickletEducationInstruction::info("ChickletEducationInstruction", &MonoChicklet::info,
                                                   makes<ChickletEducationInstruction>());

namespace {
using namespace Constants::FeatureUnlocks;

// Level 1 is open to everybody, levels 2 to 5 each hang on a feature, and any other level counts
// as locked. Level 3, for example, looks at features[1], the MegaCardBoostId.
bool lightUnlocked(int32_t boostLevel) {
    constexpr int32_t features[] = {SuperCardBoostId, MegaCardBoostId, EpicCardBoostId, LegendaryCardBoostId};
    if (boostLevel == 1) return true;
    return boostLevel >= 2 && boostLevel <= 5 && Helpers::IsFeatureUnlocked(features[boostLevel - 2]);
}

// In the default rounding mode halves go to the even neighbour: 2.5 becomes 2, and 3.5 becomes 4.
int rounded(float number) {
    return static_cast<int>(std::nearbyint(number));
}
std::string times(int64_t amount) {
    return "x" + std::to_string(amount);
}

// What the row of that dialog says.
Map dataOf(const Ref<MonoModal>& dialog) {
    // Gives an empty map when there is no dialog or no data, so callers can ask for keys without
    // testing for null first.
    return dialog && dialog->data() ? *dialog->data() : Map();
}

// An id without a row gives an empty text, not an error.
Text textOf(std::string_view table, const Value& id, std::string_view column) {
    TypeRowPtr row = TypeSelect::Select(table, id);
    return row ? row->getString(column) : Text();
}
}  // namespace

// A room

class RoomCard::StateLocked : public MonoState {};
class RoomCard::StateUnlocked : public MonoState {};

// May run before init(), and also for a card that never gets a room. That works because
// setEventState() reads nothing of the room's settings.
void RoomCard::onStarted() {
    MonoStateMachine::onStarted();
    setEventState();
}

// The settings must come first: open(), showRewards() and setDesignerPoints() all read them.
void RoomCard::init(int32_t bingoRoomId) {
    _roomSettings = std::make_shared<BingoRoomSettings>(bingoRoomId);
    // Rounded before it is multiplied, so a multiplier of 2.5 with 10 balls shows x20 and not x25.
    // The rewards use the same whole number.
    int multiplier = rounded(_roomSettings->getMultiplier());
    _xpMultiplier->setText(std::to_string(rounded(_roomSettings->getXpMultiplier())) + "x");  // a factor
    // Widened to 64 bits before the product, which could otherwise overflow an int.
    _numberOfClubBalls->setText(times(int64_t{multiplier} * _roomSettings->getMaxClubBalls()));
    showRewards(multiplier);
    // An alliance of 0 hides the club balls. Nothing here shows the area again, so it has to be
    // authored as active.
    if (Game::Me()->getInt("alliance") == 0) _clubBallArea->setActive(false);
    if (open()) {
        toState<StateUnlocked>();
    } else {
        toState<StateLocked>();
        // Only a locked card needs the level, so req_ml is read in this branch alone.
        _unlockText->setText(Format::grouped(_roomSettings->bingoRoomType()->getZML("req_ml")->target()));
    }
    setEventState();
    setDesignerPoints();
}

// False until init() has supplied the settings, whatever the player has unlocked.
bool RoomCard::open() const {
    return _roomSettings && lightUnlocked(_roomSettings->boostLevel());
}

// The table gives the most for a plain round, and the multiplier is applied here: a maximum of 3
// at a multiplier of 4 shows x12.
void RoomCard::showRewards(int multiplier) {
    Text most = _roomSettings->getMaxRewards();
    _rewardIcon->object().parent()->setActive(!most.empty());  // with its number: the other rows close up
    if (most.empty()) return;
    _numberOfRewards->setText(times(int64_t{multiplier} * Helpers::ToInt32(most)));
    const TypeRowPtr& group = _roomSettings->bingoRoomGroup();
    // Without a group the number is already right, and the icon and the name keep what was
    // authored.
    if (!group) return;
    int32_t item = group->getInt("item_generation");
    Helpers::SetContent(_rewardIcon.get(), textOf("lo_item_generation", item, "sprite"));
    if (_rewardName) _rewardName->setText(textOf("lo_item_generation", item, "name"));
}

// Runs on start and again from init(), so it must bear being repeated. The grey material is only
// ever put on and never taken off: a card that turned grey stays so, even if events are unlocked
// while it is shown.
void RoomCard::setEventState() {
    if (!_lockedEventArea) return;
    bool events = Helpers::IsFeatureUnlocked(EventsId);
    _lockedEventArea->setActive(!events);
    if (events) return;
    for (const Ref<Object>& parent : _greyscaleEventItemParents)
        for (Image* image : parent->getAllBelow<Image>(true)) image->setMaterial(_grayScaleMat);
}

// Those of a round on four cards.
void RoomCard::setDesignerPoints() {
    // All three must hold: the pass is launched, the room is open and events are unlocked. Since
    // open() needs the settings, this belongs after them in init().
    _designerPointsArea->setActive(SharedDesignerPass::launched() && open() && Helpers::IsFeatureUnlocked(EventsId));
    if (!_designerPointsArea->activeSelf()) return;
    // The label is written at the end of the frame, and only when the area is shown. The settings
    // are read at that moment too, through this card.
    endOfFrame([this] {
        _designerPointMultText->setText(std::to_string(SalonSeason::pointsOfRound(4, _roomSettings->boostLevel())));
    });
}

void RoomCard::tapCapsulePreEvent() {
    _sharedPopupText->animateScrollUpAndFade();
}

void RoomGroup::onStarted() {
    MonoStateMachine::onStarted();
    // An authored dialog goes before the one found above.
    if (!_myModal) _myModal = object().getAbove<MonoModal>();
    Value group = dataOf(_myModal)["bingo_room_group"];
    // With no group in the row no card gets init(), so the cards stay in their authored look.
    if (group.none()) return;
    std::vector<TypeRowPtr> rooms =
        TypeSelect::Select("bingo_rooms")->where("group_id", "=", Helpers::ToInt32(group))->sort("sort_order");
    // Pairs cards and rooms by position, hence the sort before. With five cards and three rooms
    // the first three are filled and the last two are left alone; surplus rooms are dropped.
    for (size_t i = 0; i < std::min(chicklets.size(), rooms.size()); ++i) chicklets[i]->init(rooms[i]->id());
}

// Events

class EventsCapsule::StateEventsUnlocked : public MonoState {};
// The level is filled in on entering this state, so the text is touched only while events are
// locked.
class EventsCapsule::StateEventsLocked : public StateOf<EventsCapsule> {
    void enter() override {
        _m->_eventUnlockDescription.apply({Format::grouped(Helpers::getFeatureLevelReq(EventsId))});
    }
};

void EventsCapsule::onStarted() {
    MonoStateMachine::onStarted();
    // The casts to void give both arms of the conditional one type, whatever toState() returns for
    // each state.
    Helpers::IsFeatureUnlocked(EventsId) ? void(toState<StateEventsUnlocked>()) : void(toState<StateEventsLocked>());
}

void Instructions::onStarted() {
    if (!_myModal) _myModal = object().getAbove<MonoModal>();
    Map data = dataOf(_myModal);
    // Without a name the authored sentence stays. An add-on is joined by a space, so "Shells" and
    // "and more" make "Shells and more".
    if (Text name = itemName(data); !name.empty()) {
        if (!_textDaubItemsAddOn.empty()) name = name.string() + " " + _textDaubItemsAddOn.string();
        _textDaubItems.apply({name});
    }
    // The sentence names two looks, so it is filled only when the row has both keys. An id unknown
    // to the table still leaves an empty name in it.
    if (!data.has("customization_id_1") || !data.has("customization_id_2")) return;
    _textEarnCustomizations.apply({textOf("customizations", data["customization_id_1"], "name"),
                                   textOf("customizations", data["customization_id_2"], "name")});
}

// The group of rooms goes before the currency. A group whose row is not found gives an empty name
// at once, and the currency is not tried even if the row has one. Groups use the plural column,
// currencies their plain name.
Text Instructions::itemName(const Map& data) {
    if (data.has("bingo_room_group")) {
        TypeRowPtr group = TypeSelect::Select("bingo_room_groups", data["bingo_room_group"]);
        return group ? textOf("lo_item_generation", group->getInt("item_generation"), "name_plural") : Text();
    }
    return data.has("currency_id") ? textOf("currencies", data["currency_id"], "name") : Text();
}

#include "features/social/letters/modal_messages.hpp"

#include "common/game/session.hpp"
#include "common/platform/device.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/letters/chicklet_message.hpp"
#include "features/social/letters/chicklet_message_email_opt_in.hpp"
#include "features/social/letters/modal_messages_settings.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "net/commands/social/messages.hpp"

using Letterbox = ModalMessages;

class Letterbox::ParentState : public StateOf<Letterbox> {};
class Letterbox::StateLoading : public ParentState {};
class Letterbox::StateLoaded : public ParentState {};

const ClassInfo Letterbox::info("ModalMessages", &MonoModalAnimated::info, makes<Letterbox>(),
                                {field("_messageTray", &Letterbox::_messageTray),
                                 field("_claimAllButton", &Letterbox::_claimAllButton),
                                 field("_refreshButton", &Letterbox::_refreshButton),
                                 field("_claimAllSpinner", &Letterbox::_claimAllSpinner),
                                 field("_noMessages", &Letterbox::_noMessages)},
                                {method("tapOpenAllAttachments", &Letterbox::tapOpenAllAttachments),
                                 method("tapRefreshMessages", &Letterbox::tapRefreshMessages),
                                 method("tapOpenMessagesSettings", &Letterbox::tapOpenMessagesSettings)});

namespace {
TabulonRowSet& allLetters() {
    return *(*Game::Me())["messages"];
}

bool anythingToOpen() {
    for (TabulonRow& letter : &allLetters())
        if (ChickletMessage::HasPendingAttachment(letter)) return true;
    return false;
}
}  // namespace

void Letterbox::Make(Step<ModalMessages> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalMessages>(std::move(initialization), prefabKey);
}

void Letterbox::make() {
    constexpr int32_t letters = 1;
    MonoModalAnimated::make();
    init(letters);
}

void Letterbox::init(int32_t folderId) {
    _currentMessageFolderId = folderId;
    setLayer(CanvasManager::Layer::Modal);
    allLetters().onUpdate.add(this, [this](TabulonRow*) { handleMessagesRowSetUpdated(); });
    allLetters().onAdd.add(this, [this](TabulonRow* letter) {
        if (!state<StateLoaded>()) return;  // the whole list is on its way
        nextFrame([this, letter = letter->shared_from_this()] { showNew(letter); });
    });
    allLetters().onDelete.add(this, [this](TabulonRow*) {
        if (!state<StateLoaded>()) return;
        _noMessages->setActive(lettersHere()->count() == 0);
        determineClaimAllButton();
    });
    restWhileAsked(*_claimAllButton, "MessagesOpenAttachment");
    determineClaimAllButton();
    sync();
}

void Letterbox::sync() {
    _refreshButton->setInteractable(false);
    _noMessages->setActive(false);
    toState<StateLoading>();
    ServerBase::MessagesSync(whileAlive(this, [this](const ServerRequest&) { doneSync(); }), -1, false);
}

TabulonRowSetPtr Letterbox::lettersHere() const {
    return allLetters().where("folder", "=", _currentMessageFolderId);
}

// One that comes while the box is open.
void Letterbox::showNew(const TabulonRowPtr& letter) {
    if (closing() || letter->getInt("folder") != _currentMessageFolderId) return;
    ChickletMessage* row = _messageTray->addChicklet<ChickletMessage>(
        letter, [](ChickletMessage& made, const TabulonRowPtr& shown) { made.init(shown); });
    if (row) row->object().setSiblingIndex(0);
    _noMessages->setActive(false);
    markRead();
}

void Letterbox::markRead() {
    if (allLetters().where("read_time", "=", 0)->count() > 0) ServerBase::MessagesRead(-1, {}, "-1");
    determineClaimAllButton();
}

// What the rows hold is shown, whatever became of the request. The marks of new letters outlast their being read.
struct Letterbox::Shown {
    TabulonRowPtr letter;
    bool isNew;
};

void Letterbox::doneSync() {
    if (closing()) return;
    std::vector<Shown> shown;
    for (const TabulonRowPtr& letter : lettersHere()->sort<int64_t>("send_time", TabulonRowSet::Order::Descending))
        shown.push_back({letter, letter->getLong("read_time") == 0});
    nextFrame([this, shown] { showLetters(shown); });
    markRead();
    toState<StateLoaded>();
}

// The invitation to write e-mails goes before the letters.
void Letterbox::showLetters(const std::vector<Shown>& letters) {
    _messageTray->fillWithLazy<ChickletMessage>(letters, {}, [](ChickletMessage& row, const Shown& shown) {
        row.init(shown.letter);
        row.markNew(shown.isNew);
    });
    _noMessages->setActive(letters.empty());
    createOptInMessage();
    resetRefresh();
}

void Letterbox::resetRefresh() {
    _refreshButton->setInteractable(true);
}

void Letterbox::createOptInMessage() {
    constexpr const char *row = "chicklet_messages_optin", *dialog = ChickletMessageEmailOptIn::dialogKey;
    TabulonMLPtr condition = TabulonML::Make(Helpers::settingString(Constants::Settings::EmailOptInML));
    TypeTablePtr prefabs = TypeSelect::Select("prefabs");
    if (!condition->canAfford() || !Helpers::PlatformSupportsPushPrompt()) return;
    if (!prefabs->where("key", "=", row)->first() || !prefabs->where("key", "=", dialog)->first()) return;
    auto* optIn = Helpers::CreatePrefab<ChickletMessageEmailOptIn>(row);
    if (!optIn) return;
    _messageTray->addChickletObject<ChickletMessageEmailOptIn>(optIn->object(), {}, 0);
    optIn->init(condition);
}

void Letterbox::determineClaimAllButton() {
    _claimAllButton->setInteractable(anythingToOpen());
}

void Letterbox::tapOpenAllAttachments() {
    if (closing() || !_claimAllButton->interactable()) return;
    onClaimAll();
    _waitingDue = afterSeconds(0.5, [this] { showWaiting(true); });
    auto answered = [box = Ref(this)](const ServerRequest& reply) {
        if (box) box->_waitingDue.stop();
        if (box) box->showWaiting(false);
        if (reply.wasSuccessful())
            ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply), {.req = &reply, .autoClaim = true});
        else if (anythingToOpen())  // else he has opened them one by one
            explainRefusal(reply);
    };
    ServerBase::MessagesOpenAttachment(answered, {{"item_conversions_auto", "1"}});
}

// In the place of the button's words.
void Letterbox::showWaiting(bool waiting) {
    _claimAllSpinner->setActive(waiting);
    _claimAllButton->object().child("label")->setActive(!waiting);
}

void Letterbox::tapRefreshMessages() {
    if (closing() || !state<StateLoaded>()) return;
    _messageTray->clear();
    sync();
}

void Letterbox::tapOpenMessagesSettings() {
    ModalMessagesSettings::Make(
        [folder = _currentMessageFolderId](ModalMessagesSettings& settings) { settings.initFolderId(folder); });
}

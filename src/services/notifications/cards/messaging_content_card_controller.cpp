#include "services/notifications/cards/messaging_content_card_controller.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/settings.hpp"
#include "engine/files/files.hpp"
#include "engine/scene/object.hpp"
#include "engine/services/people/messaging.hpp"
#include "framework/root/start_up.hpp"
#include "services/accounts/publishing_engine.hpp"

using Controller = MessagingContentCardController;

const ClassInfo Controller::info("MessagingContentCardController", &Component::info, makes<Controller>(),
                                 {field("_contentCardJson", &Controller::_contentCardJson)},
                                 {method("triggerContentCardRefresh", &Controller::triggerContentCardRefresh),
                                  method("triggerCacheContentCardRefresh", &Controller::triggerCacheContentCardRefresh),
                                  method("printRawContentCardString", &Controller::printRawContentCardString),
                                  method("printContentCardContents", &Controller::printContentCardContents),
                                  method("triggerJSONFileLoad", &Controller::triggerJSONFileLoad)});

namespace {
PerWorld<Ref<Controller>> theCards;

const StartUp::Wiring cardsWiring([] { Object::make("ContentCards").add<Controller>(); });
}  // namespace

Controller* Controller::Instance() {
    return theCards->get();
}

void Controller::onStarted() {
    if (Instance()) return object().destroy();
    *theCards = this;
    object().survive();
    initialize();
}

void Controller::initialize() {
    _initializationState = InitializationState::WaitingForBootstrap;
    if (StartUp::Progress::Complete()) return setupAfterBootstrap();
    _waiting = StartUp::Progress::OnComplete->add(this, [this] { setupAfterBootstrap(); });
}

void Controller::setupAfterBootstrap() {
    _waiting.disconnect();
    _initializationState = InitializationState::Initialized;
    for (const Text& id : Helpers::settingListString("content_card_blacklist")) _contentCardBlackList.insert(id);
    MessagingService::onCards().add(this, [this](const Value& update) { handleContentCardUpdate(update); });
    PublishingEngine::OnOtherPlayer->add(this, [this] { triggerContentCardRefresh(); });
    triggerContentCardRefresh();
}

void Controller::handleContentCardUpdate(const Value& update) {
    if (_initializationState != InitializationState::Initialized) return;
    _serializedContentCards = update;
    const List* cards = update["mContentCards"].ifList();
    if (!cards) return;

    Cards active, removed = _currentActiveCards, added;
    for (const Value& card : *cards) {
        Text id = Convert::text(card["id"]);
        if (!card.ifMap() || _contentCardBlackList.contains(id)) continue;
        ContentCardPtr& kept = _contentCardMap[id];
        if (!kept) added.push_back(kept = std::make_shared<ZolvaneContentCard>());
        kept->Deserialize(*card.ifMap());
        active.push_back(kept);
        std::erase(removed, kept);
    }
    _currentActiveCards = active;
    OnCardsUpdated(active, removed, added);
}

void Controller::triggerContentCardRefresh() {
    MessagingService::refreshCards(true);
}
void Controller::triggerCacheContentCardRefresh() {
    MessagingService::refreshCards(false);
}

void Controller::printRawContentCardString() const {
    Log::message("[CC] " + Json::write(_serializedContentCards));
}

void Controller::printContentCardContents() const {
    if (_currentActiveCards.empty()) return Log::message("[CC]: No Content Cards Loaded");
    std::string lines;
    for (const ContentCardPtr& card : _currentActiveCards) lines += card->ToString().string() + "\n";
    Log::message("[CC]: " + lines);
}

void Controller::triggerJSONFileLoad() {
    Value cards = _contentCardJson.empty() ? Value() : Files::readJson(Files::resources(), _contentCardJson);
    cards.none() ? Log::error("No JSON test file attached.") : handleContentCardUpdate(cards);
}

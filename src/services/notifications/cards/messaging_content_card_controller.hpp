#pragma once

#include <set>
#include <unordered_map>
#include <vector>

#include "engine/scene/component.hpp"
#include "services/notifications/cards/zolvane_content_card.hpp"

// Keeps the player's content cards. It is made once, outlives all screens, and listens from the end of the start-up on.
// Cards whose ids the setting "content_card_blacklist" names never appear.
class MessagingContentCardController : public Component {
    REGISTERED_CLASS
public:
    using Cards = std::vector<ContentCardPtr>;
    enum class InitializationState { Uninitalized, WaitingForBootstrap, Initialized };

    static MessagingContentCardController* Instance();  // or none

    const Cards& currentActiveCards() const { return _currentActiveCards; }
    // After each update: the active cards, those that have gone with it, and those that were never there before.
    Event<const Cards&, const Cards&, const Cards&> OnCardsUpdated;

    void handleContentCardUpdate(const Value& update);
    void triggerContentCardRefresh();       // asks the service
    void triggerCacheContentCardRefresh();  // makes do with what the device still has

    // For developers.
    void printRawContentCardString() const;
    void printContentCardContents() const;
    void triggerJSONFileLoad();

private:
    void onStarted() override;
    void initialize();
    void setupAfterBootstrap();

    Text _contentCardJson = "services/cards.json";  // to try out

    InitializationState _initializationState = InitializationState::Uninitalized;
    Value _serializedContentCards = Map{{"mContentCards", List()}, {"mFromOfflineStorage", false}};
    Cards _currentActiveCards;
    std::unordered_map<Text, ContentCardPtr> _contentCardMap;  // also those that have gone: they may come back
    std::set<Text> _contentCardBlackList;
    Connection _waiting;
};

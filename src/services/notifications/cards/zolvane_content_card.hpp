#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "base/life/event.hpp"
#include "base/value/value.hpp"

// One message that the messaging service keeps for the player: an offer, news, a link. It stays the same object while
// the service changes what it says. Nothing is hidden here: whoever shows cards looks at `removed`, `dismissed` and the
// times himself, and shows the texts literally, since they come from outside.
class ZolvaneContentCard {
public:
    void Deserialize(const Map& card);
    Text ToString() const;

    // What the player does with it, for the service.
    void LogImpression();
    void LogClick();
    void LogDismiss();  // unless it cannot be dismissed

    Event<ZolvaneContentCard&> onContentCardUpdated;

    const Text& id() const { return _id; }
    const Text& messagingType() const { return _messagingType; }
    int64_t createTime() const { return _createTime; }  // as the service gives them
    int64_t expireTime() const { return _expireTime; }
    const Text& imageURL() const { return _imageURL; }
    const Text& title() const { return _title; }
    const Text& message() const { return _message; }
    const Text& cardURL() const { return _cardURL; }  // what it opens
    const Text& linkText() const { return _linkText; }
    bool viewed() const { return _viewed; }
    bool dismissed() const { return _dismissed; }
    bool removed() const { return _removed; }
    bool pinned() const { return _pinned; }
    bool dismissable() const { return _dismissable; }
    bool useWebView() const { return _useWebView; }
    const std::optional<Map>& extraData() const { return _extraData; }
    const std::optional<Map>& rawData() const { return _rawData; }

private:
    std::optional<Map> _rawData, _extraData;
    Text _id, _messagingType, _imageURL, _title, _message, _cardURL, _linkText;
    int64_t _createTime = 0, _expireTime = 0;
    bool _viewed = false, _dismissed = false, _removed = false, _pinned = false, _dismissable = false,
         _useWebView = false;
};

using ContentCardPtr = std::shared_ptr<ZolvaneContentCard>;

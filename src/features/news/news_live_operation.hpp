#pragma once

#include "features/liveops/core/live_operation.hpp"

// An article of the library's news, for as long as the calendar keeps it. Its data says how it looks and what its
// button does: "prefab_key" opens a dialog, "payout" is a present that the server pays once. Its texts may be keys.
class NewsLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    void init(ScheduledItem& item, Registry& registry) override;

    bool hasSeen() const override;
    bool hasPaid() const;
    bool holdsPresent() const;  // for him to take
    bool available() const;     // to this player

    const Value& promoArt() const { return _promoArt; }  // a picture, or a template in its place
    const Text& layoutType() const { return _layoutType; }
    const Text& tabIcon() const { return _tabIcon; }
    const Text& saleText() const { return _saleText; }
    const Text& prefabKey() const { return _prefabKey; }
    const Value& payout() const { return _payout; }
    bool popupQueue() const { return _popupQueue; }  // it wants to be read at once

private:
    Value _promoArt, _payout;
    Text _layoutType, _tabIcon, _saleText, _prefabKey;
    bool _popupQueue = false;
};

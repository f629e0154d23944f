#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/core/ticking_timer.hpp"

class IBuySalePackageDelegate;

// One bundle that the server offers this player for a time: its definition as the server sent it, with what the
// player's row of "sale_packages" says over it. The practice server judges a sale by the same class.
class SalePackage : public Tracked {
public:
    explicit SalePackage(Map definition);
    void change(Map definition);  // the makers have

    int32_t id() const { return integer("id"); }
    int32_t priority() const { return integer("priority"); }
    const Map& definition() const { return _definition; }
    TabulonMLPtr payout() const { return TabulonML::Make(_definition["payout"]); }
    int32_t claimCount() const { return integer("claim_count"); }
    int32_t claimFrequency() const { return integer("claim_frequency"); }
    int32_t theme() const { return integer("theme"); }
    bool hasTheme() const { return _theme != nullptr; }
    const TypeRowPtr& themeType() const { return _theme; }

    // Times, by the server's clock. An end of -1 never comes.
    int32_t startTime() const { return integer("start_time"); }
    int32_t endTime() const { return integer("end_time"); }
    int32_t timeLeft() const;
    bool alreadyStarted() const;
    bool ended() const;
    bool expired() const;                                     // also its time of grace is over
    static int32_t coolDownTime();                            // that time
    int32_t cooldown() const { return integer("cooldown"); }  // how long it hides after a purchase
    int32_t maxBuys() const { return integer("max_buys"); }   // -1 for no limit
    bool soldOut() const;

    bool isAvailable();
    bool active() const { return _active; }  // what that answered last
    Event<SalePackage&> onUpdateAvailablilty;
    // Keep `active` up to date, until each who has asked for it has ended it.
    void activateListeners();
    void cleanListeners();

    // Of one that is sold for money; else "cost" is a rule.
    bool soldForMoney() const { return _definition["pricing"].text() == "IAP"; }
    int32_t costId() const { return integer("cost"); }  // in "iaps"
    TypeRowPtr product() const;                         // of "iaps"; none unless it is sold for money
    float price() const;
    float discount() const;      // in whole percent, rounded down …
    int32_t saveAmount() const;  // … and up
    Text iapPrice() const;
    Text localizedValue() const;
    // Its worth as a price would be written: ending in 99.
    Text iapValue() const;
    Text value() const;
    Text valueUSD() const { return value().string() + " USD"; }

    void buy(std::shared_ptr<IBuySalePackageDelegate> buyer) const;

private:
    int32_t integer(std::string_view key) const;
    float worth() const;
    float saved() const;
    TabulonML& visibleReq();
    void takeOverRow(TabulonRow* row);

    bool _active = false;
    TabulonRowPtr _row;
    Map _definition;
    TypeRowPtr _theme;
    TabulonMLPtr _visibleReq;
    int _listeners = 0;
    ScopedConnection _rowChanges, _progress;
    TickingTimer _untilEnd;
};

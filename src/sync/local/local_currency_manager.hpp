#pragma once

#include "engine/scene/component.hpp"
#include "sync/local/followed_rows.hpp"

// The shown amounts of currencies alone, by their id: see LocalInventoryManager, whose "local_currencies" it shares.
// It follows only the currencies that it is asked to. A second one takes its whole object away.
class LocalCurrencyManager : public Component {
    REGISTERED_CLASS
public:
    static LocalCurrencyManager* Instance();  // none on a screen without one

    void makeLocalCurrencyRow(int32_t currencyId);  // follows it, unless it does already
    void removeListener(int32_t currencyId);
    void resetLocalCurrency(int32_t currencyId);  // to the server's amount
    void addCurrency(int32_t currencyId, int32_t amount);
    // With useLastLocalValue what the server's latest change has added; else how far the twin is ahead of the server.
    int32_t getLocalCurrencyDelta(int32_t currencyId, bool useLastLocalValue) const;

private:
    void onCreated() override;

    FollowedRows _currencies{"currencies"};
};

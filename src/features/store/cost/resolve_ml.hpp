#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"

// What happens when the player has tapped something that he cannot pay: he is offered a way to get the currency, first
// what is free, or told that there is none. Making one does it all, and nobody keeps it:
//
//   if (!cost->canAfford()) ResolveML(cost, [] { play(); });
//
// A cost that is not in a currency calls nobody back, and one that can be paid already counts as a failure. So does a
// dialog that he leaves without having bought anything there: what has covered the cost meanwhile is not meant for it.
// With `wanted`, what the cost would pay for, he is offered nothing that asks for that in turn.
class ResolveML {
public:
    // `shopTemplateKey` takes the place of the currency's own dialog; `shopItemKey` opens a single offer instead.
    explicit ResolveML(TabulonMLPtr ml, Action success = {}, Action fail = {}, Text shopTemplateKey = {},
                       Text shopItemKey = {}, TabulonMLPtr wanted = {});

    static bool isValidCurrency(int32_t id);
    bool openedDialog() const { return _openedDialog; }  // whose closing calls back

private:
    class Gain;

    void resolve(int32_t currency);
    Text stockUpKey(int32_t currency) const;
    void offerFreeTokens(const Text& stockUp) const;
    void openStockUp(const Text& stockUp) const;
    template <class Dialog>
    void finishAfter(Dialog& dialog) const;
    void finish() const;
    void giveUp() const;

    TabulonMLPtr _ml, _wanted;
    TabulonRowPtr _purse;
    Action _success, _fail;
    Text _shopTemplateKey, _shopItemKey;
    bool _openedDialog = false;
};

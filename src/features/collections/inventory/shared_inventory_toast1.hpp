#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/lists/mono_chicklet.hpp"

class AtoBReceiverAnimator;

// One counter's place in the toast. It is known by the names of the rewards that land on it.
class ChickletInventory : public MonoChicklet {
    REGISTERED_CLASS
public:
    void Activate() { setActiveState(true); }
    void Deactivate() { setActiveState(false); }
    void setActiveState(bool active) { object().setActive(active); }
    bool isActive() const { return object().activeSelf(); }
    bool checkReceivers(const Text& receiver) const;
    void setPriority(int priority) const;  // among all places where its rewards could land

private:
    Ref<AtoBReceiverAnimator> _receiverAnim;  // authored
};

// The strip of counters at the top into which rewards fly. Its template offers all that there can be, and it shows
// those that a payout touches. They watch the amounts that the player is shown (LocalInventoryManager), and so rise
// when its owner says: init, animateDown, the flight, updateInventory as it lands, animateUp.
class SharedInventoryToast1 : public Component {
    REGISTERED_CLASS
public:
    static SharedInventoryToast1* Make(const TabulonMLPtr& ml);
    // Where no purse shows, one comes down for as long as it takes what flies, and stays for the next payout.
    static void CountIn(const TabulonMLPtr& paid);

    void init(const TabulonMLPtr& ml);
    void clear();
    bool istrayEmpty() const;
    bool hasActiveInventory() const { return !istrayEmpty(); }
    const Object& strip() const { return *_container; }  // what slides in

    Tween animateDown(float duration, Action callback = {});
    Tween animateUp(float duration, Action callback = {});

    // For a payout that the server has made already: the counters jump to where it will bring them to the server's
    // amounts, whatever else has happened since they last moved.
    void holdBackPayout();
    void updateInventory();  // they count it in
    void resetInventory();   // they show the server's amounts
    // So do all counters of the screen for the things of this payout.
    static void ResetAmounts(TabulonML& payout);

private:
    void setZML(TabulonML& ml);
    void setTokens();
    void switchOn(const Text& receiver);
    template <class T>
    std::vector<T*> shown() const;
    void fit();

    // Authored.
    Ref<Object> _container;  // slides between these two
    float _downEndPoint = 0, _upEndPoint = 200;
    std::vector<Ref<ChickletInventory>> _inventoryOptions;

    TabulonMLPtr _powerupML = TabulonML::Make(List()), _currencyML = TabulonML::Make(List()), _highlighterML;
    Sequence _counting;
};

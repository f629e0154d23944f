#pragma once

#include "features/decorating/tree/crafting_node.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "net/pipeline/server_request.hpp"

// A season of decorating: areas of rooms full of decorations, all bare again at its start. The first area is the
// starter area; the last, the premium area, has the same rooms once more in another dress. It ends in the lobby, where
// the server changes the supplies that are left over into something else.
class ProgressCraftingLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    static ProgressCraftingLiveOperation* GetActiveLiveOp();  // or none

    void init(ScheduledItem& item, Registry& registry) override;
    void prepare() override;
    void changePlayer() override;
    void endTryAction() override;
    int32_t tutorialId() const { return _tutorialId; }

    // Only the cost is looked at here: when that cannot be paid, nothing is sent and nobody is called.
    enum class Craft { One, All };
    void craftItem(const TypeRow& recipe, ServerRequest::Callback callback, Craft craftAll = Craft::One) const;

    // Its areas. Asking for one of an operation that has none throws GameError.
    const std::vector<CraftingNode>& Nodes() const { return _nodes; }
    const CraftingNode& getStarterArea() const { return areas().front(); }
    const CraftingNode& getPremiumArea() const { return areas().back(); }
    bool isFinalArea(const CraftingNode& node) const { return node.nodeId() == getPremiumArea().nodeId(); }
    bool isPremiumRoot(const CraftingNode& node) const;  // whether it lies there

    // Where the player stands: the first that is not finished, or the last.
    const CraftingNode& getActiveParentNode() const;
    const CraftingNode* getActiveRoomNode() const;  // none in an area without rooms
    bool onFinalArea() const { return isFinalArea(getActiveParentNode()); }
    bool isEventComplete() const { return getPremiumArea().crafts() > 0; }
    bool checkNodeNew(const CraftingNode& c) const { return c.isNew(); }

    // The same room or decoration in the other of starter and premium area; `isPremium` says where `c` lies.
    TypeRowPtr getAlternateVersion(const CraftingNode& c, bool isPremium) const;
    std::optional<CraftingNode> getAlternateVersionNode(const CraftingNode& c, bool isPremium) const;
    std::optional<CraftingNode> getAlternateDecor(const CraftingNode& c, bool isPremium) const;
    const CraftingNode* getPremiumParent(const CraftingNode& c) const;  // the premium room for a decoration, or none

    // Supplies.
    std::vector<const CraftingNode*> findDecorationsForItem(int32_t craftingId) const;
    std::vector<int32_t> findAllCraftingItemIds() const;
    std::vector<int32_t> findAllUnlockedCraftingItemIds() const;  // up to the first room that is not finished
    // For a display: those that the open rooms lack, and others by chance. None while no season runs.
    static constexpr size_t chickletSuppliesCount = 30;
    enum class Sort { LackingFirst, Full };
    static std::optional<std::vector<int32_t>> GetChickletSupplies(Sort sortFull);
    static void sortSupplyList(std::vector<int32_t>& list);  // the rarest first

    // The toast for decorations that a payout, which the player has already, has brought within reach. Payouts gather
    // while toasts are paused and until he has seen the season; `callback` only comes when they could be looked at,
    // `createCallback` when he taps the toast.
    static void TryShowToast(const TabulonMLPtr& payout, Action createCallback = {}, Action callback = {});
    static Action ToastsPause();  // gives its own release
    static void ToastsPauseRelease();
    int32_t checkDecorationsAvailable(const TabulonMLPtr& payout, Action callback);  // how many; shows the toast

protected:
    void end() override;
    void resume() override;
    void createAlert() override;

private:
    static void ShowToast(const Action& createCallback, const Action& callback);
    static void dropToastPayout();
    static std::vector<ProgressCraftingLiveOperation*> running();
    const std::vector<CraftingNode>& areas() const;
    void readAreas();
    void readEndConversion();
    void doEnd(Action callback);
    void afterEnd();

    std::vector<CraftingNode> _nodes;
    int32_t _tutorialId = 0;
    int32_t _endItemConversionGoup = 0;
    TypeRowPtr _itemConversionGroupType;
    Map _payoutInfo;

    enum class Ending { TooEarly, Possible, Queued, Sent, Over };
    Ending _ending = Ending::TooEarly;
    Action _callback;  // of the lobby's queue
    ScopedConnection _waitingToEnd;
};

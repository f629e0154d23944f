#pragma once

#include "features/decorating/tree/crafting_node.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class ModalVovudiVevov;
class ProgressCraftingLiveOperation;

// Base of the widgets that show how far one room or one area is furnished. It follows the player's rows and works out
// the share; what that looks like is left to a subclass.
class SharedCraftingProgress : public MonoStateMachine {
    REGISTERED_CLASS
public:
    enum class NodeType { Area, Room };
    class ParentState;
    class StateDefault;
    class StatePremium;

    // Nothing shows before `setup`.
    virtual void init(NodeType nType, const CraftingNode& node, bool isPremium, ProgressCraftingLiveOperation& op);
    void setup();
    virtual void setInfo();
    void updateProgress();
    virtual void onCraftAnimation() {}
    ProgressCraftingLiveOperation* op() const { return _op.get(); }
    bool isPremium() const;  // as it looks now

    // With its parent, an area counts as one more room that is never finished.
    enum class Parent { Without, Included };
    enum class Filling { AtOnce, Tween };
    float getCompleteAmount(Parent includeParent) const;
    void setFillAmount(Image* fillImage, Parent includeParent, Filling tweenFill);

    // Written as a sum: "x100  +" before "x2".
    TabulonMLPtr filterZML(TabulonML& payout) const;
    static int32_t tokenDisplayCount(const std::vector<TabulonMLPtr>& tokens);

    void slideIn();
    void slideOut();  // and begins anew
    void onReady();

protected:
    virtual void reqMLProgress(TabulonML& /*expression*/) {}
    virtual void setDefaultAssets() {}
    virtual void setPremiumAssets() {}
    virtual void rowsUpdated() { updateProgress(); }

    NodeType _nType = NodeType::Area;
    std::optional<CraftingNode> _node;
    bool _isPremium = false;
    Ref<ProgressCraftingLiveOperation> _op;

private:
    Ref<Object> _container;
    bool _showAdditivePayout = true;

    TabulonMLPtr _req;
    ScopedConnection _rowSet, _waitingForReady;
    bool _tweenNextFill = true, _onScreen = false;
};

// The same inside the decorating dialog, whose listener pause it obeys.
class SharedCraftingProgress1 : public SharedCraftingProgress {
    REGISTERED_CLASS
protected:
    void rowsUpdated() override;

    Ref<ModalVovudiVevov> _modal;

private:
    ScopedConnection _listener;
};

#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"

class CanvasGroup;
class ChickletVovudiVevov;
class Image;
class PolishingScrollParallaxTray;
class RoomGift;
class RoomHost;
class SharedInventoryToast1;
class SharedMissionsSingle;

// The decorating dialog as players see it: the rooms of all areas stand in one row, which scrolls before drifting
// layers of art, and a room that is entered fills the screen. All art comes from the season's packs, by names that are
// made from its acronym.
class ModalVovudiVevovScrollSingle1 : public ModalVovudiVevov {
    REGISTERED_CLASS
public:
    // Behind a loading screen, while its packs are on their way.
    static void Make(Step<ModalVovudiVevovScrollSingle1> initialization, const Text& prefabKey);

    // With a target the piece glides there, while the room is veiled and all else fades. Without one the room stands in
    // the middle.
    void scrollToDecoration(const CraftingNode& node, Object* target, double duration, Action callback = {});
    void scrollToRoom(const CraftingNode& node, double duration, Action callback = {});
    Sequence scrollToRoomSequence(const CraftingNode& node, double duration);
    void scrollNodeToTarget(SharedVovudiVevovIconTray* tray, const CraftingNode& node, Object* target, double duration,
                            Action callback = {});
    Sequence scrollNodeToTargetSequence(SharedVovudiVevovIconTray* tray, const CraftingNode& node, Object* target,
                                        double duration);
    // For a room's tray: Free before a recipe opens; any other after it has closed, which brings the room back.
    void setRectMovementType(SharedVovudiVevovIconTray* tray, ScrollView::Movement type);
    void openDecorationNode(const CraftingNode& node);
    void animateToCraftingModal(const CraftingNode& node, Action callback = {}) override;
    void updateTopBar();

    bool areaAnim() const { return _areaAnim; }
    Ref<ChickletVovudiVevov> nextAreaChicklet;  // plays its unlocking when the area has been celebrated

    void make() override;
    void processInput() override;
    void tapClose() override;
    void tapBack() override;
    void tapDesignerPass();
    void hideDesignerPassElements() { setDesignerPassElements(false); }
    void showDesignerPassElements() { setDesignerPassElements(true); }
    void payStartSupplyBox(Action onClose) override;

private:
    void setupCraftingNodes() override;
    void createCraftingNodes(const CraftingNode& parentNode) override;
    void roomBoundsSetup() override;
    void areaBoundsSetup() override;
    void clearRoom() override;
    void roomCrafted(const CraftingNode& room) override;
    void areaCrafted(const CraftingNode& area) override;

    Value inPack(std::string_view pack, std::string_view thing) const;
    void dress();
    void setUpDesignerPass();
    void setDesignerPassElements(bool shown);  // all that makes way for its panel
    void createAreaTray();
    void createRoom(const CraftingNode& room);
    SharedVovudiVevovIconTray* createTray(const Value& source, Object& anchor, const std::vector<CraftingNode>& nodes);
    float calculateScrollDistance(const CraftingNode& room) const;
    void showWhatIsReady();
    void showBackdrop(const CraftingNode& area);
    void showSides(bool shown);
    void celebrate(const CraftingNode& node, Action afterwards);
    void goToNextArea(const CraftingNode& finished);
    void closeRecipe();

    // Authored.
    Ref<Image> _mascotAnchor, _logo, _backdrop, _veil;
    Ref<Object> _roomAnchor, _decorAnchor, _backgroundAnchor, _backMostAnchor;
    Ref<Object> _spotlight;  // behind the piece of a recipe
    Ref<ScrollView> _areaScroll;
    std::vector<Ref<PolishingScrollParallaxTray>> _parallaxLayers;  // the farthest first
    Ref<CanvasGroup> _sides;                                        // all that makes way for a recipe or a celebration
    Ref<Object> _closeButton, _backButton, _designerPassButton;
    Ref<SharedInventoryToast1> _inventoryToast;
    Ref<SharedMissionsSingle> _missions;
    Ref<RoomHost> _host;
    Ref<RoomGift> _gift;

    Text _eventAcronym;
    std::vector<CraftingNode> _roomNodes;  // of all areas
    std::vector<float> _boundaries;        // the tray's places at which the header changes to the next area
    bool _areaAnim = false, _initialScroll = true;
    Sequence _gliding;
};

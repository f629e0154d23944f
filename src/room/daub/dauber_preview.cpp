/*
 * Puts a dauber's mark into a list item, in place of its icon if there is one. showOff creates a
 * SharedDaub, fits it to its parent and asks lookBelow for the scales and the trigger that suit
 * the surroundings. The link at the end registers the class as the DauberLink, so callers need not
 * know about this code.
 */
#include "display/tokens/dauber_link.hpp"
#include "engine/draw/image.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/root/start_up.hpp"
#include "room/daub/shared_daub.hpp"

namespace {
// How a dauber shows off depends on the kind of list item that it stands in. A template chooses one of these looks by
// taking its name; today's are content with the usual one.
struct PreviewLook {
    enum Of { Parent, Grandparent } of;
    std::string_view name;
    float daubScale, iconScale;  // 0: as it is
    const char* trigger = "bingo4_shop";
    bool loops = false;
};
constexpr PreviewLook whenReceived{PreviewLook::Parent, "", 0, 0, "bingo4_shopDeal"};
// The order matters, because names are matched as substrings and the first hit wins. A grandparent
// called ChickletMLTokenSmall3 also contains ChickletMLTokenSmall, so the longer name has to stand
// before the shorter one.
constexpr PreviewLook previewLooks[] = {
    {PreviewLook::Grandparent, "ChickletMLTokenVovudiVevovProgressCustomization", 0, 0.7f, "bingo4_shop", true},
    {PreviewLook::Grandparent, "ChickletMLTokenSmall2", 0.5f, 0.7f, nullptr},
    {PreviewLook::Parent, "ChickletMLTokenMediumLarge", 1.5f, 0},
    {PreviewLook::Parent, "ChickletMLTokenTiny", 0.45f, 0.45f},
    {PreviewLook::Parent, "ChickletMLTokenSmall", 0.45f, 0.45f},
    {PreviewLook::Parent, "ChickletMLTokenRewardCentered", 0.4f, 0.4f},
    {PreviewLook::Grandparent, "ChickletMLTokenBingoPass", 0.9f, 0.9f, "bingo4_shop", true},
    {PreviewLook::Grandparent, "ChickletMLTokenTiny", 0.25f, 1, "bingo4_shop", true},
    {PreviewLook::Grandparent, "ChickletMLTokenNodeReward2", 0, 1, "bingo4_shop", true},
    {PreviewLook::Parent, "ChickletMLTokenCustom", 0.7f, 0},
    {PreviewLook::Grandparent, "ChickletMLTokenSmall3", 0.7f, 0},
    {PreviewLook::Grandparent, "ChickletMLTokenSmall", 0.5f, 0},
    {PreviewLook::Grandparent, "ChickletMLTokenFeaturedRecievedNoText", 1.1f, 0},
};
constexpr PreviewLook usualLook{PreviewLook::Parent, "", 0.7f, 0, "bingo4_shop", true};

const PreviewLook& lookBelow(const Object& parent) {
    // Being anywhere below the received items modal outranks the table, whatever the objects are
    // called.
    if (parent.getAbove<ModalItemsReceived>()) return whenReceived;
    for (const PreviewLook& look : previewLooks) {
        const Object* named = look.of == PreviewLook::Parent ? &parent : parent.parent();
        if (named && named->name().view().find(look.name) != std::string_view::npos) return look;
    }
    return usualLook;
}

class DauberPreviews : public DauberLink {
    Object* showOff(const TypeRowPtr& dauber, Object& item, Image* icon) override {
        SharedDaub* daub = SharedDaub::Make(dauber);
        if (!daub) return nullptr;
        Object &mark = daub->object(), &parent = icon ? icon->object() : item;
        mark.setParent(&parent);
        mark.toBack();

        // At the usual scale it is as large as the icon that it replaces.
        const PreviewLook& look = lookBelow(parent);
        // The shorter side of the parent sets the size: in a parent of 120 by 100, a mark 200 wide
        // gets 0.5. A look with a daubScale of 0.35 would halve that, since 0.7 counts as full
        // size.
        float fitted = std::min(parent.width(), parent.height()) / mark.width();
        mark.setScale(fitted * (look.daubScale > 0 ? look.daubScale / usualLook.daubScale : 1));
        // The icon is only made transparent. The mark is its child, and switching the object off
        // would hide both.
        if (icon) icon->setAlpha(0);
        // This shrinks the mark as well. For ChickletMLTokenTiny as the parent, the fitted scale
        // is multiplied by 0.45 / 0.7 and then by 0.45, about 0.29 in all.
        if (icon && look.iconScale > 0) parent.setScale(look.iconScale);
        if (look.trigger) daub->trigger(look.trigger, look.loops);
        return &mark;
    }
};
const StartUp::Link<DauberLink, DauberPreviews> dauberPreviews;
}  // namespace

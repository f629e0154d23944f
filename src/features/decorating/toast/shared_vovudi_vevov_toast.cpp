#include "features/decorating/toast/shared_vovudi_vevov_toast.hpp"

#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "net/commands/progress/missions.hpp"

namespace {
using RichToast = SharedVovudiVevovToast;
constexpr float wayOut = -1000;  // beyond the screen's edge
}  // namespace

const ClassInfo RichToast::info(
    "SharedVovudiVevovToast", &DecorationToast::info, makes<RichToast>(),
    {field("_closeDelay", &RichToast::_closeDelay), field("_backgroundTransform", &RichToast::_backgroundTransform),
     field("_newBurstTransform", &RichToast::_newBurstTransform), field("_titleTransform", &RichToast::_titleTransform),
     field("_decorTransform", &RichToast::_decorTransform), field("_tapCraftTransform", &RichToast::_tapCraftTransform),
     field("_sparkle1", &RichToast::_sparkle1), field("_sparkle2", &RichToast::_sparkle2),
     field("_circlePop", &RichToast::_circlePop)});

class SharedVovudiVevovToast::StateNew : public MonoState {};
class SharedVovudiVevovToast::StateDefault : public MonoState {};

RichToast* RichToast::Make(ProgressCraftingLiveOperation& op, const std::vector<CraftingNode>& becameAvailable) {
    const CraftingNode* shown = choose(becameAvailable);
    auto* toast = shown ? Helpers::Create<RichToast>("shared/sharedVovudiVevovToast") : nullptr;
    if (toast) toast->make(op, *shown);
    return toast;
}

void RichToast::make(ProgressCraftingLiveOperation& op, const CraftingNode& node) {
    constexpr int32_t newDecoration = 2, knownDecoration = 3;
    name(op, node);
    bool isNew = node.crafts() == 0;
    isNew ? (void)toState<StateNew>() : (void)toState<StateDefault>();
    Server::ToastsSeen(isNew ? newDecoration : knownDecoration, node.nodeId());

    bool takesTap = canLead() && !*DisableTapCreate;
    _tapCraftTransform->setActive(takesTap);
    _createButton->setInteractable(takesTap);
    takeTurn(Manners::ComesOverDialogs);
}

void RichToast::animateIn() {
    Sequence entrance(this);
    auto slide = [&](const Ref<Object>& part, double seconds) {
        Vec2 place = part->anchoredPosition();
        part->setAnchoredPosition({place.x + wayOut, place.y});
        entrance.insert(0, tween::moveXTo(part, place.x, seconds).ease(Ease::OutCubic));
    };
    auto twinkle = [&](const Ref<Object>& sparkle, double at) {
        sparkle->setScale(0);
        entrance.insert(at, tween::scaleTo(sparkle, 1, 0.2).loops(2, Loop::Yoyo));
    };
    slide(_backgroundTransform, 0.6);
    slide(_newBurstTransform, 0.6);
    slide(_titleTransform, 0.7);
    twinkle(_sparkle1, 0.65);
    twinkle(_sparkle2, 0.95);
    _decorTransform->setScale(0);
    _tapCraftTransform->setScale(0);
    double stays = std::max<double>(_closeDelay, readingSeconds());
    entrance.insertCall(0.4, [this] { popDecoration(); }).insertCall(stays, [this] { animateOut(); });
}

void RichToast::popDecoration() {
    Sequence(this)
        .append(tween::scaleTo(_decorTransform, 1, 0.75).ease(Ease::InOutElastic))
        .join(tween::scaleTo(_tapCraftTransform, 1, 0.75).ease(Ease::OutCubic))
        .insert(0, tween::overlayTo(_sprite, Colour::white, 1, 0))
        .insert(0.35, tween::overlayTo(_sprite, 0, 0.4))
        .insertCall(0.35, [this] { _circlePop ? (void)_circlePop->play("medium") : void(); })
        .call([this] { tween::scaleTo(_tapCraftTransform, 1.1f, 0.5).ease(Ease::Linear).loops(-1, Loop::Yoyo); });
}

void RichToast::sayGoodbye() {
    Sequence(this).append(tween::moveXTo(&object(), wayOut, 0.5).ease(Ease::InCubic)).call([this] { close(); });
}

void RichToast::close() {
    *DisableTapCreate = false;
    DecorationToast::close();
}

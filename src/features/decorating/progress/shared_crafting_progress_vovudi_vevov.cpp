/*
 * Shows a node's progress on a plaque that has one set of views per look. The base class's state
 * calls setDefaultAssets or setPremiumAssets, which put the matching set into _current through
 * use; setInfo and reqMLProgress then write to _current alone and need not know the look. That
 * makes the order binding: a state must have been entered before either of them runs. Two small
 * classes at the end hold an ornament image that can be placed by its owner.
 */
#include "features/decorating/progress/shared_crafting_progress_vovudi_vevov.hpp"

#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/localization/string_localized.hpp"
#include "common/templates/templates.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"

using ProgressPlaque = SharedCraftingProgressVovudiVevov;
using Ornament = SharedCraftingProgressionDecoration;

const ClassInfo ProgressPlaque::info(
    "SharedCraftingProgressVovudiVevov", &SharedCraftingProgress::info, makes<ProgressPlaque>(),
    {field("_logo", &ProgressPlaque::_logo),
     field("_logoPremium", &ProgressPlaque::_logoPremium),
     field("_payout", &ProgressPlaque::_payout),
     field("_payoutPremium", &ProgressPlaque::_payoutPremium),
     field("_fillbar", &ProgressPlaque::_fillbar),
     field("_fillbarPremium", &ProgressPlaque::_fillbarPremium),
     field("_defaultFill", &ProgressPlaque::_defaultFill),
     field("_premiumFill", &ProgressPlaque::_premiumFill),
     field("_note", &ProgressPlaque::_note),
     field("_notePremium", &ProgressPlaque::_notePremium),
     field("_percent", &ProgressPlaque::_percent),
     field("_percentPremium", &ProgressPlaque::_percentPremium),
     field("_decorLeft", &ProgressPlaque::_decorLeft),
     field("_decorLeftPremium", &ProgressPlaque::_decorLeftPremium),
     field("_decorRight", &ProgressPlaque::_decorRight),
     field("_decorRightPremium", &ProgressPlaque::_decorRightPremium),
     field("_backgroundOrnamentsDefault", &ProgressPlaque::_backgroundOrnamentsDefault),
     field("_backgroundOrnamentsPremium", &ProgressPlaque::_backgroundOrnamentsPremium),
     field("_fillArea", &ProgressPlaque::_fillArea),
     field("_fillRoom", &ProgressPlaque::_fillRoom)});
const ClassInfo CraftingOrnamentSprite::info("CraftingOrnamentSprite", &MonoStateMachine::info,
                                             makes<CraftingOrnamentSprite>(),
                                             {field("_image", &CraftingOrnamentSprite::_image)});
const ClassInfo Ornament::info("SharedCraftingProgressionDecoration", &CraftingOrnamentSprite::info, makes<Ornament>());

void ProgressPlaque::init(NodeType nType, const CraftingNode& node, bool isPremium, ProgressCraftingLiveOperation& op) {
    SharedCraftingProgress::init(nType, node, isPremium, op);
    setPillSprite();
    setDecor(op);
    // Comes last, because it may run setInfo at once, which needs the node stored by the base init
    // and the views chosen by the state.
    setup();
}

void ProgressPlaque::setPillSprite() {
    // Both looks get the sprite, so the pill is right whichever state is entered later.
    for (auto& pill : {_defaultFill, _premiumFill}) pill->setSprite(_nType == NodeType::Room ? _fillRoom : _fillArea);
}

void ProgressPlaque::setDecor(const ProgressCraftingLiveOperation& op) {
    // Tells whether there was content to show. With none it leaves the images untouched, and the
    // caller can fall back to another source.
    auto show = [](const Value& source, std::initializer_list<Ref<Image>> images) {
        if (source.none()) return false;
        for (auto& image : images) {
            image->object().setActive(true);
            Helpers::SetContent(image.get(), source);
        }
        return true;
    };
    // The v2 picture fills a single background; the older content, used if v2 is missing, goes to
    // both the left and the right ornament. The premium look is handled the same way, apart from
    // this one, so one look can use v2 while the other falls back.
    if (!show(op.displayContent()["decor_header_default_v2"], {_backgroundOrnamentsDefault}))
        show(op.data()["decor_header_default"], {_decorLeft, _decorRight});
    if (!show(op.displayContent()["decor_header_premium_v2"], {_backgroundOrnamentsPremium}))
        show(op.data()["decor_header_premium"], {_decorLeftPremium, _decorRightPremium});
    show(op.displayContent()["logo"], {_logo, _logoPremium});
}

void ProgressPlaque::setDefaultAssets() {
    use({_payout, _fillbar, _note, _percent});
}

void ProgressPlaque::setPremiumAssets() {
    use({_payoutPremium, _fillbarPremium, _notePremium, _percentPremium});
}

void ProgressPlaque::use(const Views& views) {
    // setFillAmount kills tweens just on the bar it is given, so the bar being left has to be
    // stopped here. On the first call there is no bar yet.
    if (_current.fillbar) Tweens::current().kill(_current.fillbar.get());
    _current = views;
}

void ProgressPlaque::setInfo() {
    setPillSprite();
    const TypeRow& recipe = *_node->nodeRow();
    _current.payout->show(filterZML(*recipe.getZML("payout")));
    _current.note->setText(StringLocalized("progress_crafting_complete_note", {recipe.getString("name")}).value());
    // The base part comes last, as it ends in updateProgress and so in reqMLProgress.
    SharedCraftingProgress::setInfo();
}

void ProgressPlaque::reqMLProgress(TabulonML&) {
    // The parent is left out, so the bar is full once the pieces of a room, or of each room in an
    // area, are made. With 3 of 4 pieces made in a room the bar moves towards 0.75, while the text
    // changes to 75 at once.
    setFillAmount(_current.fillbar.get(), Parent::Without, Filling::Tween);
    int32_t percent = Helpers::ToInt32(static_cast<double>(getCompleteAmount(Parent::Without) * 100));
    _current.percent->setText(StringLocalized("percent_complete", {percent}).value());
}

// Ornaments

void CraftingOrnamentSprite::setPosition(int32_t x, int32_t y) {
    // The position is relative to the image's parent, not to the screen.
    _image->object().setLocalPosition({static_cast<float>(x), static_cast<float>(y)});
}

Ornament* Ornament::Make() {
    return Helpers::Create<Ornament>("shared/sharedCraftingProgressionDecoration");
}

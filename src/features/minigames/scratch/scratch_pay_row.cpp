#include "features/minigames/scratch/scratch_pay_row.hpp"

#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/minigames/scratch/scratch_card_game_base.hpp"

const ClassInfo ScratchPayRow::info("ScratchPayRow", &MonoChicklet::info, makes<ScratchPayRow>(),
                                    {field("_neededAmount", &ScratchPayRow::_neededAmount),
                                     field("_item", &ScratchPayRow::_item),
                                     field("_mLDisplay", &ScratchPayRow::_mLDisplay),
                                     field("_lit", &ScratchPayRow::_lit)});

void ScratchPayRow::init(int32_t amount, const SpritePtr& picture, const TabulonMLPtr& payout) {
    _neededAmount->setText(std::to_string(amount));
    _item->setSprite(picture);
    _mLDisplay->show(ScratchCardGameBase::printed(payout));
    _lit->setActive(false);
}

void ScratchPayRow::setLit(bool lit) {
    if (lit == _lit->activeSelf()) return;
    _lit->setActive(lit);
    if (!lit) return;
    tween::fadeTo(_lit, 1, 0.2).from(0.f);
    tween::punchScale(object(), {0.05f, 0.05f}, 0.4, 6);
}

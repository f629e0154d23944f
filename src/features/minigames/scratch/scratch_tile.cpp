#include "features/minigames/scratch/scratch_tile.hpp"

#include <cmath>

#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/scratch_surface.hpp"
#include "features/minigames/scratch/scratch_card_game_base.hpp"

const ClassInfo ScratchTile::info("ScratchTile", &MonoChicklet::info, makes<ScratchTile>(),
                                  {field("_scratch", &ScratchTile::_scratch), field("_body", &ScratchTile::_body),
                                   field("_winningBackground", &ScratchTile::_winningBackground),
                                   field("_item", &ScratchTile::_item), field("_number", &ScratchTile::_number),
                                   field("_amount", &ScratchTile::_amount), field("_success", &ScratchTile::_success)});

void ScratchTile::init(ScratchCardGameBase& card, const SpritePtr& picture, bool wins) {
    _item->setSprite(picture);
    init(card, wins);
}

void ScratchTile::init(ScratchCardGameBase& card, const Text& letter, const TypeRowPtr& prize, bool wins) {
    _number->setText(letter);
    if (prize) _amount->show(ScratchCardGameBase::printed(prize->getZML("payout")));
    init(card, wins);
}

void ScratchTile::init(ScratchCardGameBase& card, bool wins) {
    _scratchCard = &card;
    _isWinner = wins;
    _winningBackground->setActive(false);
    _scratch->onProgress.add(this, [this](float gone) { rubbed(gone); });
    _scratch->onRub.add(&card, [&card](Vec2 finger) { card.rubbed(finger); });
}

void ScratchTile::rubbed(float gone) {
    constexpr int32_t percentThatOpens = 130;
    if (std::lround(gone * 100) >= Helpers::settingInt(percentThatOpens)) clearWax();
}

void ScratchTile::clearWax() {
    if (std::exchange(_isClear, true)) return;
    Object& wax = _scratch->object();
    _scratch->setEnabled(false);
    wax.get<Image>()->setTakesTaps(false);
    tween::fadeTo(wax, 0, 0.2);
    tween::scaleTo(wax, 1.12f, 0.2);
    if (_isWinner) {
        _winningBackground->setActive(true);
        SoundPlayer::PlaySoundClip(_success);
        tween::punchScale(_body, {0.14f, 0.14f}, 0.5, 6);
    }
    if (_scratchCard) _scratchCard->updateChickletCount(*this);
}

void ScratchTile::celebrate() {
    if (_isWinner) tween::scaleTo(_body, 1.08f, 0.4).ease(Ease::InOutSine).loops(-1, Loop::Yoyo);
}

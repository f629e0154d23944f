#include "features/minigames/streak/shared_streak_blast_rewards_intro.hpp"

#include "bingo/player/active_cards.hpp"
#include "common/audio/sound_player.hpp"
#include "common/rules/player_room.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/puppet/puppet.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/screens/context.hpp"
#include "fx/tween/overlays.hpp"
#include "room/card/shared_bingo_card.hpp"

using Show = SharedStreakBlastRewardsIntro;

const ClassInfo Show::info("SharedStreakBlastRewardsIntro", &MonoStateMachine::info, makes<Show>(),
                           {field("_dimBlocker", &Show::_dimBlocker),
                            field("_dimBlockerDuration", &Show::_dimBlockerDuration),
                            field("_burstParticle", &Show::_burstParticle),
                            field("_trumpetLeft", &Show::_trumpetLeft),
                            field("_trumpetRight", &Show::_trumpetRight),
                            field("_banner", &Show::_banner),
                            field("_rewardParents", &Show::_rewardParents),
                            field("_rewardImages", &Show::_rewardImages),
                            field("_popCircles", &Show::_popCircles),
                            field("_boneParents", &Show::_boneParents),
                            field("_rewardParentBase", &Show::_rewardParentBase),
                            field("_superChargerInterval", &Show::_superChargerInterval),
                            field("_fireCardInterval", &Show::_fireCardInterval),
                            field("_witchHatInterval", &Show::_witchHatInterval),
                            field("_tripleDaubInterval", &Show::_tripleDaubInterval),
                            field("_animationFadeScreenPoint", &Show::_animationFadeScreenPoint),
                            field("_animationTrumpetPoint", &Show::_animationTrumpetPoint),
                            field("_animationUnveilPoint", &Show::_animationUnveilPoint),
                            field("_rewardPopDuration", &Show::_rewardPopDuration),
                            field("_rewardFadeWhiteDuration", &Show::_rewardFadeWhiteDuration),
                            field("_introSoundEffect", &Show::_introSoundEffect),
                            field("_tripleDaubSoundEffect", &Show::_tripleDaubSoundEffect),
                            field("_witchHatSoundEffect", &Show::_witchHatSoundEffect),
                            field("_capsuleSuperChargerSoundEffect", &Show::_capsuleSuperChargerSoundEffect),
                            field("_fireCardSoundEffect", &Show::_fireCardSoundEffect)});

namespace {
namespace AnimKeys = BingoStreaks::AnimKeys;

void playAndVanish(Puppet& puppet, const Text& clip) {
    puppet.play(clip);
    puppet.queue(AnimKeys::Empty);
}
}  // namespace

void Show::onStarted() {
    _dimBlocker->setAlpha(0);
    hideRewards();
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
}

void Show::gatherRewards() {
    for (const Ref<Object>& holder : _rewardParents) holder->setParent(_rewardParentBase.get(), Placement::KeepWorld);
}

void Show::hideRewards() {
    for (const Ref<Object>& holder : _rewardParents) holder->setActive(false);
    gatherRewards();
}

Sequence Show::rewardSequence() {
    using namespace BingoStreaks;
    Sequence show(this);
    int32_t lamps = std::min(getCurrentStreak(), FireCardsStreak);
    _activeCards = Context::Get<ActiveCards>();
    if (lamps < TripleDaubStreak || !_activeCards) return show;

    show.append(tween::fadeTo(_dimBlocker.get(), 1, _dimBlockerDuration))
        .append(banner(static_cast<size_t>(lamps)))
        .append(tripleDaub());
    if (lamps >= WitchHatStreak) show.append(witchHat());
    if (lamps >= SuperChargerStreak) show.append(superCharger());
    if (lamps >= FireCardsStreak) show.append(fireCards());
    return show;
}

Sequence Show::banner(size_t lamps) {
    Text clip = AnimKeys::Banners[lamps - 1];
    return Sequence(this)
        .call([this, clip] {
            hideRewards();
            _banner->play(clip);
        })
        .wait(_banner->duration(clip.view()))
        .insertCall(_animationTrumpetPoint, [this] { playTrumpets(); })
        .insertCall(_animationUnveilPoint, [this, lamps] { unveil(lamps); })
        .insert(_animationFadeScreenPoint, tween::fadeTo(_dimBlocker.get(), 0, _dimBlockerDuration))
        .call([this] {
            gatherRewards();
            _banner->play(AnimKeys::Empty);
        });
}

void Show::playTrumpets() {
    playAndVanish(*_trumpetLeft, AnimKeys::Idle);
    playAndVanish(*_trumpetRight, AnimKeys::Idle);
    playAndVanish(*_burstParticle, AnimKeys::Intro);
    SoundPlayer::PlaySoundClip(_introSoundEffect);
}

void Show::unveil(size_t lamps) {
    for (size_t i = 0; i < lamps; ++i) {
        Object& holder = *_rewardParents.at(i);
        holder.setParent(_boneParents.at(i).get());
        holder.setLocalPosition({});
        holder.setScale(1);
        holder.setActive(true);
    }
}

// By itself, while the show goes on.
void Show::popIcon(int32_t step, const SoundClipPtr& sound) {
    auto at = static_cast<size_t>(step - 1);
    SoundPlayer::PlaySoundClip(sound);
    _popCircles.at(at)->play(AnimKeys::Pop);
    Image* icon = _rewardImages.at(at).get();
    Sequence(this)
        .append(tween::scaleTo(icon->object(), 2, _rewardPopDuration).ease(Ease::OutCubic))
        .join(TweenSequenceExtensions::DOFadeToWhite(icon, 1, _rewardFadeWhiteDuration).ease(Ease::Linear))
        .join(tween::fadeTo(icon, 0, _rewardPopDuration).ease(Ease::Linear));
}

Sequence Show::tripleDaub() {
    return Sequence(this)
        .call([this] {
            popIcon(BingoStreaks::TripleDaubStreak, _tripleDaubSoundEffect);
            for (int32_t daub = 0; _activeCards && daub < BingoStreaks::TripleDaubAmount; ++daub)
                _activeCards->player().streakDaubs();
        })
        .wait(_tripleDaubInterval);
}

Sequence Show::witchHat() {
    return Sequence(this)
        .call([this] {
            popIcon(BingoStreaks::WitchHatStreak, _witchHatSoundEffect);
            if (_activeCards) _activeCards->player().setWitchHat();
        })
        .wait(_witchHatInterval);
}

Sequence Show::superCharger() {
    Sequence step(this);
    step.call([this] { popIcon(BingoStreaks::SuperChargerStreak, _capsuleSuperChargerSoundEffect); });
    for (SharedBingoCard* card : _activeCards->cards()) step.insert(0, card->applySuperChargerToCard());
    return step.wait(_superChargerInterval);
}

Sequence Show::fireCards() {
    return Sequence(this)
        .call([this] {
            popIcon(BingoStreaks::FireCardsStreak, _fireCardSoundEffect);
            if (!_activeCards) return;
            int index = 0;
            for (SharedBingoCard* card : _activeCards->cards()) {
                bool inLowerRow = index > 1 && Helpers::is4CardLayoutSet();
                card->enableFireCard(inLowerRow, index++);
            }
        })
        .wait(_fireCardInterval);
}

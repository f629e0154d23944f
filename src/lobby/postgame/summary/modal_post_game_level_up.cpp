#include "lobby/postgame/summary/modal_post_game_level_up.hpp"

#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_row.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/gifts/daily/daily_gift.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/root/game.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "lobby/postgame/summary/level_progress.hpp"
#include "net/pipeline/server_request.hpp"

using QuietLevelUp = ModalPostGameLevelUp;

const ClassInfo QuietLevelUp::info(
    "ModalPostGameLevelUp", &ModalPostGameStep::info, makes<QuietLevelUp>(),
    {field("_textDailyGift", &QuietLevelUp::_textDailyGift), field("_textTitleXP", &QuietLevelUp::_textTitleXP),
     field("_textTitleLevelUp", &QuietLevelUp::_textTitleLevelUp), field("_rewardsGroup", &QuietLevelUp::_rewardsGroup),
     field("_dailyGiftGroup", &QuietLevelUp::_dailyGiftGroup), field("_rewards", &QuietLevelUp::_rewards),
     field("_toast", &QuietLevelUp::_toast), field("_xpText", &QuietLevelUp::_xpText),
     field("_xpGoalText", &QuietLevelUp::_xpGoalText), field("_progressBar", &QuietLevelUp::_progressBar),
     field("_levelStar", &QuietLevelUp::_levelStar), field("_newlevelStar", &QuietLevelUp::_newlevelStar),
     field("_leftStarTarget", &QuietLevelUp::_leftStarTarget), field("_starTarget", &QuietLevelUp::_starTarget),
     field("_rightStarTarget", &QuietLevelUp::_rightStarTarget), field("_levelUpSound", &QuietLevelUp::_levelUpSound)});

namespace {
const DialogSample levelUpSample("modal_postgame_level_up", [] {
    QuietLevelUp::Make([](QuietLevelUp& dialog) { dialog.initPostGameResult(Map{{"player_xp", 120}}); },
                       "modal_postgame_level_up");
});

void writeOn(Object& star, int32_t level) {
    star.getBelow<PolishingTextTween>()->setValue(level, PolishingTextTween::AnimationMode::Never);
}

Tween swell(Object& star) {
    return tween::scaleTo(star, 1.2f, 0.2).loops(2, Loop::Yoyo);
}
}  // namespace

void QuietLevelUp::Make(Step<QuietLevelUp> initialization, const Text& key) {
    MonoModal::Make<QuietLevelUp>(std::move(initialization), key);
}

void QuietLevelUp::make() {
    ModalPostGameStep::make();
    _oldLevel = Game::Me()->getLevel();
    LevelProgress level(_oldLevel);
    if (level.highest) return close();
    writeOn(*_levelStar, _oldLevel);
    _prevProgress = std::clamp(level.reached - Convert::integer32(_req["player_xp"]).value_or(0), 0, level.required);
    showBar(level, _prevProgress);

    if (checkLevelUp()) {
        _textTitleLevelUp.apply({});
        return Game::Me()->levelUp(whileAlive(this, [this](const ServerRequest& req) { afterLevelUp(req); }));
    }
    _textTitleXP.apply({});
    fillBar(level, _prevProgress, level.reached).join(swell(*_levelStar)).call([this] { close(); });
}

bool QuietLevelUp::checkLevelUp() const {
    return LevelProgress(_oldLevel).canRise();
}

void QuietLevelUp::afterLevelUp(const ServerRequest& req) {
    int32_t newLevel = Convert::integer32(req["new_level"]).value_or(0);
    if (!req.wasSuccessful() || newLevel <= _oldLevel) return close();
    _toast->init(Helpers::ServerRequestPayout(req));
    _toast->holdBackPayout();
    onClose.add(_toast.get(), &SharedInventoryToast1::resetInventory);
    Sequence sequence(this);
    for (int32_t level = _oldLevel; level < newLevel; ++level) {
        LevelProgress left(level);
        sequence.append(fillBar(left, level == _oldLevel ? _prevProgress : 0, left.required))
            .append(changeStars(level + 1))
            .append(showRewards(left, LevelProgress(level + 1)));
    }
    LevelProgress last(newLevel);
    sequence.append(fillBar(last, 0, last.reached)).wait(1).call([this] { close(); });
}

void QuietLevelUp::showBar(const LevelProgress& level, int32_t xp) {
    _progressBar->setFillAmount(level.share(xp));
    _xpText->setValue(xp, PolishingTextTween::AnimationMode::Never);
    _xpGoalText->setValue(std::max(level.required - xp, 0), PolishingTextTween::AnimationMode::Never);
}

Sequence QuietLevelUp::fillBar(const LevelProgress& level, int32_t previous, int32_t current) {
    auto show = [this, level](float xp) { showBar(level, static_cast<int32_t>(std::lround(xp))); };
    auto from = static_cast<float>(previous);
    return Sequence(this)
        .call([=] { show(from); })
        .wait(0.5)
        .append(tween::between(this, from, static_cast<float>(current), 1, show));
}

Sequence QuietLevelUp::changeStars(int32_t newLevel) {
    Object &leaving = *_levelStar, &coming = *_newlevelStar;
    std::swap(_levelStar, _newlevelStar);
    auto slide = [](Object& star, Object& to) {
        return tween::moveXTo(star, to.anchoredPosition().x, 1).ease(Ease::InOutQuad);
    };
    Sequence sequence(this);
    sequence.append(swell(leaving)).call([&coming, newLevel] { writeOn(coming, newLevel); });
    TweenSequenceExtensions::AppendSound(sequence, _levelUpSound)
        .append(slide(leaving, *_leftStarTarget))
        .join(slide(coming, *_starTarget))
        .call([this, &leaving, &coming] {
            if (auto* sparks = coming.getBelow<Particles>()) sparks->restart();
            leaving.setAnchoredPosition(_rightStarTarget->anchoredPosition());
        });
    for (float size : {1.4f, 0.9f, 1.f}) sequence.append(tween::scaleTo(coming, size, 0.1));
    return sequence;
}

Sequence QuietLevelUp::showRewards(const LevelProgress& left, const LevelProgress& reached) {
    int32_t growth = DailyGift::growth(left.row->id(), reached.row->id());
    Sequence sequence(this);
    sequence.call([this, payout = left.row->getZML("payout"), growth] {
        _rewards->show(payout);
        _textDailyGift.apply({growth});
        _toast->init(payout);
        _toast->animateDown(0.5f);
    });
    sequence.append(tween::fadeTo(*_rewardsGroup, 1, 1)).join(tween::fadeTo(*_dailyGiftGroup, growth > 0 ? 1 : 0, 1));
    sequence.wait(1).call([this] { _rewards->aToB({}); });
    return sequence.append(tween::fadeTo(*_rewardsGroup, 0, 1))
        .join(tween::fadeTo(*_dailyGiftGroup, 0, 1))
        .call([this] { _toast->updateInventory(); });
}

#include "features/liveops/boards/widgets/shared_post_game_leaderboard.hpp"

#include <cmath>

#include "base/log/log.hpp"
#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/value/contents.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/boards/model/entries.hpp"
#include "features/liveops/boards/rows/leaderboard_rows.hpp"
#include "framework/core/countdown.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "fx/decor/sparkles.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo SharedPostGameLeaderboard::info(
    "SharedPostGameLeaderboard", &MonoStateMachine::info, makes<SharedPostGameLeaderboard>(),
    {field("_tray", &SharedPostGameLeaderboard::_tray),
     field("_myChicklet", &SharedPostGameLeaderboard::_myChicklet),
     field("_playerScore", &SharedPostGameLeaderboard::_playerScore),
     field("_scoreDiffText", &SharedPostGameLeaderboard::_scoreDiffText),
     field("_tierName", &SharedPostGameLeaderboard::_tierName),
     field("_myChickletFlashOverlay", &SharedPostGameLeaderboard::_myChickletFlashOverlay),
     field("_tierBanner", &SharedPostGameLeaderboard::_tierBanner),
     field("_tierIcon", &SharedPostGameLeaderboard::_tierIcon),
     field("_nextTierIcon", &SharedPostGameLeaderboard::_nextTierIcon),
     field("_levelUpTierIcon", &SharedPostGameLeaderboard::_levelUpTierIcon),
     field("_tierUpIcon", &SharedPostGameLeaderboard::_tierUpIcon),
     field("_nextTierGroup", &SharedPostGameLeaderboard::_nextTierGroup),
     field("_tierUpPopUp", &SharedPostGameLeaderboard::_tierUpPopUp),
     field("_tierGlint", &SharedPostGameLeaderboard::_tierGlint),
     field("_timeLeft", &SharedPostGameLeaderboard::_timeLeft),
     field("_nextTierXP", &SharedPostGameLeaderboard::_nextTierXP),
     field("_tierUpText", &SharedPostGameLeaderboard::_tierUpText),
     field("_goingUpSound", &SharedPostGameLeaderboard::_goingUpSound),
     field("_scoreDiffSfx", &SharedPostGameLeaderboard::_scoreDiffSfx),
     field("_newPositionSound", &SharedPostGameLeaderboard::_newPositionSound),
     field("_pace", &SharedPostGameLeaderboard::_pace),
     field("_chickletSpacing", &SharedPostGameLeaderboard::_chickletSpacing),
     field("_myExtraRoom", &SharedPostGameLeaderboard::_myExtraRoom)});

namespace {
using Counting = PolishingTextTween::AnimationMode;
constexpr double reading = 1.5, lastLook = 4;  // seconds, whatever the pace

// The best of the type's tiers that holds so many percent of the field.
TypeRowPtr tierOfPercent(const Value& type, const Value& percent) {
    TypeRowPtr row = TypeSelect::Select("tournament_types", Boards::whole(type));
    if (!row) return nullptr;
    Text tiers = row->getString("tiers");
    for (std::string_view id : Strings::split(tiers, ",")) {
        TypeRowPtr tier = TypeSelect::Select("tiered_rewards", Boards::whole(id));
        if (tier && std::lround(100 * tier->getFloat("cohort_max")) >= Boards::whole(percent)) return tier;
    }
    return nullptr;
}

void showTier(Image& icon, const TypeRowPtr& tier) {
    icon.object().setActive(tier != nullptr);
    if (tier) Helpers::SetContent(&icon, tier->getRaw("sprite"));
}
}  // namespace

class SharedPostGameLeaderboard::StateLoaded : public StateOf<SharedPostGameLeaderboard> {
    void enter() override {
        eachSecond(this, [this] { _m->updateTimer(); });
    }
};

SharedPostGameLeaderboard* SharedPostGameLeaderboard::Make() {
    return Helpers::Create<SharedPostGameLeaderboard>("shared/sharedPostGameLeaderboard");
}

void SharedPostGameLeaderboard::updateTimer() {
    _timeLeft.apply({Helpers::TimeToHuman(std::max(0, _endTime - ServerTime::Now()))});
}

// Before the round

void SharedPostGameLeaderboard::setUp(const Value& req, Action onSetUpComplete) {
    if (req.none()) return;
    auto number = [&](const std::string& key) {
        if (req[key].none()) Log::error("Leaderboard - " + key + " is null!");
        return Boards::whole(req[key]);
    };
    _endTime = number("end");
    _nextTier = TypeSelect::Select("tiered_rewards", number("next_tier_id"));
    _scoreToNextTier = number("nextTierScore");
    number("players");
    _myRankPrev = number("myRankPrev");
    _myRankAfter = number("myRankAfter");
    _myScorePrev = number("myScorePrev");
    _myScoreAfter = number("myScoreAfter");
    _scoreDiffText->setText("+" + Format::grouped(_myScoreAfter - _myScorePrev));

    setUpTiers(req);
    setUpRank(req);
    setToPrevious();
    toState<StateLoaded>();
    if (onSetUpComplete) endOfFrame(std::move(onSetUpComplete));
}

void SharedPostGameLeaderboard::setUpTiers(const Value& req) {
    _currentTier = tierOfPercent(req["type"], req["rank_percent"]);
    TypeRowPtr previous = tierOfPercent(req["type"], req["rank_percent_prev"]);
    _tierUp = previous && _currentTier && previous != _currentTier && _nextTier;

    const TypeRowPtr& shown = _tierUp ? previous : _currentTier;
    showTier(*_tierIcon, shown);
    _tierName->setText(shown ? shown->getString("name") : Text());
    _nextTierGroup->setActive(!maxTier());
    showTier(*_nextTierIcon, _tierUp ? _currentTier : _nextTier);
    showTier(*_levelUpTierIcon, _tierUp ? _nextTier : nullptr);
    if (!_tierUp) return _nextTierXP.apply({Format::grouped(_scoreToNextTier)});
    for (const Ref<Label>& missing : _nextTierXP.textDisplays()) missing->setText("");  // until he has reached it
    showTier(*_tierUpIcon, _currentTier);
    _tierUpText.apply({_currentTier->getString("name")});
}

void SharedPostGameLeaderboard::setUpRank(const Value& req) {
    _myChicklet->initialize(Game::Me()->id(), Game::Me()->name(), _myRankPrev, _myScorePrev, Boards::whole(req["type"]),
                            true);
    _tray->clear();
    _others.clear();
    _myPrevIndex = _myAfterIndex = 0;
    for (const Value& person : listIn(req["people"])) {
        auto above = static_cast<int32_t>(_others.size());
        if (!person["mePrev"].none())
            _myPrevIndex = above;
        else if (!person["meAfter"].none())
            _myAfterIndex = above;
        else if (const Map* entry = person.ifMap())
            if (auto* row = _tray->addChicklet<ChickletLeaderboard>(*entry, &ChickletLeaderboard::processData))
                _others.push_back({row, Boards::whole(person["rank"]), Boards::whole(person["rank"])});
    }
    if (_myRankAfter >= _myRankPrev || _myPrevIndex < _myAfterIndex) _myPrevIndex = _myAfterIndex;
}

void SharedPostGameLeaderboard::setToPrevious() {
    placeRows(static_cast<float>(_myPrevIndex));
    _playerScore->setValue(_myScorePrev, Counting::Never);
}

// With the player anywhere on his way up. Each whom he passes slides down by a row, and loses a place.
void SharedPostGameLeaderboard::placeRows(float myIndex) {
    float seen = std::floor(_tray->object().height() / _chickletSpacing), all = static_cast<float>(_others.size() + 1);
    float first = std::clamp(myIndex - (seen - 1) / 2, 0.f, std::max(0.f, all - seen));
    auto place = [&](Object& row, float slot, float extra) {
        row.setAnchoredPosition({0, -(slot - first + 0.5f) * _chickletSpacing - extra});
    };
    place(_myChicklet->object(), myIndex, _myExtraRoom);
    long nextBelow = std::lround(myIndex);
    _myChicklet->setRank(nextBelow < _myPrevIndex ? _others[static_cast<size_t>(nextBelow)].rank - 1 : _myRankPrev);
    for (int32_t index = 0; Other & other : _others) {
        float passed = std::clamp(static_cast<float>(index + 1) - myIndex, 0.f, 1.f);
        place(other.row->object(), static_cast<float>(index) + passed, 2 * _myExtraRoom * passed);
        int32_t rank = other.rank - (index++ >= _myAfterIndex && passed < 0.5f ? 1 : 0);
        if (std::exchange(other.shownRank, rank) != rank) other.row->setRank(rank);
    }
}

// What the round has done

void SharedPostGameLeaderboard::animateScoreDiff(Action callback) {
    _onAnimationComplete = once(std::move(callback));
    Object& gain = *_scoreDiffText->object().parent();
    Sequence all(this);
    all.speed(_pace)
        .append(tween::fadeTo(gain, 1, 0.3))
        .wait(0.5)
        .call([this] {
            SoundPlayer::PlaySoundClip(_scoreDiffSfx);
            _playerScore->setValue(_myScoreAfter, Counting::Always, {}, 0.5 / _pace);
        })
        .append(tween::moveWorldXTo(gain, _playerScore->object().worldPosition().x, 0.5).ease(Ease::InQuad))
        .join(tween::fadeTo(gain, 0, 0.5));
    if (_myAfterIndex < _myPrevIndex) all.append(animatePostionChange());
    all.onComplete([this] { animateTierChange(); });
}

Sequence SharedPostGameLeaderboard::animatePostionChange() {
    constexpr double forEachRow = 0.05;
    double seconds = 0.8 + forEachRow * (_myPrevIndex - _myAfterIndex);
    Object& mine = _myChicklet->object();
    Sequence climb(this);
    climb
        .call([this] {
            SoundPlayer::PlaySoundClip(_goingUpSound);
            tween::flash(*_myChickletFlashOverlay, 0.3);
        })
        .append(tween::scaleTo(mine, mine.scale() * 1.1f, 0.5))
        .append(tween::between(this, static_cast<float>(_myPrevIndex), static_cast<float>(_myAfterIndex), seconds,
                               [this](float at) { placeRows(at); })
                    .ease(Ease::InOutQuad))
        .call([this] { SoundPlayer::PlaySoundClip(_newPositionSound); })
        .append(tween::scaleTo(mine, mine.scale(), 0.5));
    if (_tierUp) climb.join(tierUpPopUp());
    return climb;
}

Sequence SharedPostGameLeaderboard::tierUpPopUp() {
    _tierUpPopUp->setScale(0);
    return Sequence(this)
        .wait(0.5)
        .call([this] {
            _tierUpPopUp->setActive(true);
            tween::flash(*_tierUpIcon, 0.25);
        })
        .append(tween::scaleTo(_tierUpPopUp, 1, 0.25).ease(Ease::OutBack))
        .wait(reading * _pace)
        .append(tween::scaleTo(_tierUpPopUp, 0, 0.16));
}

// The next tier's seal takes the place of the old one, and the one after it follows.
void SharedPostGameLeaderboard::animateTierChange() {
    if (!_tierUp) return void(Sequence(this).wait(lastLook).onComplete(_onAnimationComplete));
    Object &old = _tierIcon->object(), &reached = _nextTierIcon->object();
    Sequence(this)
        .speed(_pace)
        .append(tween::moveBy(_tierBanner, {old.anchoredPosition().x - reached.anchoredPosition().x, 0}, 0.5))
        .join(tween::fadeTo(*_tierIcon, 0, 0.25))
        .join(tween::sizeTo(reached, old.size(), 0.5))
        .join(tween::fadeTo(*_levelUpTierIcon, 1, 0.5).ease(Ease::InQuad))
        .call([this] { _tierGlint->animateSparkle(); })
        .wait(lastLook * _pace)
        .onComplete(_onAnimationComplete);

    Sequence(this)
        .speed(_pace)
        .append(tween::fadeTo(*_tierName, 0, 0.25))
        .join(tween::fadeTo(*_nextTierGroup, 0, 0.25))
        .call([this] {
            _tierName->setText(_currentTier->getString("name"));
            _nextTierXP.apply({Format::grouped(_scoreToNextTier)});
        })
        .append(tween::fadeTo(*_tierName, 1, 0.25))
        .join(tween::fadeTo(*_nextTierGroup, 1, 0.25));
}

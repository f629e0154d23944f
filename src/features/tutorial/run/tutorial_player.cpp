#include "features/tutorial/run/tutorial_player.hpp"

#include <cctype>
#include <deque>

#include "common/templates/template_source.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/commands/progress/tutorials.hpp"

namespace Zolvane::Tutorial {
const ClassInfo TutorialPlayer::info(
    "TutorialPlayer", &Component::info, makes<TutorialPlayer>(),
    {field("tutorial", &TutorialPlayer::tutorial), field("doPlayMLString", &TutorialPlayer::doPlayMLString),
     field("doNotPlayMLString", &TutorialPlayer::doNotPlayMLString),
     field("playOnlyOnce", &TutorialPlayer::playOnlyOnce), field("payOnStart", &TutorialPlayer::payOnStart),
     field("payOnComplete", &TutorialPlayer::payOnComplete),
     field("useTutorialQueue", &TutorialPlayer::useTutorialQueue)},
    {method("play", &TutorialPlayer::play), method("flagSeen", &TutorialPlayer::flagSeen)});

namespace {
struct PlayQueue {
    Ref<TutorialPlayer> playing;
    std::deque<Ref<TutorialPlayer>> waiting;
};
PerWorld<PlayQueue> playQueue;

void playNextInQueue() {
    while (!playQueue->playing && !playQueue->waiting.empty()) {
        Ref<TutorialPlayer> next = playQueue->waiting.front();
        playQueue->waiting.pop_front();
        if (next) next->play();
    }
}

void payIfAny(const Text& payout) {
    if (!payout.empty()) TabulonML::Make(payout)->pay();
}
}  // namespace

TutorialPlayer* TutorialPlayer::CurrentlyPlaying() {
    return playQueue->playing.get();
}

void TutorialPlayer::onStarted() {
    if (!asset()) return;
    when(doNotPlayMLString, _doNotPlayML, &TutorialPlayer::flagSeen);
    if (playOnlyOnce && seen()) return;
    when(doPlayMLString, _doPlayML, &TutorialPlayer::play);
}

void TutorialPlayer::when(const Text& rule, TabulonMLPtr& watched, void (TutorialPlayer::*then)()) {
    if (rule.empty()) return;
    TabulonMLPtr made = TabulonML::Make(rule);
    if (made->canAfford()) return (this->*then)();
    watched = made;
    made->activateEvents();
    made->onProgress.add(this, [this, then](TabulonML& changed) {
        if (!changed.canAfford()) return;
        changed.onProgress.removeAll(this);
        changed.dispose();
        (this->*then)();
    });
}

void TutorialPlayer::play() {
    if (!asset()) return;
    if (playQueue->playing && useTutorialQueue) return playQueue->waiting.push_back(this);
    playQueue->playing = this;
    _asset->play(whileAlive(this, [this](bool success) { onComplete(success); }));
    if (playOnlyOnce) flagSeen();
    payIfAny(payOnStart);
}

void TutorialPlayer::onComplete(bool) {
    payIfAny(payOnComplete);
    if (playQueue->playing == this) playQueue->playing = nullptr;
    playNextInQueue();
}

void TutorialPlayer::flagSeen() {
    if (asset() && !seen()) ServerBase::TutorialSeen2(seenColumn(), "");
}

void TutorialPlayer::onDestroyed() {
    for (const TabulonMLPtr& rule : {_doPlayML, _doNotPlayML})
        if (rule) rule->dispose();
    if (!_asset) return;
    _asset->forceKill();
    Game::WaitOneFrame(playNextInQueue);  // by then those who end with the same screen have gone, too
}

Tutorial* TutorialPlayer::asset() {
    if (_asset || tutorial.empty()) return _asset.get();
    _asset = Tutorial::load(tutorial);
    if (!_asset) return nullptr;
    _asset->onKilled.add(this, [this] {
        if (playQueue->playing == this) playQueue->playing = nullptr;
        Game::WaitOneFrame(playNextInQueue);
    });
    return _asset.get();
}

Text TutorialPlayer::seenColumn() {
    std::string column = "seen_";
    for (char c : _asset->name().view()) {
        if (c == ' ') c = '_';
        if (c == '_' || c == '.' || std::isalnum(static_cast<unsigned char>(c))) column += c;
    }
    return column;
}

bool TutorialPlayer::seen() {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    return personal && personal->getString(seenColumn()) == "1";
}
}  // namespace Zolvane::Tutorial

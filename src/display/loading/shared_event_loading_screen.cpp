/*
 * Loads a list of packs and shows a bar while that takes time. loadBundles() sends the requests
 * and lets decide() look after a short grace: if all packs are there it finishes unseen, otherwise
 * it enters StateLoading. There each ended pack moves the bar through stepBar(), and the end of a
 * step leads to checkProgress(), which waits on, fails or finishes. tapRetry() leads from
 * StateFailed back into loading. The counters _requests and _underWay tie late answers to the
 * request they belong to.
 */
#include "display/loading/shared_event_loading_screen.hpp"

#include "base/life/callback.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/logging.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/slider.hpp"

namespace {
constexpr double loadingFade = 0.5;
}

class SharedEventLoadingScreen::ParentState : public StateOf<SharedEventLoadingScreen> {};

class SharedEventLoadingScreen::StateIdle : public ParentState {
    void enter() override {
        if (_m->_loadingScreen) _m->_loadingScreen->setAlpha(0);
    }
};

class SharedEventLoadingScreen::StateLoading : public ParentState {
    void enter() override {
        if (_m->_emitter) _m->_emitter->setActive(true);
        // After a failure the bar is still visible, so it is set back before it fades in again.
        _m->_loadingBar->setAlpha(0);
        _fade.append(tween::fadeTo(_m->_loadingBar, 1, loadingFade));
        if (_m->_loadingScreen) _fade.join(tween::fadeTo(_m->_loadingScreen, 1, loadingFade));
        _jumps = _m->jumpBalls();
    }
    void exit() override {
        // Leaving in the middle of a fade brings it to its end, so a failed view is not left half
        // transparent. The balls loop without end and have to be stopped here.
        _fade.complete();
        _jumps.kill();
        _m->_barMotion.kill();
    }
    Sequence _fade, _jumps;
};

class SharedEventLoadingScreen::StateFailed : public ParentState {};

const ClassInfo SharedEventLoadingScreen::info("SharedEventLoadingScreen", &MonoStateMachine::info,
                                               makes<SharedEventLoadingScreen>(),
                                               {field("_progressBar", &SharedEventLoadingScreen::_progressBar),
                                                field("_loadingBalls", &SharedEventLoadingScreen::_loadingBalls),
                                                field("_loadingScreen", &SharedEventLoadingScreen::_loadingScreen),
                                                field("_loadingBar", &SharedEventLoadingScreen::_loadingBar),
                                                field("_emitter", &SharedEventLoadingScreen::_emitter),
                                                field("_jumpValue", &SharedEventLoadingScreen::_jumpValue),
                                                field("_sinkValue", &SharedEventLoadingScreen::_sinkValue),
                                                field("_loadValue", &SharedEventLoadingScreen::_loadValue)},
                                               {method("tapRetry", &SharedEventLoadingScreen::tapRetry)});

void SharedEventLoadingScreen::onCreated() {
    MonoStateMachine::onCreated();
    // The first ball's height serves for the whole row, and is read before any of them jumps.
    if (!_loadingBalls.empty()) _restHeight = _loadingBalls.front()->anchoredPosition().y;
    AssetBundleLoader::OnBundleDownloadProgress->add(this, [this](float) { followDownload(); });
    toState<StateIdle>();
}

void SharedEventLoadingScreen::loadBundles(std::vector<Text> bundles, Action callback) {
    constexpr double grace = 0.1;  // packs that lie on the device are open by then
    _bundleReqs = std::move(bundles);
    _callback = std::move(callback);
    request();
    stopRoutines();
    afterSeconds(grace, [this] { decide(); });
}

void SharedEventLoadingScreen::tapRetry() {
    // Ignores taps in other states, so a running request is not started over.
    if (!state<StateFailed>()) return;
    // The state comes first, because a pack that ends moves the bar only in StateLoading.
    toState<StateLoading>();
    request();
}

void SharedEventLoadingScreen::request() {
    _barMotion.kill();
    _progressBar->setValue(0);
    // Set to the full number before the first pack is asked for, so that one ending at once cannot
    // bring it to 0 while others are still to be requested.
    _underWay = static_cast<int32_t>(_bundleReqs.size());
    ++_requests;
    for (const Text& name : _bundleReqs) {
        Action ended = whileAlive(this, [this, name, request = _requests] {
            // An answer to an earlier request must not count: with two packs under way, a late one
            // from before would leave _underWay at 1 too soon.
            if (request != _requests) return;
            --_underWay;
            if (AssetBundleLoader::BundleExists(name)) Helpers::Log("bundle downloaded " + name.string());
            if (state<StateLoading>()) stepBar();
        });
        // The same action serves as both callbacks, so a pack counts as ended whether it came or
        // not; loaded() tells the difference afterwards.
        AssetBundleLoader::LoadAssetBundle(name, ended, ended);
    }
}

void SharedEventLoadingScreen::decide() {
    // An empty list counts as loaded, too. It ends here and never reaches the divisions by the
    // number of packs.
    if (allLoaded()) return finish();
    toState<StateLoading>();
    stepBar();
}

void SharedEventLoadingScreen::stepBar() {
    // Nothing to show yet. Once all have ended the step runs even with none loaded, since its end
    // is what leads to StateFailed.
    if (_underWay > 0 && loaded() == 0) return;
    float share =
        std::max(_progressBar->value(), static_cast<float>(loaded()) / static_cast<float>(_bundleReqs.size()));
    _barMotion.kill();
    _barMotion = Sequence(this);
    _barMotion
        .append(tween::between(this, _progressBar->value(), share, _loadValue,
                               [this](float value) { _progressBar->setValue(value); }))
        .onComplete([this] { checkProgress(); });
}

// Between its steps the bar creeps on with these packs alone: the small ones that they need are there at once.
void SharedEventLoadingScreen::followDownload() {
    // A running step moves the same bar, so the creeping waits until it is over.
    if (!state<StateLoading>() || _barMotion.active() || _underWay == 0) return;
    float come = 0;
    for (const Text& name : _bundleReqs)
        come += AssetBundleLoader::BundleExists(name) ? 1 : AssetBundleLoader::progressOf(name);
    // With one of four packs there and another half done, come is 1.5 and the bar goes to 0.9 *
    // 1.5 / 4, about 0.34. The factor keeps the last tenth for packs that have really ended.
    _progressBar->setValue(std::max(_progressBar->value(), 0.9f * come / static_cast<float>(_bundleReqs.size())));
}

void SharedEventLoadingScreen::checkProgress() {
    // Packs are still on their way; the next one to end starts another step, which leads back
    // here.
    if (_underWay > 0) return;
    if (!allLoaded()) {
        toState<StateFailed>();
        return;
    }
    if (_emitter) _emitter->setActive(false);
    _barMotion = Sequence(this);
    _barMotion.append(tween::fadeTo(_loadingBar, 0, loadingFade)).onComplete([this] { finish(); });
}

// What he has waited for takes a moment to open, and the screen below would flash up.
void SharedEventLoadingScreen::finish() {
    if (state<StateLoading>()) Renderer::dissolve();
    toState<StateIdle>();
    // Taken out of the member before the call, so it runs once, and a callback that calls
    // loadBundles() again does not lose the new one.
    if (Action callback = std::exchange(_callback, {})) callback();
}

Sequence SharedEventLoadingScreen::jumpBalls() {
    constexpr double apart = 0.3, move = 0.2;
    Sequence jumps(this);
    for (size_t i = 0; i < _loadingBalls.size(); ++i) {
        // Each ball starts 0.3 seconds after the one before and takes three moves of 0.2: the
        // second rises from 0.3, sinks slightly below its rest height from 0.5 and is back at 0.9.
        double at = apart * static_cast<double>(i);
        jumps.insert(at, tween::moveYTo(_loadingBalls[i], _restHeight + _jumpValue, move))
            .insert(at + move, tween::moveYTo(_loadingBalls[i], _restHeight - _sinkValue, move))
            .insert(at + 2 * move, tween::moveYTo(_loadingBalls[i], _restHeight, move));
    }
    // Without balls the sequence has no length, so it is not looped.
    return _loadingBalls.empty() ? jumps : jumps.loops(-1);
}

int32_t SharedEventLoadingScreen::loaded() const {
    // Asks the loader afresh each time, so packs that were loaded before the request count as
    // well.
    return static_cast<int32_t>(std::ranges::count_if(_bundleReqs, AssetBundleLoader::BundleExists));
}

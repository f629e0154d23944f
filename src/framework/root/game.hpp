#pragma once

#include <memory>

#include "base/life/callback.hpp"
#include "base/life/world.hpp"
#include "base/value/text.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"

class Context;
class IContextData;
class Sprite;

// What all of the game asks of its root: the way from screen to screen, beside the calls that are put off and who is
// playing, which need no scene and stand below. The component behind it, which builds the screens, is GameRoot.
namespace Game {
// After the next frame's steps, and after this frame was drawn. These two lapse with the screen.
void WaitTillNextFrame(Action call);
void WaitTillEndOfFrame(Action call);

// A picture from the web; without one nobody is called.
void LoadImage(const Text& url, std::function<void(std::shared_ptr<const Sprite>)> callback);

// By the program, once: builds the scene from a template, whose children are what stands in it, and opens the first
// screen when the start-up has called back.
void start(const Text& sceneTemplate, std::function<void(Action ready)> bootStrap = {});

// Switches to another screen, which gets the data. `andThen` runs one step after it has opened. The last request
// counts.
void loadContext(const Text& name, Action andThen = {});
void loadContext(const Text& name, std::shared_ptr<IContextData> data, Action andThen = {});
// Takes the open screen away without opening another.
void clearContext();
::Context* Context();  // none while no screen is open

struct ContextLoadInfo {
    Text fromContext;  // empty for the first screen, "Null" when none was open
    Text toContext;
    float loadTime = 0;  // real seconds
};
const ContextLoadInfo& LastContextChangeInfo();

inline const PerWorld<Event<>> OnBeforeSceneReload;  // a switch was asked for
inline const PerWorld<Event<>> OnAfterSceneReload;   // right after a switch's `andThen`; without one it stays silent
}  // namespace Game

#include <algorithm>

#include "base/registry/script_access.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/tutorial/markers/ends_with_tutorial.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"

namespace {
// What the developers' tutorials read and call. It stands on the screen's own object while one of them plays, as the
// screen's real parts do.
class TutorialSample : public Component {
    REGISTERED_CLASS
public:
    static inline const PerWorld<int32_t> _laps;

    static void Make() {
        auto& made = Game::Context()->object().add<TutorialSample>();
        whenTutorialEnds(made, [&made] { made.destroy(); });
    }
    // For a step that jumps back: 0 while there are laps left.
    static int32_t nextLap() { return --*_laps > 0 ? 0 : -1; }

    Object* bookInFront() { return book(0); }
    Object* bookBeside() { return book(1); }
    bool shelfTurned() { return shelf() && shelf()->page() != _page; }

private:
    void onCreated() override { _page = shelf() ? shelf()->page() : 0; }
    PageView* shelf() { return Scene::current().findComponent<PageView>(); }
    Object* book(int ahead) {
        if (!shelf() || !shelf()->content()) return nullptr;
        int last = shelf()->pages() - 1, at = _page + (_page < last ? ahead : -ahead);
        return shelf()->content()->childAt(static_cast<size_t>(std::clamp(at, 0, last)));
    }
    int _page = 0;
};
const ClassInfo TutorialSample::info("TutorialSample", &Component::info, makes<TutorialSample>(), {},
                                     {method("bookInFront", &TutorialSample::bookInFront),
                                      method("bookBeside", &TutorialSample::bookBeside),
                                      method("shelfTurned", &TutorialSample::shelfTurned)},
                                     {function("Make", &TutorialSample::Make),
                                      function("nextLap", &TutorialSample::nextLap)});
const ScriptAccess sampleAccess(TutorialSample::info, {}, {variable<TutorialSample::_laps>("_laps")});
}  // namespace

#include "display/connection/modal_refused.hpp"

#include "common/format/durations.hpp"
#include "common/game/deferred.hpp"
#include "common/platform/navigation.hpp"
#include "common/templates/templates.hpp"
#include "display/connection/above_all.hpp"
#include "engine/text/rich_text.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/pipeline/posting.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo ModalOldVersion::info("ModalOldVersion", &MonoModalAnimated::info, makes<ModalOldVersion>(), {},
                                      {method("goToStore", &ModalOldVersion::goToStore)});
const ClassInfo ModalUserBanned::info("ModalUserBanned", &MonoModalAnimated::info, makes<ModalUserBanned>(),
                                      {field("_textPermanent", &ModalUserBanned::_textPermanent),
                                       field("_textTime", &ModalUserBanned::_textTime),
                                       field("_textReason", &ModalUserBanned::_textReason),
                                       field("_banTimeDisplay", &ModalUserBanned::_banTimeDisplay)});

namespace {
// Over everything, since nothing else goes on.
template <class T>
T* fromTemplate(const Text& path) {
    Object* made = Helpers::CreateSceneObject(path);
    T* modal = made ? made->get<T>() : nullptr;
    if (!modal) return nullptr;
    modal->setLayer(ModalScreenTransition::topLayer());
    showAboveAll(*modal);
    return modal;
}
}  // namespace

ModalOldVersion* ModalOldVersion::Make() {
    auto* modal = fromTemplate<ModalOldVersion>("modal/modalOldVersion");
    if (modal) modal->make();
    return modal;
}

void ModalOldVersion::goToStore() {
    Helpers::OpenAppStore();
}

ModalUserBanned* ModalUserBanned::Make(const Text& reason, int32_t banTime) {
    auto* modal = fromTemplate<ModalUserBanned>("modal/modalUserBanned");
    if (!modal) return nullptr;
    modal->_reason = reason;
    modal->_banTime = banTime;
    modal->make();
    return modal;
}

void ModalUserBanned::make() {
    MonoModalAnimated::make();
    _textReason.apply({Markup::literal(_reason)});
    if (_banTime == forGood) {
        _textPermanent.show();
        if (_banTimeDisplay) _banTimeDisplay->setText({});
        return;
    }
    _textTime.show();
    showTime();
    _timer = TickingTimer(this, 1, [this] { showTime(); });
}

void ModalUserBanned::showTime() {
    int32_t left = _banTime - ServerTime::Now();
    if (_banTimeDisplay) _banTimeDisplay->setText(Helpers::TimeToHuman(std::max(left, 0)));
    if (left >= 1 || !_timer.ticking()) return;
    _timer.dispose();
    close();
}

void ModalUserBanned::onDestroyed() {
    MonoModalAnimated::onDestroyed();
    Game::WaitOneFrame(Posting::repeatTurnedAway);
}

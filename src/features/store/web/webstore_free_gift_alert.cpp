#include "engine/scene/object.hpp"
#include "features/store/web/webstore.hpp"
#include "framework/core/countdown.hpp"
#include "framework/core/ticking_timer.hpp"

// Shows a badge while a gift waits in the web store. Without a web store the badge stays as its template has it.
class WebstoreFreeGiftAlert : public Component {
    REGISTERED_CLASS

    void onEnabled() override {
        if (!Webstore::webstoreEnabled()) return;
        _timer = eachSecond(this, [this] { _alert->setActive(Webstore::giftIsReady()); });
    }
    void onDisabled() override { _timer.dispose(); }

    Ref<Object> _alert;  // authored
    TickingTimer _timer;
};

const ClassInfo WebstoreFreeGiftAlert::info("WebstoreFreeGiftAlert", &Component::info, makes<WebstoreFreeGiftAlert>(),
                                            {field("_alert", &WebstoreFreeGiftAlert::_alert)});

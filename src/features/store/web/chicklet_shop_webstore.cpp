#include "features/store/web/chicklet_shop_webstore.hpp"

#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "common/settings/settings.hpp"
#include "engine/ui/button.hpp"
#include "features/store/web/webstore.hpp"
#include "framework/core/countdown.hpp"
#include "net/pipeline/server_time.hpp"

using WebTile = ChickletShopWebstore;

const ClassInfo WebTile::info("ChickletShopWebstore", &MonoChicklet::info, makes<WebTile>(),
                              {field("_nextGiftTime", &WebTile::_nextGiftTime),
                               field("_webStoreButton", &WebTile::_webStoreButton),
                               field("_webStoreSound", &WebTile::_webStoreSound),
                               field("_localizedText", &WebTile::_localizedText)},
                              {method("tapOpenWebstore", &WebTile::tapOpenWebstore)});

void WebTile::initialize() {
    if (!Webstore::webstoreEnabled()) return object().destroy();
    _timer.dispose();
    _timer = eachSecond(this, [this] { detectState(); });
    object().setActive(true);
}

void WebTile::detectState() {
    bool ready = Webstore::giftIsReady();
    if (ready && !state<StateClaimable>()) toState<StateClaimable>();
    if (!ready && !state<StateClaimed>()) toState<StateClaimed>();
    _webStoreButton->setInteractable(ready);
    _nextGiftTime->setText(ready ? _localizedText.value()
                                 : Text(Helpers::TimeToHuman(Webstore::nextGiftTime() - ServerTime::Now())));
}

void WebTile::tapOpenWebstore() {
    if (_webStoreSound) SoundPlayer::PlaySoundClip(_webStoreSound);
    Webstore::openStore(Helpers::settingString("webstore_chicklet_link", ""));
}

#include "features/store/web/modal_webstore_ad.hpp"

#include "common/settings/settings.hpp"
#include "features/store/web/webstore.hpp"

const ClassInfo ModalWebstoreAd::info("ModalWebstoreAd", &MonoModalAnimated::info, makes<ModalWebstoreAd>(),
                                      {field("_devStoreFlag", &ModalWebstoreAd::_devStoreFlag)},
                                      {method("tapVisitWebstore", &ModalWebstoreAd::tapVisitWebstore)});

void ModalWebstoreAd::Make(Step<ModalWebstoreAd> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalWebstoreAd>(std::move(initialization), prefabKey);
}

void ModalWebstoreAd::make() {
    MonoModalAnimated::make();
    _devStoreFlag->setActive(Webstore::usesDevStore());
}

void ModalWebstoreAd::tapVisitWebstore() {
    Webstore::openStore(Helpers::settingString("webstore_ad_link", ""));
    close();
}

#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

// Tells the player of the web store, and takes him there.
class ModalWebstoreAd : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalWebstoreAd> initialization, const Text& prefabKey);
    void make() override;
    void tapVisitWebstore();

private:
    Ref<Object> _devStoreFlag;  // authored
};

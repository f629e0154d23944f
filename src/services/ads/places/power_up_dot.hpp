#pragma once

#include "engine/scene/component.hpp"

class AdPlacement;

// A plain dot that is seen while something free can be had behind its button: for a film of one placement, or, if it is
// told to look, as the web store's gift. It shows and hides its own object.
class PowerUpDot : public Component {
    REGISTERED_CLASS
private:
    void onCreated() override;
    void setupPlacement();
    void onPlacementLoaded();
    void onUpdatedRow();
    bool isPlacementReady() const;
    bool isWebStoreGiftReady() const;
    void available(bool available);

    int32_t _placementId = 0;  // 0: there is no film behind it
    bool _checkWebStoreGift = false;

    Ref<AdPlacement> _placement;  // none where there are no films
};

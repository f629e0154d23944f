#pragma once

#include "engine/scene/object.hpp"
#include "engine/template/binding.hpp"
#include "services/ads/ad_player.hpp"

class Button;

// A widget with a button that plays the film of one placement. It shows only while there is one to play. Its template
// chooses how it looks meanwhile and just afterwards, and binds what follows a watch that the server has rewarded. Then
// it offers the next film.
class AdWatchButton : public Component {
    REGISTERED_CLASS
public:
    enum class UnavailableBehaviour { HideButton, DestroyButton, ShowUnavailableArt, DestroyWidget };
    enum class BeforeViewBehaviour { ShowSuccessArt, ShowLoadingArt, HideButton, DestroyButton, BecomeUnavailable };
    enum class AfterViewBehaviour { Reload, ShowSuccessArt, HideButton, DestroyButton, BecomeUnavailable };

    int32_t placementID() const { return _placementID; }
    void setPlacementID(int32_t id);

    void tapButton();
    void unavailable();

private:
    void onCreated() override;
    void setUp();
    void showWhenAvailable();
    void offer();
    void viewed(AdPlayer::ViewResult result);
    std::shared_ptr<TabulonML> payout() const;  // which this button hands over; or none
    void behave(AfterViewBehaviour behaviour);
    void showArt(const Ref<Object>& art);  // and none of the others
    void removeButton(bool forGood);

    // Authored.
    Ref<Button> _button;
    int32_t _placementID = 0;
    UnavailableBehaviour _unavailableBehaviour = UnavailableBehaviour::DestroyButton;
    BeforeViewBehaviour _beforeViewBehaviour = BeforeViewBehaviour::ShowLoadingArt;
    AfterViewBehaviour _afterSuccessfulViewBehaviour = AfterViewBehaviour::ShowSuccessArt;
    AfterViewBehaviour _afterFailedViewBehaviour = AfterViewBehaviour::Reload;
    bool _claimMLOnSuccess = true;
    Bindings _onSuccessfulView;
    Bindings _onMLPayout;  // with the placement's payout, boxed
    Ref<Object> _availableArt, _loadingArt, _unavailableArt, _successArt;

    Ref<AdPlacement> _ap;
    ScopedConnection _availability, _loads;
    bool _offering = true;  // it follows its placement
    Routine _next;
};

#include "base/text/characters.hpp"
#include "base/text/format.hpp"
#include "common/content/pictures.hpp"
#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/localization/one_or_many.hpp"
#include "data/ml/leaf.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/scene/object.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "services/ads/places/ad_watch_button.hpp"

namespace {
// Counts the player's power-ups of one rarity on the counter beside it.
class PowerUpStock : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        if (Game::Me()) (*Game::Me())["power_ups"]->OnFrameAfterChange.add(this, &PowerUpStock::count);
    }
    void onEnabled() override { count(); }
    void count() {
        if (Game::Me()) object().get<PolishingTextTween>()->setValue(User::powerupCountOfRarity(_rarity));
    }

    int32_t _rarity = 1;
};
const ClassInfo PowerUpStock::info("PowerUpStock", &Component::info, makes<PowerUpStock>(),
                                   {field("_rarity", &PowerUpStock::_rarity)});

// Names are written as on a label. Within a sentence only German keeps their capitals.
Text withinSentence(const Text& name) {
    return Localizations2::ShownLanguageCode() == "de" ? name : Text(Characters::lower(name.view()));
}

// Beside an AdWatchButton: says what its film pays, and hands that over. It is hidden while there is no film; another
// object may say so in its place.
class FilmOffer : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        TypeRowPtr placement = TypeSelect::Select("ad_placements", object().get<AdWatchButton>()->placementID());
        std::vector<TabulonMLPtr> things =
            placement ? placement->getZML("payout")->tokens() : std::vector<TabulonMLPtr>();
        auto* first = things.empty() ? nullptr : dynamic_cast<TabulonMLLeaf*>(things.front().get());
        if (!first) return;
        bool one = Localizations2::SpeaksOfOne(static_cast<int64_t>(first->target()));
        Text name = Helpers::GetName(first->data(), one ? Helpers::Number::One : Helpers::Number::Many);
        _text->setText(
            StringLocalized("ad_offer", {Format::grouped(first->target()) + " " + withinSentence(name).string()})
                .value());
    }
    void onEnabled() override { showQuiet(false); }
    void onDisabled() override { showQuiet(true); }
    void showQuiet(bool quiet) {
        if (_quiet) _quiet->setActive(quiet);
    }
    void showPayout(const Value& payout) { ModalItemsReceived::Make(*payout.as<TabulonMLPtr>()); }

    Ref<Label> _text;
    Ref<Object> _quiet;  // may be left out
};
const ClassInfo FilmOffer::info("FilmOffer", &Component::info, makes<FilmOffer>(),
                                {field("_text", &FilmOffer::_text), field("_quiet", &FilmOffer::_quiet)},
                                {method("showPayout", &FilmOffer::showPayout)});
}  // namespace

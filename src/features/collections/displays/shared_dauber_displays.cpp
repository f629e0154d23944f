#include "features/collections/displays/shared_dauber_displays.hpp"

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/collections/displays/dauber_view.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "room/daub/shared_daub.hpp"

using WornDauber = SharedActiveDauberDisplay;
using DauberCounter = SharedActiveDauberDisplay1;
using DauberPromo = SharedAnimatedDaubPromo;

const ClassInfo WornDauber::info("SharedActiveDauberDisplay", &SharedCustomization::info, makes<WornDauber>(),
                                 {field("_view", &WornDauber::_view)},
                                 {method("tapDaubShop", &WornDauber::tapDaubShop)});
const ClassInfo DauberCounter::info("SharedActiveDauberDisplay1", &SharedInventoryTabulonRow::info,
                                    makes<DauberCounter>(), {field("_view", &DauberCounter::_view)},
                                    {method("tapDaubShop", &DauberCounter::tapDaubShop)});
const ClassInfo DauberPromo::info("SharedAnimatedDaubPromo", &Component::info, makes<DauberPromo>(),
                                  {field("_daubId", &DauberPromo::_daubId),
                                   field("_daubLocation", &DauberPromo::_daubLocation)},
                                  {method("process", &DauberPromo::process)});

namespace {
void openDaubers() {
    ModalProfileV2::Make(Helpers::settingInt("customization_slot_id", ModalProfileV2::TabCollections),
                         ModalProfileV2::CollectionsSlotDaubers);
}
}  // namespace

WornDauber* WornDauber::Make() {
    return Helpers::Create<WornDauber>("shared/SharedActiveDaubDisplay");
}

void WornDauber::onStarted() {
    SharedCustomization::onStarted();
    if (!who()) return;  // as in a preview
    _slotChanges = (*who())["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { show(); });
    show();
}

void WornDauber::show() {
    _view->show(who()->getActiveDaubber());
}

void WornDauber::tapDaubShop() {
    openDaubers();
}

void DauberCounter::updateDisplayValue(Action onComplete, float duration) {
    constexpr double showingOff = 6;
    _view->show(Game::Me()->getActiveDaubber());
    _rest = afterSeconds(showingOff, [this] { _view->showPicture(Game::Me()->getActiveDaubber()); });
    SharedInventoryTabulonRow::updateDisplayValue(std::move(onComplete), duration);
}

void DauberCounter::tapDaubShop() {
    openDaubers();
}

void DauberPromo::process(const Value& data) {
    _daubId = Convert::integer32(data).value_or(0);
}

void DauberPromo::onStarted() {
    if (_daubId != 0) setDaub(_daubId);
}

void DauberPromo::setDaub(int32_t daub) {
    _daubId = daub;
    if (_daub) _daub->object().destroy();
    _daub = SharedDaub::Make(TypeSelect::Select("customizations", daub));
    if (!_daub) return;
    _daub->trigger("bingo4_shop", true).object().setParent(_daubLocation.get());
    _daub->object().setScale(_daubLocation->width() / _daub->object().width());
}

void DauberPromo::onEnabled() {
    if (_daub) _daub->trigger("bingo4_shop", true);
}

#include "base/value/convert.hpp"
#include "common/templates/templates.hpp"
#include "data/types/rules.hpp"
#include "display/info/modal_currency_info.hpp"
#include "engine/scene/scene.hpp"
#include "features/clubs/areas/shared_club_collection_area.hpp"
#include "features/liveops/rollcalls/roll_call_modal.hpp"
#include "framework/states/mono_state_machine.hpp"

// Says beside a club's keepsakes that there are boxes of supplies to be had. A roll call puts it there, and names in
// "prefabKey" the row whose data tell which box. A tap tells about it.
class SharedSupplyBoxPromo : public MonoStateMachine {
    REGISTERED_CLASS
    static SharedSupplyBoxPromo* Make(Map dict, RollCallDone callback, Object* parent);
    void make(const Map& dict, const Action& callback, Object* parent);
    void setData(const Map& data);
    void tapPromo();

    int32_t _currencyId = 0, _currencyCount = 0;
};
using BoxPromo = SharedSupplyBoxPromo;

const ClassInfo BoxPromo::info("SharedSupplyBoxPromo", &MonoStateMachine::info, makes<BoxPromo>(),
                               {field("_currencyId", &BoxPromo::_currencyId),
                                field("_currencyCount", &BoxPromo::_currencyCount)},
                               {method("tapPromo", &BoxPromo::tapPromo)}, {function("Make", &BoxPromo::Make)});

BoxPromo* BoxPromo::Make(Map dict, RollCallDone callback, Object* parent) {
    auto* promo = Helpers::Create<BoxPromo>("shared/sharedSupplyBoxPromoClub");
    if (promo) promo->make(dict, callback.call, parent);
    return promo;
}

void BoxPromo::make(const Map& dict, const Action& callback, Object* parent) {
    parent ? object().setParent(parent) : object().destroy();
    object().setScale(1);
    if (const Value* key = dict.find("prefabKey")) setData(Helpers::GetPrefabData(key->text()).value_or(Map()));
    if (auto* keepsakes = Scene::current().findComponent<SharedClubCollectionArea>())
        keepsakes->disableCollectionTitle();
    callback();
}

void BoxPromo::setData(const Map& data) {
    _currencyId = Convert::integer32(Rules::lookUp(data["currency_id"])).value_or(0);
    _currencyCount = Convert::integer32(data["currency_count"]).value_or(0);
}

void BoxPromo::tapPromo() {
    if (_currencyId != 0) ModalCurrencyInfo::Make({.rowId = _currencyId, .amount = _currencyCount});
}

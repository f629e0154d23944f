#include "features/clubs/areas/shared_club_collection_area.hpp"

#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"

using Keepsakes = SharedClubCollectionArea;

const ClassInfo Keepsakes::info("SharedClubCollectionArea", &MonoStateMachine::info, makes<Keepsakes>(),
                                {field("_collectionItemSlots", &Keepsakes::_collectionItemSlots),
                                 field("_timeLeft", &Keepsakes::_timeLeft),
                                 field("_collectionAreaTitle", &Keepsakes::_collectionAreaTitle)});

void Keepsakes::init(ModalClubView& hub, const ServerRequest& reply) {
    _modalClubView = &hub;
    _r = std::static_pointer_cast<const ServerRequest>(reply.shared_from_this());
    if (TypeRowPtr type = TypeSelect::Select("club_collections", reply["collection"]["type_id"]))
        _collectionAreaTitle->setText(type->getString("name"));
    itemsUpdated();
    _timer.dispose();
    _timer = TickingTimer(this, 1, [this] { showTime(); });
    showTime();
}

std::vector<TypeRowPtr> Keepsakes::items() const {
    std::vector<TypeRowPtr> found;
    for (TypeRow& item : TypeSelect::Select("club_collection_items"))
        if (item.getInt("collection") == (*_r)["collection"]["type_id"].integer()) found.push_back(item.shared());
    std::ranges::sort(found, {}, &TypeRow::id);
    return found;
}

void Keepsakes::disableCollectionTitle() {
    _collectionAreaTitle->object().setActive(false);
}

int32_t Keepsakes::amountOf(const TypeRow& item) const {
    TabulonRowPtr row = (*Game::Me())["club_collection_items"]->get(item.id(), (*_r)["collection"]["id"]);
    return row ? row->getInt("amount") : 0;
}

void Keepsakes::itemsUpdated() {
    std::vector<TypeRowPtr> all = items();
    for (size_t i = 0; i < std::min(all.size(), _collectionItemSlots.size()); ++i) {
        Object& slot = _collectionItemSlots[i]->object();
        int32_t amount = amountOf(*all[i]);
        auto* picture = slot.child("picture")->get<Image>();
        Helpers::SetContent(picture, all[i]->getRaw("sprite"));
        picture->setColour(amount > 0 ? Colour::white : Colour::hex(0x636363));
        slot.child("amount")->get<Label>()->setText("×" + std::to_string(amount));
    }
}

void Keepsakes::showTime() {
    auto left = static_cast<int32_t>((*_r)["collection"]["end_time"].integer()) - ServerTime::Now();
    _timeLeft->setText(Helpers::TimeToHuman(std::max(0, left), 2));
    if (left < -1 && _modalClubView) _modalClubView->eventEnd();
}

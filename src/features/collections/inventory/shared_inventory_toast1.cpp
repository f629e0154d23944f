#include "features/collections/inventory/shared_inventory_toast1.hpp"

#include "base/value/convert.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "engine/motion/move.hpp"
#include "features/collections/inventory/shared_currency_display1.hpp"
#include "features/collections/inventory/shared_powerup_display1.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "fx/flight/receivers.hpp"
#include "room/daub/shared_daub_highlight_display.hpp"
#include "sync/local/local_inventory_manager.hpp"

using InventoryToast = SharedInventoryToast1;

const ClassInfo ChickletInventory::info("ChickletInventory", &MonoChicklet::info, makes<ChickletInventory>(),
                                        {field("_receiverAnim", &ChickletInventory::_receiverAnim)});
const ClassInfo InventoryToast::info("SharedInventoryToast1", &Component::info, makes<InventoryToast>(),
                                     {field("_container", &InventoryToast::_container),
                                      field("_downEndPoint", &InventoryToast::_downEndPoint),
                                      field("_upEndPoint", &InventoryToast::_upEndPoint),
                                      field("_inventoryOptions", &InventoryToast::_inventoryOptions)},
                                     {method("updateInventory", &InventoryToast::updateInventory)});

namespace {
constexpr int beyondTheEdge = 2;  // as authored
const PerWorld<int> comings;
const PerWorld<Ref<InventoryToast>> passing;

Text receiverOf(std::string_view table, const Value& id) {
    TypeRowPtr row = TypeSelect::Select(table, id);
    return row && row->hasColumn("atob_receiver") ? row->getString("atob_receiver") : Text();
}

bool isPowerUp(TabulonMLLeafCell& cell) {
    return SharedPowerupDisplay1::IsPowerUp(cell.rowSet(), Convert::integer32(cell.rowKey()).value_or(0));
}
}  // namespace

bool ChickletInventory::checkReceivers(const Text& receiver) const {
    return _receiverAnim && _receiverAnim->checkReceivers(receiver);
}

void ChickletInventory::setPriority(int priority) const {
    if (_receiverAnim) _receiverAnim->setAnimatorPriority(priority);
}

InventoryToast* InventoryToast::Make(const TabulonMLPtr& ml) {
    auto* toast = Helpers::Create<InventoryToast>("shared/SharedInventoryToast1");
    if (!toast) return nullptr;
    TransformExtensions::SetCanvasLayer(toast->object(), CanvasManager::Layer::TopMost);
    toast->init(ml);
    return toast;
}

void InventoryToast::CountIn(const TabulonMLPtr& paid) {
    constexpr double flight = 1, look = 1;
    constexpr float sliding = 0.3f;
    if (*passing) {
        (*passing)->_counting.kill();
        (*passing)->resetInventory();  // the next one may pay something else
        (*passing)->init(paid);
    } else {
        *passing = Make(paid);
    }
    InventoryToast* purse = passing->get();
    if (!purse) return;
    purse->holdBackPayout();
    purse->_counting = Sequence(purse);
    purse->_counting.append(purse->animateDown(sliding))
        .wait(flight)
        .call([purse] { purse->updateInventory(); })
        .wait(look)
        .call([purse] { purse->resetInventory(); })
        .append(purse->animateUp(sliding))
        .call([purse] { purse->object().destroy(); });
}

// Which counters show

void InventoryToast::init(const TabulonMLPtr& ml) {
    setZML(ml ? *ml : *TabulonML::Make(List()));
    setTokens();
}

// The tokens themselves, and not as they are written: what was made ten times pays ten times as much.
void InventoryToast::setZML(TabulonML& ml) {
    _powerupML = TabulonML::Make(List());
    _currencyML = TabulonML::Make(List());
    _highlighterML = nullptr;
    for (const TabulonMLPtr& token : ml.tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (!cell) continue;
        bool currency = cell->rowSet() == "currencies";
        if (isPowerUp(*cell))
            _powerupML->merge(token);
        else if ((currency || cell->rowSet() == "personal") && cell->column() == "daub_highlight_end")
            _highlighterML = TabulonML::Make(List{cell->asArray()});
        else if (currency)
            _currencyML->merge(token);
    }
}

void InventoryToast::setTokens() {
    clear();
    for (const TabulonMLPtr& token : _currencyML->tokens())
        switchOn(receiverOf("currencies", static_cast<TabulonMLLeafCell&>(*token).rowKey()));
    if (!_powerupML->tokens().empty()) switchOn(receiverOf("power_ups", 1));
    if (_highlighterML) switchOn(Helpers::settingString("daub_highlight_atob", {}));

    for (SharedInventory* counter : shown<SharedInventory>()) counter->initialize();
    for (auto* glasses : shown<SharedDaubHighlightDisplay>())
        if (_highlighterML) glasses->init(*_highlighterML);
}

void InventoryToast::switchOn(const Text& receiver) {
    for (const Ref<ChickletInventory>& row : _inventoryOptions)
        if (row && !receiver.empty() && row->checkReceivers(receiver)) row->Activate();
}

void InventoryToast::clear() {
    for (const Ref<ChickletInventory>& row : _inventoryOptions)
        if (row) row->Deactivate();
}

template <class T>
std::vector<T*> InventoryToast::shown() const {
    std::vector<T*> found;
    for (const Ref<ChickletInventory>& row : _inventoryOptions)
        if (T* part = row && row->isActive() ? row->object().getBelow<T>() : nullptr) found.push_back(part);
    return found;
}

bool InventoryToast::istrayEmpty() const {
    return shown<ChickletInventory>().empty();
}

// Many counters grow smaller rather than leave the screen.
void InventoryToast::fit() {
    auto* line = _container->get<Row>();
    if (!line) return;
    float width = line->padding().left + line->padding().right;
    for (ChickletInventory* row : shown<ChickletInventory>()) width += row->object().width() + line->spacing();
    _container->setScale(std::min(1.f, object().width() / width));
}

// Several may wait beyond the edge: rewards fly to the one that came down last.
Tween InventoryToast::animateDown(float duration, Action callback) {
    fit();
    ++*comings;
    for (ChickletInventory* row : shown<ChickletInventory>()) row->setPriority(beyondTheEdge + *comings);
    float to = istrayEmpty() ? _upEndPoint
                             : _downEndPoint * _container->scale().y;  // an empty strip stays away, but takes its time
    return tween::moveYTo(_container, to, static_cast<double>(duration)).onComplete(std::move(callback));
}
Tween InventoryToast::animateUp(float duration, Action callback) {
    return tween::moveYTo(_container, _upEndPoint, static_cast<double>(duration))
        .onComplete([this, callback = std::move(callback)] {
            for (const Ref<ChickletInventory>& row : _inventoryOptions)
                if (row) row->setPriority(beyondTheEdge);
            if (callback) callback();
        });
}

// What they show

void InventoryToast::holdBackPayout() {
    auto* amounts = LocalInventoryManager::Instance();
    if (!amounts) return;
    for (TabulonML* part : {_currencyML.get(), _powerupML.get()}) {
        ResetAmounts(*part);
        amounts->subtractZmlFromLocal(*part);
    }
    for (SharedInventory* counter : shown<SharedInventory>())
        counter->hardSetValue(counter->getCurrentValue(), SharedInventory::Mode::Never);
}

void InventoryToast::updateInventory() {
    if (auto* amounts = LocalInventoryManager::Instance()) {
        amounts->addZmlToLocal(*_currencyML);
        amounts->addZmlToLocal(*_powerupML);
    }
    for (auto* glasses : shown<SharedDaubHighlightDisplay>()) glasses->fillHighLighttimeAnim();
    for (auto* glasses : shown<SharedDaubHighlightDisplay1>()) glasses->updateDisplayValue();
}

void InventoryToast::resetInventory() {
    ResetAmounts(*_currencyML);
    ResetAmounts(*_powerupML);
    for (auto* glasses : shown<SharedDaubHighlightDisplay>()) glasses->updateToCurrentTime();
    for (SharedInventory* counter : shown<SharedInventory>()) counter->updateDisplayValue();
}

// Power-ups go together: one that was paid as a currency has become one of any kind.
void InventoryToast::ResetAmounts(TabulonML& payout) {
    auto* amounts = LocalInventoryManager::Instance();
    if (!amounts) return;
    for (const TabulonMLPtr& token : payout.tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (cell && isPowerUp(*cell))
            SharedPowerupDisplay1::resetInventoryDisplay();
        else if (cell && cell->rowSet() == "currencies")
            amounts->resetLocalRow("currencies", {cell->rowKey()});
    }
}

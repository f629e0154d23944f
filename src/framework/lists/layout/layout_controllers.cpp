/*
 * Applies numbers from registered fields and row data to grids, layouts and images, and switches
 * groups of objects on and off. BoundsController::setup and ProgressFillReceiver::process read row
 * data and hand the values to the same steps that the direct calls use. A target that is not set
 * is skipped without a message, so a template can connect just the parts it has.
 */
#include "framework/lists/layout/layout_controllers.hpp"

#include <cmath>

#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "engine/motion/fade.hpp"
#include "framework/lists/mono_tray2.hpp"

const ClassInfo GridController::info("GridController", &Component::info, makes<GridController>(),
                                     {field("_contraintMin", &GridController::_contraintMin),
                                      field("_constraintMax", &GridController::_constraintMax),
                                      field("_numRows", &GridController::_numRows)});
const ClassInfo BoundsController::info(
    "BoundsController", &Component::info, makes<BoundsController>(),
    {field("_padding", &BoundsController::_padding), field("_size", &BoundsController::_size),
     field("_spacing", &BoundsController::_spacing), field("_tray2", &BoundsController::_tray2),
     field("_flexibleSpacing", &BoundsController::_flexibleSpacing)},
    {method("setup", &BoundsController::setup), method("addSpacer", &BoundsController::addSpacer)});
const ClassInfo ProgressFillReceiver::info("ProgressFillReceiver", &Component::info, makes<ProgressFillReceiver>(),
                                           {field("_duration", &ProgressFillReceiver::_duration),
                                            field("_image", &ProgressFillReceiver::_image),
                                            field("_sound", &ProgressFillReceiver::_sound)},
                                           {method("process", &ProgressFillReceiver::process),
                                            method("onProgess", &ProgressFillReceiver::onProgess)});
const ClassInfo DimLayer::info("DimLayer", &Component::info, makes<DimLayer>(),
                               {field("_display", &DimLayer::_display)},
                               {method("dimLayerSet", &DimLayer::dimLayerSet)});

void GridController::updateGridConstaint() {
    auto* grid = object().get<Grid>();
    // A row count of zero or less would make the division below meaningless, so the grid keeps its
    // columns.
    if (!grid || _numRows <= 0) return;
    // Seven children in 2 rows need 3.5 columns. With limits 1 and 5 that is rounded up to 4, so
    // that no third row is needed; with an upper limit of 3 it becomes 3. The default limits, both
    // 1, give one column.
    float needed = static_cast<float>(object().childCount()) / _numRows;
    float columns = needed < _contraintMin    ? _contraintMin
                    : needed > _constraintMax ? _constraintMax
                                              : std::ceil(needed);
    grid->setColumns(static_cast<int>(columns));
}

void BoundsController::setup(const Map& data) {
    auto read = [&](const char* key, float otherwise) {
        return data.has(key) ? static_cast<float>(Helpers::ToInt32(data[key])) : otherwise;
    };
    // The row's spacing is halved in whole numbers, so 15 becomes 7. A direct call of setSpacing
    // takes its number as it is.
    if (data.has("spacing")) setSpacing(Helpers::ToInt32(data["spacing"]) / 2);
    if (_padding) {
        const Padding& now = _padding->padding();
        // Sides that the data does not name keep their present value: with 4 all round, a
        // "padding_left" of 10 gives 10, 4, 4, 4.
        setPadding({read("padding_left", now.left), read("padding_right", now.right), read("padding_top", now.top),
                    read("padding_bottom", now.bottom)});
    }
    if (_size) setMaxSize({read("max_width", _size->preferred().x), read("max_height", _size->preferred().y)});
}

void BoundsController::setSpacing(int spacing) {
    // _spacing may hold another kind of layout group; only a LinearLayout takes the number, and
    // others stay as they are.
    if (auto* line = dynamic_cast<LinearLayout*>(_spacing.get())) line->setSpacing(static_cast<float>(spacing));
}
void BoundsController::setPadding(const Padding& padding) {
    if (_padding) _padding->setPadding(padding);
}
void BoundsController::setMaxSize(Vec2 size) {
    if (_size) _size->setPreferred(size);
}
void BoundsController::addSpacer() {
    // The spacer is a child of the tray's object like the chicklets, so MonoTray2::clear destroys
    // it too and it has to be added again for the next list.
    if (_flexibleSpacing && _tray2) Object::make("spacer", &_tray2->object()).add<LayoutElement>().setFlexible({1, -1});
}

void ProgressFillReceiver::process(const Value& data) {
    if (data.none()) return;
    const Map* map = data.ifMap();
    float fill = Helpers::ConvertToSingle(map ? (*map)["_fill"] : data);
    // The map's own duration goes before the field's. This call must come before the sound is
    // decided, since the comparison below relies on an immediate fill having changed the bar
    // already.
    fillTo(fill, map && map->has("_duration") ? Helpers::ConvertToSingle((*map)["_duration"]) : _duration);
    // What is filled at once has nothing left to grow.
    if (Image* bar = image(); bar && fill > bar->fillAmount() && !_sound.empty()) SoundPlayer::PlaySound(_sound);
}

void ProgressFillReceiver::onProgess(float fill) {
    fillTo(fill, _duration);
}

Image* ProgressFillReceiver::image() const {
    return _image ? _image.get() : object().get<Image>();
}

void ProgressFillReceiver::fillTo(float fill, float seconds) {
    Image* bar = image();
    if (!bar) return;
    // Zero or negative seconds set the fill at once, without a tween.
    if (seconds > 0)
        tween::fillTo(*bar, fill, seconds);
    else
        bar->setFillAmount(fill);
}

void DimLayer::dimLayerSet(bool on) {
    for (auto& one : _display)
        if (one) one->setActive(on);
}

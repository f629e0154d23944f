#include "engine/text/label.hpp"

namespace {
// Keeps its picture at the left of a label's words, however long they are. For buttons and tabs, whose labels are
// centred in the room beside the picture: so both stand in the middle. Of several labels the one that shows counts.
class BesideWords : public Component {
    REGISTERED_CLASS
    void onFrame() override {
        for (const Ref<Label>& label : _labels) {
            if (!label || !label->object().active() || label->text().empty()) continue;
            Rect words = label->layout().bounds();
            Vec2 start = object().parent()->toLocal(label->object().toWorld({words.x, words.y}));
            Vec2 place = object().localPosition();
            float right = object().rect().x + object().rect().width;
            object().setLocalPosition({start.x - _gap - right * object().scale().x, place.y});
            return;
        }
    }

    std::vector<Ref<Label>> _labels;
    float _gap = 12;
};
const ClassInfo BesideWords::info("BesideWords", &Component::info, makes<BesideWords>(),
                                  {field("_labels", &BesideWords::_labels), field("_gap", &BesideWords::_gap)});
}  // namespace

#include "app/preview.hpp"

#include <cmath>

#include "engine/draw/mask.hpp"
#include "engine/scene/scene.hpp"
#include "engine/template/template.hpp"
#include "engine/ui/canvas.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/dialogs/modal_blocker.hpp"

void showPreviews(const std::vector<std::string>& templates) {
    Object& canvas = Object::make("Canvas");
    canvas.add<CanvasScaler>().fit();
    Object::make("Game").add<CanvasManager>();  // what flies and pops up does so in its layers
    auto columns = static_cast<int>(std::ceil(std::sqrt(static_cast<double>(templates.size()))));
    int rows = (static_cast<int>(templates.size()) + columns - 1) / columns;
    for (size_t i = 0; i < templates.size(); ++i) {
        auto found = Template::find(templates[i]);
        if (!found) continue;
        float column = static_cast<float>(static_cast<int>(i) % columns),
              row = static_cast<float>(static_cast<int>(i) / columns);
        Object& frame = Object::make("Frame", &canvas);
        frame.setSize(canvas.size());
        frame.setScale(1 / static_cast<float>(columns));
        frame.setAnchor({(column + 0.5f) / static_cast<float>(columns), 1 - (row + 0.5f) / static_cast<float>(rows)});
        frame.add<Mask>();
        Object& copy = found->copy(&frame);
        if (auto* blocker = copy.get<ModalBlocker>()) blocker->setBlockerBehindModal();
    }
}

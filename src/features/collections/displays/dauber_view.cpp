#include "features/collections/displays/dauber_view.hpp"

#include "common/content/content_slot.hpp"
#include "engine/draw/canvas_group.hpp"
#include "room/daub/shared_daub.hpp"

const ClassInfo DauberView::info("DauberView", &Component::info, makes<DauberView>(),
                                 {field("spriteOnly", &DauberView::spriteOnly),
                                  field("_daubArea", &DauberView::_daubArea),
                                  field("_plainDauber", &DauberView::_plainDauber)});

void DauberView::clear() {
    if (_daub) _daub->object().destroy();
    _daub = nullptr;
}

void DauberView::showPicture(const TypeRowPtr& dauber) {
    clear();
    _plainDauber->object().get<CanvasGroup>()->setAlpha(1);
    if (dauber) Helpers::SetContent(_plainDauber.get(), dauber->getString("sprite"));
}

void DauberView::show(const TypeRowPtr& dauber) {
    constexpr int32_t plainOne = 1;
    if (!dauber || spriteOnly || dauber->id() == plainOne) return showPicture(dauber);
    clear();
    _daub = SharedDaub::Make(dauber);
    if (!_daub) return;
    _plainDauber->object().get<CanvasGroup>()->setAlpha(0);
    _daub->setBingoLevel(SharedDaub::highestLevel);
    _daub->object().setParent(_daubArea.get());
    _daub->object().setScale(_daubArea->width() / _daub->object().width());
    _daub->object().toBack();
}

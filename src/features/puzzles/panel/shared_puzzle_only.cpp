#include "features/puzzles/panel/shared_puzzle_only.hpp"

#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/logging.hpp"
#include "common/templates/template_source.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/mask.hpp"
#include "engine/draw/raw_image.hpp"
#include "engine/motion/fade.hpp"
#include "features/puzzles/panel/puzzle_mask.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "net/diagnostics/error_reporting.hpp"

using PuzzleGrid = SharedPuzzleOnly;

const ClassInfo PuzzleGrid::info("SharedPuzzleOnly", &MonoStateMachine::info, makes<PuzzleGrid>(),
                                 {field("_silhouette", &PuzzleGrid::_silhouette),
                                  field("_foreground", &PuzzleGrid::_foreground),
                                  field("_turnInPicture", &PuzzleGrid::_turnInPicture),
                                  field("_maskImage", &PuzzleGrid::_maskImage), field("_turnIn", &PuzzleGrid::_turnIn),
                                  field("_overlay", &PuzzleGrid::_overlay)});

class PuzzleGrid::StateLoading : public MonoState {};
class PuzzleGrid::StateLoaded : public StateOf<PuzzleGrid> {
    void enter() override { _m->_foreground->object().setActive(_m->_foreground->sprite() != nullptr); }
};

bool PuzzleGrid::loaded() const {
    return state<StateLoaded>() != nullptr;
}

void PuzzleGrid::createPuzzle(int32_t type, SharedPuzzle& panel) {
    _panel = &panel;
    _type = TypeSelect::Select("puzzles", type);
    if (!_type)
        return ErrorReporting::ErrorOccured("Puzzle Row null when creating new puzzle", LogKind::Error, -1, {},
                                            {{"type_id", type}});
    TabulonRowPtr mine = (*Game::Me())["puzzles"]->get(type);
    _found = PuzzlePieces(mine ? mine->getString("progress") : Text());
    _threads = 2;
    toState<StateLoading>();
    buildMask();
    loadPicture();
    Helpers::BigDataLog(Helpers::Log_type::QA, "puzzle_pieces", "3");
}

void PuzzleGrid::loadPicture() {
    Action arrived = whileAlive(this, [this] {
        showPictures();
        endThread();
    });
    Text pack = TemplateSource(_type->getRaw("sprite")).bundle;
    pack.empty() ? arrived() : AssetBundleLoader::LoadAssetBundle(pack, arrived, arrived);
}

void PuzzleGrid::showPictures() {
    Text pack = TemplateSource(_type->getRaw("sprite")).bundle;
    if (!pack.empty() && !AssetBundleLoader::BundleExists(pack)) return;
    Helpers::SetContent(_silhouette.get(), _type->getRaw("silhouette"));
    for (const Ref<Image>& picture : {_foreground, _turnInPicture})
        Helpers::SetContent(picture.get(), _type->getRaw("sprite"));
}

void PuzzleGrid::buildMask() {
    if (_found.complete()) {
        _maskImage->object().get<Mask>()->setEnabled(false);
        _maskImage->setEnabled(false);
        for (const Ref<Object>& cuts : _overlay) cuts->setActive(false);
        return endThread();
    }
    if (PuzzleMask::comes()) return void(nextFrame([this] { buildMask(); }));
    MaskCache& cache = *TextureMaskCache;
    if (!cache.texture || cache.typeId != _type->id() || cache.found != _found)
        cache = {_type->id(), _found, PuzzleMask::make(_found)};
    _maskImage->setTexture(cache.texture);
    eachFrame(PuzzleMask::prepareNext);
    endThread();
}

void PuzzleGrid::endThread() {
    if (--_threads <= 0 && state<StateLoading>()) toState<StateLoaded>();
}

bool PuzzleGrid::attachPiece(int32_t row, int32_t column) {
    PuzzlePieces::Cell piece{row, column};
    if (!piece.inside() || _found.has(piece)) return false;
    _found.add(piece);
    if (_maskImage->texture()) PuzzleMask::add(*_maskImage->texture(), piece);
    if (TextureMaskCache->texture == _maskImage->texture()) TextureMaskCache->found = _found;
    if (_panel) _panel->updateAmountText();
    if (_found.complete())
        for (const Ref<Object>& cuts : _overlay) tween::fadeTo(*cuts, 0, 0.8);
    return true;
}

Object& PuzzleGrid::claimPuzzleAnimReady() {
    _turnIn->setActive(true);
    _turnIn->setAnchor({0.5f, 0.5f});
    _turnIn->setParent(CanvasManager::GetLayer(CanvasManager::Layer::TopMost), Placement::KeepWorld);
    tween::fadeTo(*_turnIn, 1, 0.3);  // now it lies above the veil under which he has waited, and that lifts as slowly
    return *_turnIn;
}

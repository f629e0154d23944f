/*
 * Drops pieces of confetti and removes itself when they are gone. Make builds the scene object,
 * fills in its fields and lets calculateBounds drop all rows at once, their waves told apart only
 * by delays. The second kind can also sprinkle, one pair of pieces after another, by timers. Both
 * ways end in drop, which hangs a piece below the parent and starts its fall and spin. A check
 * that calculateBounds starts looks every second whether pieces are left or still to come.
 */
#include "fx/confetti/shared_confetti.hpp"

#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "framework/canvas/transform_extensions.hpp"

using V1 = SharedConfetti;
using V2 = SharedConfettiv2;

const ClassInfo SharedConfetti::info("SharedConfetti", &Component::info, makes<V1>(),
                                     {field("_parent", &V1::_parent), field("_delay", &V1::_delay),
                                      field("_imagesAcross", &V1::_imagesAcross),
                                      field("_imagesDown", &V1::_imagesDown), field("_speed", &V1::_speed),
                                      field("_imageSources", &V1::_imageSources), field("_sprites", &V1::_sprites),
                                      field("_loops", &V1::_loops), field("_scaleFactor", &V1::_scaleFactor)});
const ClassInfo SharedConfettiv2::info("SharedConfettiv2", &SharedConfetti::info, makes<V2>(),
                                       {field("_colors", &V2::_colors), field("_spawnDelay", &V2::_spawnDelay),
                                        field("_panelWidth", &V2::_panelWidth)},
                                       {method("setupAndStart", &V2::setupAndStart),
                                        method("startConfetti", &V2::startConfetti),
                                        method("startConfettiWithSprites", &V2::startConfettiWithSprites)});
const ClassInfo SharedConfettiImage::info("SharedConfettiImage", &Component::info, makes<SharedConfettiImage>(),
                                          {field("_confettiImage", &SharedConfettiImage::_confettiImage)});

namespace {
float draw(float least, float most) {
    return static_cast<float>(whim().number(least, most));
}
template <class T>
T anyOf(const std::vector<T>& all, T otherwise) {
    // The size itself is passed as the upper bound, so this relies on whim().integer leaving that
    // bound out. An empty list yields the fallback, which is how pieces without colours become
    // white.
    return all.empty() ? otherwise : all[static_cast<size_t>(whim().integer(0, static_cast<int64_t>(all.size())))];
}
}  // namespace

// Making

SharedConfetti* SharedConfetti::create(const char* path, Object* parent, std::vector<Text> sprites, float delay,
                                       float speed, int imageColumns, int imageRows, int loops, float scaleFactor) {
    Object* made = Helpers::CreateSceneObject(path);
    // Serves both kinds: the component is found by its base class, and the second kind's Make
    // casts it down. Null comes back when the object cannot be made or has no such component.
    auto* confetti = made ? made->get<SharedConfetti>() : nullptr;
    if (!confetti) return nullptr;
    confetti->_parent = parent;
    confetti->_imageSources = std::move(sprites);
    confetti->_delay = delay;
    confetti->_speed = speed;
    confetti->_imagesAcross = imageRows;
    confetti->_imagesDown = imageColumns;
    confetti->_loops = loops;
    confetti->_scaleFactor = scaleFactor;
    confetti->toScreen();
    return confetti;
}

SharedConfetti* SharedConfetti::Make(Object* parent, std::vector<Text> sprites, float delay, float speed,
                                     int imageColumns, int imageRows, int loops, float scaleFactor) {
    SharedConfetti* made = create("shared/sharedConfetti", parent, std::move(sprites), delay, speed, imageColumns,
                                  imageRows, loops, scaleFactor);
    // The bounds come last, since they drop the pieces at once and need the parent, sources,
    // delays and scale that create has filled in.
    if (made) made->calculateBounds();
    return made;
}

SharedConfettiv2* SharedConfettiv2::Make(Object* parent, std::vector<Text> sprites, std::vector<Colour> colours,
                                         float delay, float speed, int imageColumns, int imageRows, int loops,
                                         float scaleFactor) {
    auto* made = dynamic_cast<SharedConfettiv2*>(create("shared/sharedConfettiv2", parent, std::move(sprites), delay,
                                                        speed, imageColumns, imageRows, loops, scaleFactor));
    if (!made) return nullptr;
    made->_colors = std::move(colours);
    made->calculateBounds(200, made->_colors);
    return made;
}
SharedConfettiv2* SharedConfettiv2::Make(Object* parent, std::vector<Text> sprites, float delay, float speed,
                                         int imageColumns, int imageRows, int loops, float scaleFactor,
                                         float spawnDelay, float panelWidth) {
    SharedConfettiv2* made =
        Make(parent, std::move(sprites), {}, delay, speed, imageColumns, imageRows, loops, scaleFactor);
    if (!made) return nullptr;
    // The burst has been dropped by now, but neither value is read before sprinkle runs, so
    // setting them here is early enough.
    made->_spawnDelay = spawnDelay;
    made->_panelWidth = panelWidth;
    return made;
}

void SharedConfetti::toScreen() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
}

// The rain

Vec2 SharedConfetti::screen() const {
    Object* canvas = CanvasManager::GetLayerOf(object());
    return canvas ? canvas->size() : object().size();
}

// Rows come in pairs, the second one shifted by half a step. An odd row at the end is left out.
void SharedConfetti::calculateBounds(float secondRow, const std::vector<Colour>& colours) {
    _imagesDown /= 2;
    // The first row reaches from edge to edge: 6 pieces on a width of 1000 stand 200 apart, from 0
    // to 1000, and the 5 of the second row at 100, 300 and so on to 900. The max keeps a row of
    // one piece from dividing by zero.
    float step = screen().x / static_cast<float>(std::max(1, _imagesAcross - 1));
    auto add = [&](float x, float y, float wave, bool tumbles) {
        drop({anySource(), {x, y}, wave, tumbles, anyOf(colours, Colour::white)});
    };
    for (int pair = 0; pair < _imagesDown; ++pair) {
        // The first pair gets waves 1 and 2, the next 3 and 4, so each row waits one delay longer
        // than the row before.
        auto wave = static_cast<float>(1 + 2 * pair);
        for (int i = 0; i < _imagesAcross; ++i) add(step * static_cast<float>(i), 100, wave, false);
        // Pieces of the second row tumble only at the default height of 100. The coloured kind
        // passes 200, so its pieces just spin.
        for (int i = 0; i < _imagesAcross - 1; ++i)
            add(step * (static_cast<float>(i) + 0.5f), secondRow, wave + 1, secondRow == 100);
    }
    goAfterTheLastPiece();
}

void SharedConfetti::goAfterTheLastPiece() {
    afterSeconds(1, [this] {
        // A Ref turns empty when its object is destroyed, whether the piece has fallen or its
        // parent has gone. Those are swept out first, so an empty list means that nothing is left.
        // While _sprinkling is set, the list may be empty between two pieces without ending it
        // all.
        std::erase_if(_pieces, [](const Ref<Object>& piece) { return !piece; });
        _pieces.empty() && !_sprinkling ? object().destroy() : goAfterTheLastPiece();
    });
}

SpritePtr SharedConfetti::anySource() const {
    return Sprite::find(anyOf(_imageSources, Text()));
}

void SharedConfetti::drop(const Piece& piece) {
    // Without a parent nothing is made, as the piece would have no place to hang.
    SharedConfettiImage* made = _parent ? SharedConfettiImage::Make(piece.sprite) : nullptr;
    if (!made) return;
    if (_scaleFactor == -1) _scaleFactor = draw(0.5f, 2);  // one for all
    Object& paper = made->object();
    paper.setParent(_parent.get());
    _pieces.emplace_back(&paper);
    paper.setScale(_scaleFactor);
    auto jitter = [] { return static_cast<float>(whim().integer(-5, 5)); };
    paper.setAnchoredPosition(piece.from + Vec2{jitter(), jitter()});
    // Multiplying tints the colour the image already has; white leaves it as it is.
    if (made->image()) made->image()->setColour(made->image()->colour() * piece.colour);

    // On a screen 800 high the fall ends at -900, further than the screen's height. With a delay
    // of 0.5, wave 3 sets off after 1.5 seconds, give or take 0.25; waves count from 1, so even
    // the first stays above zero there. With endless loops the completion that destroys the piece
    // does not come, and it stays until its parent goes.
    tween::moveYTo(paper, -100 - screen().y, _speed)
        .ease(Ease::Linear)
        .delay(_delay * piece.wave + draw(-0.25f, 0.25f))
        .loops(_loops)
        .onComplete([&paper] { paper.destroy(); });
    // Between 1.75 and 2.25 seconds, drawn for each piece; spin and tumble share it and so stay in
    // step.
    double round = 2 + draw(-0.25f, 0.25f);
    tween::turnBy(paper, 360, round).ease(Ease::Linear).loops(-1, Loop::Incremental);
    if (piece.tumbles) tween::tiltTo(paper, {360, 360}, round).ease(Ease::Linear).loops(-1);
}

// Sprinkling

void SharedConfettiv2::setupAndStart() {
    // An object placed in a scene has not been through create, so the layer is set here. The
    // sprinkling then begins within the same call, well before the first check a second later
    // could find the list empty.
    toScreen();
    calculateBounds(200, _colors);
    startConfettiWithSprites();
}

// Each call does one step and books the next, with the place in the grid carried in the arguments.
// With 6 pieces and a delay of 0.1, they come at 0 to 0.5 seconds, the call at 0.6 finds the row
// done, and the next row begins at 0.7.
void SharedConfettiv2::sprinkle(int row, int piece, bool fromSprites) {
    if (row == 0 && piece == 0) _imagesDown /= 2;
    // The call after the last row clears this, which lets the check remove the object once the
    // last pieces have fallen.
    _sprinkling = row < _imagesDown;
    if (!_sprinkling) return;
    if (piece >= _imagesAcross) {
        afterSeconds(_spawnDelay, [=, this] { sprinkle(row + 1, 0, fromSprites); });
        return;
    }
    float step = _panelWidth / static_cast<float>(std::max(1, _imagesAcross - 1)) * static_cast<float>(piece);
    // Each step drops two pieces, one in a panel from the left edge and one in a panel that begins
    // at 67 % of the width. A panel of 600 with 6 pieces puts them 120 apart.
    for (float side : {screen().x * 0.67f, 0.f}) {
        SpritePtr sprite = fromSprites ? anyOf(_sprites, SpritePtr()) : anySource();
        drop({sprite, {side + step, 200}, static_cast<float>(row + 1), false, Colour::white});
    }
    afterSeconds(_spawnDelay, [=, this] { sprinkle(row, piece + 1, fromSprites); });
}

// Pieces

SharedConfettiImage* SharedConfettiImage::Make(SpritePtr sprite) {
    Object* made = Helpers::CreateSceneObject("shared/sharedConfettiImage");
    auto* piece = made ? made->get<SharedConfettiImage>() : nullptr;
    return piece ? piece->make(std::move(sprite)) : nullptr;
}
SharedConfettiImage* SharedConfettiImage::make(SpritePtr sprite) {
    if (_confettiImage) _confettiImage->setSprite(std::move(sprite));
    return this;
}

#include "room/balls/bingo_ball.hpp"

#include "base/registry/convert_geometry.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/template/template.hpp"
#include "engine/text/label.hpp"
#include "features/collections/looks/customizations.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "fx/tween/overlays.hpp"

const ClassInfo BingoBall::info("BingoBall", &MonoPoolable::info, makes<BingoBall>(),
                                {field("_letter", &BingoBall::_letter), field("_number", &BingoBall::_number),
                                 field("ballBackground", &BingoBall::ballBackground), field("_face", &BingoBall::_face),
                                 field("ballColours", &BingoBall::ballColours), field("_faces", &BingoBall::_faces),
                                 field("_tints", &BingoBall::_tints)});
const ClassInfo SharedBall::info("SharedBall", &BingoBall::info, makes<SharedBall>());

Text BingoBall::equippedTemplate() {
    constexpr int32_t ballSlot = 394;
    Text path = Helpers::settingString("default_bingo_ball_path", "balls/house-balls");
    guard("worn balls",
          [&] { path = Customizations::getSlotActivePrefab(Helpers::settingInt(ballSlot), "prefab_bingo"); });
    return path;
}

BingoBall* BingoBall::fromPool(const Text& path) {
    Object* made = MonoPooler::Get(path);
    BingoBall* ball = made ? made->get<BingoBall>() : nullptr;
    if (made && !ball) made->destroy();
    return ball;
}

void BingoBall::didExitPool() {
    MonoPoolable::didExitPool();
    Tweens::current().kill(&object());
    object().setScale(1);
    object().setRotation(0);
}

void BingoBall::setBallImage(size_t index) {
    dress(*ballBackground, _face.get(), index);
}

void BingoBall::showLetter(char letter) {
    setup({letter, 0});
    _number->setText(std::string(1, letter));
}

void BingoBall::dress(Image& background, Image* face, size_t index) const {
    background.setSprite(index < ballColours.size() ? ballColours[index] : ballBackground->sprite());
    background.setColour(index < _tints.size() ? _tints[index] : Colour::white);
    if (face && _face) face->setSprite(index < _faces.size() ? _faces[index] : _face->sprite());
}

Tween BingoBall::flashBackGround(double duration) {
    return TweenSequenceExtensions::DOFlashWhite(ballBackground.get(), duration);
}

Tween BingoBall::animateOut(bool right) {
    Vec2 at = object().localPosition();
    float side = right ? 150 : -150;
    return tween::moveAlong(object(), Path::bezier(at + Vec2{side / 2, 50}, at + Vec2{side, 0}, at + Vec2{side, -500}),
                            1, tween::Space::Local);
}

void SharedBall::setup(const BingoBallCaller::Ball& ball) {
    Text letter(std::string(1, ball.letter));
    _letter->setText(ball.number < 1 ? Text() : letter);
    _number->setText(ball.number < 1 ? "" : std::to_string(ball.number));

    int32_t column = ball.column;
    if (TypeTablePtr columns = TypeSelect::Select("bingo_columns"))
        for (const TypeRowPtr& row : columns->rows())
            if (row->getString("letter") == letter) {
                column = row->id() - 1;
                break;
            }
    setBallImage(static_cast<size_t>(column));
}

#pragma once

#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/scene/scene.hpp"

// A small screen without a window, on a black background. Points are pixels from the lower left corner.
class ScreenTest : public testing::Test {
protected:
    static constexpr int side = 64;

    void SetUp() override {
        options.target = Renderer::Target::Offscreen;
        options.width = options.height = side;
        renderer = Renderer::open(options);
        ASSERT_TRUE(renderer);
        renderer->background = Colour::black;
        scene.root().setSize(renderer->size());
    }

    // An object with its lower left corner there.
    static Object& make(Vec2 at, Vec2 size, Object* parent = nullptr) {
        Object& object = Object::make("object", parent);
        object.setAnchor({0, 0});
        object.setPivot({0, 0});
        object.setAnchoredPosition(at);
        object.setSize(size);
        return object;
    }
    static Image& plain(Vec2 at, Vec2 size, const Colour& colour, Object* parent = nullptr) {
        Image& image = make(at, size, parent).add<Image>();
        image.setColour(colour);
        return image;
    }

    // "#rrggbb" of a pixel in the scene as it is now.
    std::string pixel(float x, float y) {
        renderer->draw(scene);
        Picture one = renderer->read({x, y, 1, 1});
        return Colour::unpack(one.at(0, 0)[0] | one.at(0, 0)[1] << 8 | one.at(0, 0)[2] << 16 | 255u << 24).html();
    }

    Renderer::Options options;
    World world;
    World::Enter enter{world};
    std::unique_ptr<Renderer> renderer;
    Scene& scene = Scene::current();
};

/*
 * Keeps the first camera found for each world and searches the scene again only while that
 * reference is empty.
 */
#include "framework/touch/camera.hpp"

#include "base/life/world.hpp"
#include "engine/scene/scene.hpp"

const ClassInfo Camera::info("Camera", &Component::info, makes<Camera>());

Camera* CameraFinder::Main() {
    static const PerWorld<Ref<Camera>> main;
    if (!*main) *main = Scene::current().findComponent<Camera>();
    return main->get();
}

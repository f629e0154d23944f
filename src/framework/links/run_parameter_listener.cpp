/*
 * Looks for a new launch notification through RunParameters::CheckForDeepLink each time the game
 * gains focus on Android; on other platforms the focus handler does nothing, and losing focus is
 * ignored everywhere.
 */
#include "framework/links/run_parameter_listener.hpp"

#include "common/settings/config.hpp"
#include "engine/run/app_events.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/links/run_parameters.hpp"

const ClassInfo RunParameterListener::info("RunParameterListener", &Component::info, makes<RunParameterListener>());

void RunParameterListener::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::DoNotDestroy);
    AppEvents::current().onFocus.add(this, [](bool focused) {
        if (focused && Config::HardwarePlatform() == HardwarePlatform::Android) RunParameters::CheckForDeepLink();
    });
}

#pragma once

#include "engine/draw/image.hpp"
#include "framework/states/mono_state_machine.hpp"

// Scenes that play one after the other above everything, with a fade between: each as long as the clip "scene" of its
// characters. It goes by itself after the last.
class SharedSkeletonSequence : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedSkeletonSequence* Make();  // from the template "shared/sharedSkeletonSequence"

private:
    void start();
    void playScene();
    void sceneComplete();
    void fadeTo(float alpha, Action callback = {});

    // Authored.
    float _fadeTime = 0.5f;  // out and in
    Ref<Image> _fade;        // covers everything
    std::vector<Ref<Object>> _scenes;

    size_t _index = 0;
};

#include "lobby/hub/shared_progression_lobby_book_shelf.hpp"

#include "common/templates/templates.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo SharedProgressionLobbyBookShelf::info("SharedProgressionLobbyBookShelf", &MonoStateMachine::info,
                                                      makes<SharedProgressionLobbyBookShelf>(), {},
                                                      {method("make", &SharedProgressionLobbyBookShelf::make)});

SharedProgressionLobbyBookShelf* SharedProgressionLobbyBookShelf::Make() {
    return Helpers::Create<SharedProgressionLobbyBookShelf>("shared/sharedProgressionLobbyBookShelf");
}

void SharedProgressionLobbyBookShelf::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::BottomMost);
}

#include "framework/widgets/shared_spinning_loader.hpp"

#include "common/templates/templates.hpp"

const ClassInfo SharedSpinningLoader::info("SharedSpinningLoader", &Component::info, makes<SharedSpinningLoader>());

SharedSpinningLoader* SharedSpinningLoader::Make() {
    Object* made = Helpers::CreateSceneObject("shared/sharedSpinningLoader");
    return made ? made->get<SharedSpinningLoader>() : nullptr;
}

#include "features/tutorial/dev/gallery_tutorials.hpp"

#include "data/types/type_select.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dialogs/mono_modal.hpp"

using Zolvane::Tutorial::Tutorial;

const ClassInfo GalleryTutorials::info("GalleryTutorials", &GalleryPart::info, makes<GalleryTutorials>());

void GalleryTutorials::fill() {
    TypeTablePtr table = TypeSelect::Select("tutorials");
    if (!table) return;
    for (const TypeRowPtr& row : table->rows()) {
        Text name = row->getString("asset_name");
        addItem(name).get<Button>()->onTap.add([name] {
            MonoModal::CloseAll();
            auto tutorial = Helpers::TutorialCreate(name);
            if (tutorial) tutorial->play({}, Tutorial::Start::AtOnce);
        });
    }
}

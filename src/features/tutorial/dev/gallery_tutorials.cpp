#include "features/tutorial/dev/gallery_tutorials.hpp"

#include "data/types/type_select.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dialogs/mono_modal.hpp"

using Zolvane::Tutorial::Tutorial;

const ClassInfo GalleryTutorials::info("GalleryTutorials", &GalleryPart::info, makes<GalleryTutorials>());

namespace {
// A long name breaks before a capital letter.
Text titleOf(std::string_view name) {
    constexpr size_t fitsOnALine = 20;
    std::string title;
    size_t lineStart = 0;
    for (size_t at = 0; at < name.size(); ++at) {
        size_t nextWord = std::min(name.find_first_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ", at + 1), name.size());
        bool startsWord = name[at] >= 'A' && name[at] <= 'Z';
        if (startsWord && nextWord - lineStart > fitsOnALine) {
            title += '\n';
            lineStart = at;
        }
        title += name[at];
    }
    return title;
}
}  // namespace

void GalleryTutorials::fill() {
    TypeTablePtr table = TypeSelect::Select("tutorials");
    if (!table) return;
    for (const TypeRowPtr& row : table->rows()) {
        if (!row->hasColumn("asset_name")) continue;  // a dialog shows it by itself
        Text name = row->getString("asset_name");
        addItem(titleOf(name)).get<Button>()->onTap.add([name] {
            MonoModal::CloseAll();
            auto tutorial = Helpers::TutorialCreate(name);
            if (tutorial) tutorial->play({}, Tutorial::Start::AtOnce);
        });
    }
}

/*
 * Finds the template by its row or path, loads its bundle if need be, and either sets up and makes
 * the dialog or calls `failed`.
 */
#include "features/liveops/core/pop_up.hpp"

#include "common/remote/asset_bundle_loader.hpp"
#include "common/templates/templates.hpp"

namespace {
// Throws GameError when it cannot be shown.
void showPopUp(Object& made, const TypeRowPtr& row, const ClassInfo& kind, const MonoModal::Step<MonoModal>& setUp) {
    Ref<MonoModal> dialog = made.get<MonoModal>();
    if (!dialog || !dialog->classInfo()->is(kind)) throw GameError(made.name().string() + " is no " + kind.name());
    dialog->setTypeRow(row);
    setUp(*dialog);
    // `setUp` may have closed the dialog, so the reference is checked again.
    if (dialog) dialog->make();
}
}  // namespace

void PopUp::open(const Text& name, const ClassInfo& kind, MonoModal::Step<MonoModal> setUp, Action failed) {
    TypeRowPtr row = Helpers::GetPrefabRow(name);
    TemplateSource source(row ? row->getString("path") : name);
    auto lacking = [source] { return !source.bundle.empty() && !AssetBundleLoader::BundleExists(source.bundle); };
    auto show = [=, kind = &kind] {
        // Asked again, as this also runs after loading.
        Ref<Object> made = lacking() ? nullptr : Helpers::CreateSceneObject(source);
        if (made && guard("pop-up", [&] { showPopUp(*made, row, *kind, setUp); })) return;
        // Removes an object that was created but failed the kind check or its set-up.
        if (made) made->destroy();
        failed();
    };
    lacking() ? AssetBundleLoader::LoadAssetBundle(source.bundle, show, failed) : show();
}

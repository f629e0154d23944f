/*
 * Fetches a chicklet's type row and data by its template's key, for type() and data() to return
 * afterwards.
 */
#include "framework/lists/mono_chicklet.hpp"

#include "common/templates/templates.hpp"

const ClassInfo MonoChicklet::info("MonoChicklet", &MonoPoolable::info, makes<MonoChicklet>(), {},
                                   {method("wasAddedToTray", &MonoChicklet::wasAddedToTray)});

void MonoChicklet::initPrefabData(const Text& prefabKey) {
    _type = Helpers::GetPrefabRow(prefabKey);
    _data = Helpers::GetPrefabData(prefabKey);
}

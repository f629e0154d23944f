#include "framework/root/duplicate_detector.hpp"

#include <unordered_map>

#include "base/life/world.hpp"
#include "engine/scene/object.hpp"

const ClassInfo DuplicateDetector::info("DuplicateDetector", &Component::info, makes<DuplicateDetector>(),
                                        {field("_duplicateID", &DuplicateDetector::_duplicateID),
                                         field("_removeOriginal", &DuplicateDetector::_removeOriginal)});

namespace {
PerWorld<std::unordered_map<Text, Ref<DuplicateDetector>>> detectors;
}

void DuplicateDetector::onCreated() {
    if (_duplicateID.empty()) _duplicateID = object().name();
    auto [known, isNew] = detectors->emplace(_duplicateID, this);
    if (isNew || known->second == this) return;
    // One that has gone still counts, unless the newcomer replaces it: what was removed on purpose stays away.
    if (!_removeOriginal) return object().destroy();
    if (known->second) known->second->object().destroy();
    known->second = this;
}

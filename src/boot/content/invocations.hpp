#pragma once

#include <deque>
#include <memory>

#include "base/life/event.hpp"
#include "base/value/text.hpp"

class TypeRow;

namespace AssetBundleLoader {
// Shows the templates that the table "asset_bundle_invocations" has for one place in the game, one after the other:
// each within its time, to whoever meets its rule, and only so often. The server does the counting.
class Invocations : public std::enable_shared_from_this<Invocations> {
public:
    // Calls back when the last dialog has closed. What cannot be made is left out.
    static void run(const Text& placement, Action callback);

private:
    void consider(TypeRow& row);
    void next();
    void show(const Text& prefabKey);

    std::deque<Text> _prefabKeys;
    Action _callback;
};
}  // namespace AssetBundleLoader

#include "common/templates/preloading.hpp"

#include <algorithm>

#include "base/life/world.hpp"
#include "base/value/convert.hpp"
#include "common/settings/settings.hpp"
#include "framework/pools/mono_pooler.hpp"

namespace {
PerWorld<int32_t> created;

class PoolFiller : public Component {
public:
    void fill(const Map& wanted, Action callback) {
        for (auto& [path, count] : wanted) {
            int32_t missing = Convert::integer32(count).value_or(0) - MonoPooler::PoolSize(path);
            if (missing > 0) _missing.emplace_back(path, missing);
        }
        std::reverse(_missing.begin(), _missing.end());
        _callback = std::move(callback);
        fillNext();
    }

private:
    void fillNext() {
        if (_missing.empty()) return end();
        auto& [path, missing] = _missing.back();
        int32_t batch = std::clamp(Helpers::settingInt("pool_load_size", 1), 1, missing);
        for (int32_t i = 0; i < batch; ++i, ++*created) MonoPooler::Create(path);
        missing -= batch;
        if (missing == 0) _missing.pop_back();
        if (*created > Helpers::settingInt("pool_max_size", 500)) return end();
        afterSeconds(Helpers::settingFloat("pool_load_delay", 0.025f), [this] { fillNext(); });
    }
    void end() {
        object().destroy();
        if (_callback) _callback();
    }

    std::vector<std::pair<Text, int32_t>> _missing;  // the next one stands last
    Action _callback;
};
}  // namespace

void Helpers::CreatePooledObjects(const Map& pooledObjects, Action callback) {
    Object::make("Filling pools").add<PoolFiller>().fill(pooledObjects, std::move(callback));
}

int32_t& Helpers::PooledObjectsCreated() {
    return *created;
}

#include "sync/small/daily_login_bonus_sync.hpp"

#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "sync/detail/reading.hpp"

namespace {
int32_t personalNumber(std::string_view column) {
    return Game::Me()->personal()->getInt(column);
}
}  // namespace

const ClassInfo DailyLoginBonusSync::info("DailyLoginBonusSync", &Component::info, makes<DailyLoginBonusSync>());

bool DailyLoginBonusSync::bonusReady() {
    return personalNumber("daily_login_day") < ServerTime::getDay();
}

bool DailyLoginBonusSync::missedYesterday() {
    return personalNumber("daily_login_day") < ServerTime::getDay() - 1;
}

int32_t DailyLoginBonusSync::timeToNext() {
    return bonusReady() ? 0 : ServerTime::TimeToEndOfDay();
}

int32_t DailyLoginBonusSync::streak() {
    return personalNumber("daily_login_streak");
}

bool DailyLoginBonusSync::resetOnMiss() {
    return Helpers::settingInt("daily_login_reset_on_miss", 0) == 1;
}

bool DailyLoginBonusSync::resetOnEnd() {
    return Helpers::settingInt("daily_login_reset_on_end", 0) == 1;
}

int32_t DailyLoginBonusSync::nextBonus() {
    if (resetOnMiss() && missedYesterday()) return 1;
    int32_t last = 1, next = personalNumber("daily_login_gift") + 1;
    for (TypeRow& bonus : mirrors::optionalTable("daily_login_bonus")) last = std::max(last, bonus.id());
    if (next <= last) return next;
    return resetOnEnd() ? 1 : last;
}

void DailyLoginBonusSync::mainQueue(Action callback) {
    if (!bonusReady()) return callback();
    const ClassInfo* dialogs = ClassInfo::find("ModalDailyLoginBonus");
    const Method* make = dialogs ? dialogs->function("Make") : nullptr;
    if (MonoModal* dialog = make ? ConvertType<MonoModal*>::read((*make)(nullptr), nullptr) : nullptr) {
        dialog->onClose.add(once(std::move(callback)));
        return;
    }
    Helpers::LogError("Cannot invoke Modal Daily Login Bonus");
    callback();
}

#include "sync/small/content_alarms.hpp"

#include "net/commands/account/session.hpp"
#include "sync/detail/reading.hpp"

const ClassInfo ContentAlarms::info("ContentAlarms", &Component::info, makes<ContentAlarms>());

void ContentAlarms::onStarted() {
    constexpr int32_t anHour = 3600;
    TabulonRowPtr personal = Game::Me() && !Game::Me()->isDev() ? Game::Me()->personal() : nullptr;
    if (!personal || personal->getInt("last_content_alarm") >= ServerTime::Now() - anHour) return;
    for (TypeRow& alarm : mirrors::optionalTable("content_alarms"))
        if (alarm.getBool("active") && alarm.getZML("ml")->canAfford()) ServerBase::ContentAlarm(alarm.id());
}

#include "data/ml/leaves/times.hpp"

#include "base/value/convert.hpp"
#include "net/pipeline/server_time.hpp"

bool TabulonMLLeafTime::canAfford() {
    int32_t now = ServerTime::Now();
    std::string_view oper = need("operator").text();
    if (oper == "between")
        return Convert::needInteger32(need("start_time")) < now && now < Convert::needInteger32(need("end_time"));
    double moment = target();
    if (oper == ">") return now > moment;
    if (oper == ">=") return now >= moment;
    if (oper == "<=") return now <= moment;
    return oper == "<" && now < moment;
}

// The answer changes at moments that are known.
void TabulonMLLeafTime::addEventListeners() {
    _due.begin([this] { sendProgress(); });
    double now = ServerTime::Now();
    std::string_view oper = need("operator").text();
    if (oper == "between") {
        double start = Convert::needInteger32(need("start_time")), end = Convert::needInteger32(need("end_time"));
        if (start > now) _due.at(start + 1);
        if (end > now) _due.at(end);
        return;
    }
    double moment = target();
    if ((oper == ">" || oper == "<=") && now <= moment) _due.at(moment + 1);
    if ((oper == ">=" || oper == "<") && now < moment) _due.at(moment);
}

int64_t TabulonMLLeafTimeUnlock::unlockTime() const {
    return int64_t{Convert::needInteger32(vars()[0])} + Convert::needInteger32(need("time"));
}
bool TabulonMLLeafTimeUnlock::canAfford() {
    return !vars()[0].none() && ServerTime::Now() >= unlockTime();
}
double TabulonMLLeafTimeUnlock::progress() {
    if (vars().empty()) return 0;
    return static_cast<double>(std::max<int64_t>(unlockTime() - ServerTime::Now(), 0));
}

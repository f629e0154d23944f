#pragma once

#include "services/practice/practice_services.hpp"

// Addresses, clipboard, sharing and photos are the browser's; everything else is as on a desktop.
class PageServices : public PracticeServices {
public:
    Value fact(std::string_view service, std::string_view name) override;
    void answer(int id, Value answer) { finish(id, std::move(answer)); }

protected:
    void begin(int id, std::string_view service, std::string_view operation, const Map& arguments) override;
};

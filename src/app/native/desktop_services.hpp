#pragma once

#include "services/practice/practice_services.hpp"

// A desktop's outside services: web addresses go to the browser, everything else is practice.
class DesktopServices : public PracticeServices {
public:
    static bool beginsAnew();  // the frames have ended for that

protected:
    void begin(int id, std::string_view service, std::string_view operation, const Map& arguments) override;
};

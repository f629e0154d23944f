#pragma once

#include "engine/services/scripted_outside.hpp"

// A desktop's outside services: web addresses go to the browser, everything else plays by the script.
class DesktopServices : public ScriptedOutside {
protected:
    void begin(int id, std::string_view service, std::string_view operation, const Map& arguments) override;
};

#pragma once

// A component that the back key can reach: dialogs close, screens step back.
class IBackReceiver {
public:
    virtual ~IBackReceiver() = default;
    virtual void processBackInput() = 0;
};

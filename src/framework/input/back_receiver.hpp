#pragma once

// A component that the back key can reach: dialogs close, screens step back.
class IBackReceiver {
public:
    virtual ~IBackReceiver() = default;
    virtual void processBackInput() = 0;
    virtual bool takesBackKey() const { return true; }  // else it goes to the next below
};

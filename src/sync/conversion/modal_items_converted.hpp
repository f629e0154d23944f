#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal.hpp"

class ServerRequest;

// Base of the dialogs that show what a conversion has taken and given.
class ModalItemsConverted : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalItemsConverted> initialization, const Text& prefabKey);

    // What was taken, and how often, is read from the reply if there is one.
    virtual void init(const TabulonMLPtr& payout, const TypeRowPtr& typeRow, Action callback, const ServerRequest* req);
    virtual void init(const TypeRowPtr& group, int32_t itemsConverted, const TabulonMLPtr& itemsCharged,
                      const TabulonMLPtr& itemsAcquired, Action callback);
    void setOrigin(Object* origin) { _originObject = origin; }

protected:
    std::shared_ptr<const ServerRequest> _req;
    int32_t _itemsConverted = 0;
    Ref<Object> _originObject;
};

#include "services/notifications/toast_listener.hpp"

const ClassInfo ToastListener::info("ToastListener", &Component::info, makes<ToastListener>());

#pragma once

#include "base/life/world.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/sequence.hpp"

// Marks an icon as the place where rewards of some names land: a counter, a chest. The name of a currency leads to
// the counter that stands foremost, since dialogs raise those within them above the ones behind.
class AtoBReceiverAnimator : public Component {
    REGISTERED_CLASS
public:
    // A name or a JSON list of names: of those that answer for one the highest priority, then the oldest; then an
    // object of that name; then the newest that answers for "default".
    static AtoBReceiverAnimator* findReceiver(const Text& receiver,
                                              const std::vector<AtoBReceiverAnimator*>& among = {});
    static std::vector<AtoBReceiverAnimator*> atoBReceivers();  // the oldest first

    bool checkReceivers(const Text& receiver) const;
    const std::vector<Text>& receivers() const { return _receivers; }
    int priority() const { return _priority; }
    void setAnimatorPriority(int priority) { _priority = priority; }  // 0 is never found by name

    // What flights aim at.
    Object* receiverTransform() const;
    Image* icon() const { return _icon.get(); }

    // Greets a whole flight, with a sparkle at the end …
    void pulseIcon(double duration = 1, double interval = 0.1);
    void sparkle();
    void setSparkleActiveState(bool active);
    // … or one landing, however close they come.
    void bump();
    virtual void animate() {}

protected:
    void onCreated() override;
    void onDestroyed() override;

    // Authored.
    Ref<Image> _icon, _sparkle;
    int _priority = 1;
    std::vector<Text> _receivers;
    Ref<Object> _tweenTargetOverride;

private:
    Sequence _bump;
};

// Greets with a pulse of its own measures.
class AtoBReceiverPop : public AtoBReceiverAnimator {
    REGISTERED_CLASS
public:
    void animate() override;
    void pulseIcon() { animate(); }

private:
    float _duration = 1, _interval = 0.1f, _scaleMagnitude = 1.1f;
};

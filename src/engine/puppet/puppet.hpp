#pragma once

#include "engine/draw/graphic.hpp"
#include "engine/puppet/puppet_kind.hpp"

// A drawn character that plays named clips: it breathes, blinks, cheers, comes and goes. It fills its object's
// rectangle from the ground up, keeping its form. What it plays loops or comes to rest in its last pose; every round
// ends with a notice. Hair and scarves swing after the body by themselves.
class Puppet : public Graphic {
    REGISTERED_CLASS
public:
    Puppet() : Graphic(Steps::All) {}

    void setPuppet(const Text& name);  // "witch"; it plays what it was authored to play
    const Text& puppet() const { return _puppet; }

    // Another picture in place of what is drawn at a joint, as large as the whole puppet.
    void wear(const Text& joint, SpritePtr picture);

    // Leaves what is playing, softly, for this clip. Throws GameError when there is none of that name.
    void play(const Text& clip, bool loops = false);
    void play(const Text& clip, bool loops, double mix);  // seconds of passing over
    // When the clip that is playing, or the last one queued, has come to its end.
    void queue(const Text& clip, bool loops = false);
    // Once, and back to what loops now.
    void playOnce(const Text& clip);
    void stop(double mix = 0.5);  // back to the pose in which it was drawn
    void halt();                  // stays as it is

    // What plays; empty for none.
    const Text& clip() const;
    bool loops() const { return _loops; }
    double time() const { return _time; }
    bool has(std::string_view clip) const;
    double duration(std::string_view clip) const;  // 0 when there is none

    // Two speeds, which are multiplied: whoever shows the puppet sets one, whoever plays clips on it the other.
    float speed() const { return _speed; }
    void setSpeed(float speed) { _speed = speed; }
    float clipSpeed() const { return _clipSpeed; }
    void setClipSpeed(float speed) { _clipSpeed = speed; }

    void advance(double seconds);  // at once, for whoever wants to begin in the middle

    Event<const Text&> onComplete;  // the clip's name, at the end of every round
    Event<const Text&> onEvent;     // named moments within clips
    Event<> onPosed;                // for whatever hangs on a joint

    // From a joint's own corner of the picture to the object's units. The unmoved joint when there is none.
    Affine jointPlace(int joint) const;
    int joint(std::string_view name) const { return _kind ? _kind->joint(name) : -1; }
    const PuppetKind* kind() const { return _kind.get(); }

protected:
    void draw(Painter& painter) override;
    void onAuthored(const Map& node) override;
    void onCreated() override;
    void onFrame() override;

private:
    struct Queued {
        Text clip;
        bool loops;
    };
    struct Notice {
        Text name;
        bool complete;
    };
    struct Swing {
        float turn = 0, speed = 0, before = 0;
    };
    void load();
    void start(const PuppetKind::Clip* clip, bool loops, double mix);
    const PuppetKind::Clip& find(const Text& name) const;
    bool run(double seconds, std::vector<Notice>& notices);
    void tellEvents(double from, double to, std::vector<Notice>& notices) const;
    void blink(double seconds);
    void pose();
    void swing(double seconds);
    void place();
    Affine fit() const;

    // Authored.
    Text _puppet, _animation = "idle";
    bool _playsAtStart = true, _animationLoops = true;
    float _speed = 1;

    std::shared_ptr<const PuppetKind> _kind;
    const PuppetKind::Clip* _clip = nullptr;
    std::vector<std::pair<Text, SpritePtr>> _worn;  // by joint
    std::vector<Queued> _queue;
    bool _loops = false, _resting = false;
    double _time = 0;
    float _clipSpeed = 1;
    double _mixed = 0, _mix = 0;  // seconds into passing over, and how long it takes
    double _blinkIn = 0, _blinkTime = -1;

    std::vector<JointPose> _pose, _from;  // of the clip now, and where passing over began
    std::vector<JointPose> _shown;        // with blinking and swinging
    std::vector<Affine> _places;          // joints, in units of the picture
    std::vector<float> _alphas;
    std::vector<Swing> _swings;
};

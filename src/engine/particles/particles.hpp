#pragma once

#include "engine/draw/graphic.hpp"
#include "engine/particles/emitter.hpp"

// Many small pictures that fly: petals, coins, fireflies. What they do is written in an effect's file and can be
// changed for one use. They move with their object, or stay where they are while it travels on.
//   Particles::burst("star-burst", prize, prize.worldPosition());
class Particles : public Graphic {
    REGISTERED_CLASS
public:
    Particles() : Graphic(Steps::All) { setTakesTaps(false); }

    // Plays an effect once at a point on the screen; its object goes with the last particle.
    static Particles& burst(const Text& effect, Object& parent, Vec2 worldPoint);

    const Text& effect() const { return _effect; }
    void setEffect(const Text& name);
    // This one's own copy of an emitter, to be changed. Throws GameError when there is none.
    Emitter& emitter(size_t layer = 0);

    // With all particles on objects below. Play goes on where it was stopped.
    void play();
    void stop();   // no new ones; the others live on
    void clear();  // and none of the old
    void restart() { clear(), play(); }
    // As if so much time had passed since the beginning; 0 starts anew.
    void simulate(double seconds);

    bool playing() const { return _playing || count() > 0; }
    bool emits() const { return _emits; }
    void setEmits(bool emits) { _emits = emits; }
    size_t count() const;

    float speed() const { return _speed; }
    void setSpeed(float speed) { _speed = speed; }
    float sizeFactor() const { return _sizeFactor; }
    void setSizeFactor(float factor) { change(_sizeFactor, factor); }

    Event<> onEnd;  // the last one has gone, and no more will come

protected:
    void draw(Painter& painter) override;
    void onCreated() override;
    void onFrame() override;

private:
    struct Particle {
        Vec2 at, speed;
        float age, life;
        float size, turn, spin, flutter, phase;
        uint16_t picture, colour;
    };
    struct Layer {
        std::vector<Particle> particles;
        double time = 0;  // since it began
        double due = 0;   // particles that the rate owes
        bool burst = false, done = false;
    };
    void load();
    template <class Call>
    void each(Call call);
    void begin();
    bool advance(double seconds);
    void emit(const Emitter& emitter, Layer& layer, double seconds);
    void add(const Emitter& emitter, Layer& layer);
    void move(const Emitter& emitter, Layer& layer, float seconds) const;
    void stayBehind();
    void drawLayer(Painter& painter, const Emitter& emitter, const Layer& layer) const;
    const Effect& emitters() const;

    // Authored.
    Text _effect;
    bool _playsAtStart = true, _staysBehind = false;
    float _speed = 1, _sizeFactor = 1;

    std::shared_ptr<const Effect> _shared;
    std::shared_ptr<Effect> _own;
    std::vector<Layer> _layers;
    Routine _start;
    Affine _world;  // where the object was
    bool _playing = false, _emits = true, _endsObject = false;
};

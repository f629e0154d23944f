// The browser's sound library has no limiter, but the browser has.
mergeInto(LibraryManager.library, {
    // Calls and other interruptions silence a page for good, until the player touches it again.
    $wakeSound__deps: ['$AL'],
    $wakeSound: function () {
        for (const context of Object.values(AL.contexts))
            if (context.audioCtx.state !== 'running') context.audioCtx.resume().catch(() => {});
    },
    soundLimit__deps: ['$AL'],
    soundLimit: function (id) {
        const context = AL.contexts[id], audio = context.audioCtx, loudest = -1.5, ratio = 20;
        // By itself it hands on no more than the next tenth of a second, and falls silent in each longer frame.
        AL.QUEUE_LOOKAHEAD = 1;
        const limiter = new DynamicsCompressorNode(audio, { threshold: loudest, ratio, knee: 0, attack: 0.001, release: 0.1 });
        // By itself it makes everything louder, by six tenths of what it takes from the loudest.
        const asBefore = new GainNode(audio, { gain: Math.pow(10, 0.6 * loudest * (1 - 1 / ratio) / 20) });
        context.gain.disconnect();
        context.gain.connect(limiter).connect(asBefore).connect(audio.destination);
    },
});

// Content that travels when it is needed. The page lists it in Module.later; what has come lies among the other files.
// A slow line brings few things at a time: first what is on the screen, the small before the large. Music waits until
// nothing else travels, and so does what will only be needed later.
mergeInto(LibraryManager.library, {
    $travels: '={ asked: new Map(), carriers: 0 }',  // when the game asked last for what it has not got

    // Posts are small, and the game stands still without their answers: they go ahead of all that is larger.
    $afterPosts__deps: ['$calls'],
    $afterPosts: async function () {
        const pause = 50, longest = 4000, travel = () => Object.values(calls).some(call => call.isPost);
        let waited = 0;
        do await new Promise(goOn => setTimeout(goOn, pause)); while (travel() && (waited += pause) < longest);
    },
    $isMusic: function (file) {
        return file.startsWith('sound/music/');
    },
    $isSmall: function (file) {
        return Module.weights.get(file) <= 1e5;
    },
    $fetchContent__deps: ['$afterPosts', '$isSmall', '$travels'],
    $fetchContent: async function (file) {
        Module.later.set(file, 'travels');
        travels.asked.delete(file);
        try {
            if (!Module.ahead.has(file) && !isSmall(file)) await afterPosts();
            Module.placeFile(file, await (Module.ahead.get(file) || Module.fetchFile(file)));
            Module.later.delete(file);
            Module.ahead.delete(file);
        } catch (why) {
            console.info(`${file} did not come: ${why}`);
            setTimeout(() => Module.later.set(file, 'waits'), 3000);
        }
    },
    // The game asks in each frame for what it wants to draw in it.
    $mostUrgent__deps: ['$travels', '$isMusic'],
    $mostUrgent: function () {
        const aMoment = 500, now = performance.now();
        const rank = file => (now - travels.asked.get(file) > aMoment ? 1e9 : 0) + Module.weights.get(file);
        return [...travels.asked.keys()].filter(file => !isMusic(file)).sort((one, other) => rank(one) - rank(other))[0];
    },
    $carry__deps: ['$fetchContent', '$mostUrgent', '$travels'],
    $carry: async function () {
        const most = 2;
        if (travels.carriers >= most) return;
        ++travels.carriers;
        await new Promise(goOn => setTimeout(goOn));  // the game asks for more in this frame
        for (let file; (file = mostUrgent());) await fetchContent(file);
        --travels.carriers;
    },

    contentIsAway: function (name) {
        return Module.later.has(UTF8ToString(name));
    },
    // Nothing is heard before the player touches the page: until then sounds stay out of the way.
    contentComes__deps: ['$carry', '$isMusic', '$travels'],
    contentComes: function (name) {
        const file = UTF8ToString(name), state = Module.later.get(file);
        const silent = file.startsWith('sound/') && navigator.userActivation && !navigator.userActivation.hasBeenActive;
        if (state === 'waits' && !silent) {
            travels.asked.set(file, performance.now());
            if (!isMusic(file)) carry();
        }
        return state !== undefined;
    },
    // One after the other. Module.soon has the beginnings of what the first minutes need. What stands before the first
    // music there is the lobby: it goes ahead, without a pause, to be whole when the curtain rises.
    contentStarts__deps: ['$fetchContent', '$isMusic', '$isSmall', '$travels'],
    contentStarts: async function () {
        const pause = 100, waits = file => Module.later.get(file) === 'waits';
        const soon = Module.soon.flatMap(start => [...Module.later.keys()].filter(file => file.startsWith(start)));
        const lobby = soon.slice(0, soon.findIndex(isMusic));
        // Small ones travel together: it takes longer to ask for each than to bring it.
        const next = file => soon.filter(other => other !== file && waits(other)).slice(0, 2).filter(isSmall);
        for (;;) {
            const file = travels.carriers ? undefined
                : lobby.find(waits) || [...travels.asked.keys()].find(isMusic) || soon.find(waits);
            if (file) await Promise.all([file, ...isSmall(file) ? next(file) : []].map(fetchContent));
            if (!lobby.includes(file)) await new Promise(goOn => setTimeout(goOn, pause));
        }
    },
});

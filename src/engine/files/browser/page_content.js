// Content that travels when it is needed. The page lists it in Module.later; what has come lies among the other files.
mergeInto(LibraryManager.library, {
    // Posts are small, and the game stands still without their answers: they go ahead.
    $afterPosts__deps: ['$calls'],
    $afterPosts: async function () {
        const pause = 50, longest = 4000;
        let waited = 0;
        do await new Promise(goOn => setTimeout(goOn, pause)); while (Object.keys(calls).length && (waited += pause) < longest);
    },
    $fetchContent__deps: ['$afterPosts'],
    $fetchContent: function (file) {
        Module.later.set(file, 'travels');
        return (Module.ahead.get(file) || afterPosts().then(() => Module.fetchFile(file)))
            .then(bytes => {
                Module.placeFile(file, bytes);
                Module.later.delete(file);
                Module.ahead.delete(file);
            })
            .catch(why => {
                console.info(`${file} did not come: ${why}`);
                setTimeout(() => Module.later.set(file, 'waits'), 3000);
            });
    },
    contentIsAway: function (name) {
        return Module.later.has(UTF8ToString(name));
    },
    // Nothing is heard before the player touches the page: until then sounds stay out of the way.
    contentComes__deps: ['$fetchContent'],
    contentComes: function (name) {
        const file = UTF8ToString(name), state = Module.later.get(file);
        const silent = file.startsWith('sound/') && navigator.userActivation && !navigator.userActivation.hasBeenActive;
        if (state === 'waits' && !silent) fetchContent(file);
        return state !== undefined;
    },
    // One after the other, and only while nothing travels that the game waits for. Module.soon has the names' beginnings.
    contentStarts__deps: ['$fetchContent'],
    contentStarts: async function () {
        const pause = 100, travels = () => [...Module.later.values()].includes('travels');
        for (const start of Module.soon)
            for (const file of [...Module.later.keys()].filter(file => file.startsWith(start))) {
                do await new Promise(goOn => setTimeout(goOn, pause)); while (travels());
                if (Module.later.get(file) === 'waits') await fetchContent(file);
            }
    },
});

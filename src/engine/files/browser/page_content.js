// Content that travels when it is needed. The page lists it in Module.later; what has come lies among the other files.
mergeInto(LibraryManager.library, {
    $fetchContent: function (file) {
        Module.later.set(file, 'travels');
        return fetch('content/' + file)
            .then(reply => reply.ok ? reply.arrayBuffer() : Promise.reject(reply.status))
            .then(bytes => {
                Module.placeFile(file, new Uint8Array(bytes));
                Module.later.delete(file);
            })
            .catch(why => {
                console.info(`${file} did not come: ${why}`);
                setTimeout(() => Module.later.set(file, 'waits'), 3000);
            });
    },
    contentComes__deps: ['$fetchContent'],
    contentComes: function (name) {
        const file = UTF8ToString(name), state = Module.later.get(file);
        if (state === 'waits') fetchContent(file);
        return state !== undefined;
    },
    // One after the other, so that what is asked for meanwhile need not wait. Module.soon has the names' beginnings.
    contentStarts__deps: ['$fetchContent'],
    contentStarts: async function () {
        for (const start of Module.soon)
            for (const file of [...Module.later.keys()].filter(file => file.startsWith(start)))
                if (Module.later.get(file) === 'waits') await fetchContent(file);
    },
});

// Content that travels when it is needed. The page lists it in Module.later; what has come lies among the other files.
mergeInto(LibraryManager.library, {
    contentComes: function (name) {
        const file = UTF8ToString(name), state = Module.later.get(file);
        if (state !== 'waits') return state === 'travels';
        Module.later.set(file, 'travels');
        fetch('content/' + file)
            .then(reply => reply.ok ? reply.arrayBuffer() : Promise.reject(reply.status))
            .then(bytes => {
                Module.placeFile(file, new Uint8Array(bytes));
                Module.later.delete(file);
            })
            .catch(why => {
                console.warn(`${file} did not come: ${why}`);
                setTimeout(() => Module.later.set(file, 'waits'), 3000);
            });
        return true;
    },
});

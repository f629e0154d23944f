// The player's files in the browser's local storage: when each was written, a bar, and its bytes as characters.
mergeInto(LibraryManager.library, {
    $storedKey: function (name) {
        return 'marigale/' + UTF8ToString(name);
    },
    $stored__deps: ['$storedKey'],
    $stored: function (name) {
        try {
            const file = localStorage.getItem(storedKey(name));
            const bar = file ? file.indexOf('|') : -1;
            return bar < 0 ? null : { written: Number(file.slice(0, bar)), start: bar + 1, file };
        } catch (forbidden) {
            return null;
        }
    },
    storedSize__deps: ['$stored'],
    storedSize: function (name) {
        const found = stored(name);
        return found ? found.file.length - found.start : -1;
    },
    storedAge__deps: ['$stored'],
    storedAge: function (name) {
        const found = stored(name);
        return found ? Math.max(0, Date.now() - found.written) / 1000 : -1;
    },
    storedRead__deps: ['$stored'],
    storedRead: function (name, offset, size, to) {
        const { start, file } = stored(name);
        for (let i = 0; i < size; ++i) HEAPU8[to + i] = file.charCodeAt(start + offset + i);
    },
    storedWrite__deps: ['$storedKey'],
    storedWrite: function (name, bytes, size) {
        const parts = [Date.now() + '|'], most = 8192;
        for (let at = bytes; at < bytes + size; at += most)
            parts.push(String.fromCharCode.apply(null, HEAPU8.subarray(at, Math.min(at + most, bytes + size))));
        try {
            localStorage.setItem(storedKey(name), parts.join(''));
            return true;
        } catch (full) {
            return false;
        }
    },
    storedRemove__deps: ['$storedKey'],
    storedRemove: function (name) {
        try {
            localStorage.removeItem(storedKey(name));
        } catch (forbidden) {
        }
    },
    storedNames: function () {
        let names = [];
        try {
            names = Object.keys(localStorage).filter(key => key.startsWith('marigale/')).map(key => key.slice(9));
        } catch (forbidden) {
        }
        return allocateUTF8(names.join('\n'));
    },
});

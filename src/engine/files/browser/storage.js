// The player's files in the browser's local storage: when each was written, a bar, and its bytes as characters. What
// finds no room there, or may not go there, lasts as long as the page.
mergeInto(LibraryManager.library, {
    $unkept: {},
    // Browsers may forbid even to look.
    $onShelf: function (call) {
        try {
            return call(localStorage);
        } catch (why) {
            return null;
        }
    },
    storageLasts__deps: ['$onShelf'],
    storageLasts: function () {
        const key = 'marigale/', lasts = shelf => {
            shelf.setItem(key, '');
            shelf.removeItem(key);
            return true;
        };
        return onShelf(lasts) === true;
    },
    $shelfKeys__deps: ['$onShelf'],
    $shelfKeys: function () {
        return onShelf(shelf => Object.keys(shelf).filter(key => key.startsWith('marigale/'))) || [];
    },
    $storedKey: function (name) {
        return 'marigale/' + UTF8ToString(name);
    },
    $stored__deps: ['$storedKey', '$unkept', '$onShelf'],
    $stored: function (name) {
        const key = storedKey(name), file = unkept[key] || onShelf(shelf => shelf.getItem(key));
        const bar = file ? file.indexOf('|') : -1;
        return bar < 0 ? null : { written: Number(file.slice(0, bar)), start: bar + 1, file };
    },
    // Large files are those that the server can send again: they make room for the player's own.
    $keepFile__deps: ['$unkept', '$onShelf', '$shelfKeys'],
    $keepFile: function (key, file) {
        const large = 100000;
        const put = () => onShelf(shelf => {
            shelf.setItem(key, file);
            return true;
        });
        let kept = put();
        for (const other of file.length < large ? shelfKeys() : []) {
            if (kept) break;
            if (other === key || localStorage.getItem(other).length < large) continue;
            localStorage.removeItem(other);
            kept = put();
        }
        if (kept) return delete unkept[key];
        if (!Object.keys(unkept).length) console.warn('The browser keeps nothing more of the game than this page');
        unkept[key] = file;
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
    storedWrite__deps: ['$storedKey', '$keepFile'],
    storedWrite: function (name, bytes, size) {
        const parts = [Date.now() + '|'], most = 8192;
        for (let at = bytes; at < bytes + size; at += most)
            parts.push(String.fromCharCode.apply(null, HEAPU8.subarray(at, Math.min(at + most, bytes + size))));
        keepFile(storedKey(name), parts.join(''));
    },
    storedRemove__deps: ['$storedKey', '$unkept', '$onShelf'],
    storedRemove: function (name) {
        const key = storedKey(name);
        delete unkept[key];
        onShelf(shelf => shelf.removeItem(key));
    },
    storedNames__deps: ['$unkept', '$shelfKeys', '$stringToNewUTF8'],
    storedNames: function () {
        const keys = new Set([...shelfKeys(), ...Object.keys(unkept)]);
        return stringToNewUTF8([...keys].map(key => key.slice('marigale/'.length)).join('\n'));
    },
});

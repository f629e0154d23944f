// Packing by the library that the page has loaded before the game.
mergeInto(LibraryManager.library, {
    $giveBytes: function (bytes, made) {
        const at = _malloc(bytes.length || 1);
        HEAPU8.set(bytes, at);
        HEAPU32[made >> 2] = bytes.length;
        return at;
    },
    packBytes__deps: ['$giveBytes'],
    packBytes: function (bytes, size, gzip, made) {
        const plain = HEAPU8.subarray(bytes, bytes + size);
        return giveBytes(gzip ? pako.gzip(plain) : pako.deflate(plain), made);
    },
    unpackBytes__deps: ['$giveBytes'],
    unpackBytes: function (bytes, size, limit, made) {
        const parts = [], reader = new pako.Inflate();
        let total = 0;
        reader.onData = part => {
            total += part.length;
            if (total > limit) throw new Error('too much');
            parts.push(part);
        };
        try {
            if (!reader.push(HEAPU8.slice(bytes, bytes + size), true) || reader.err || !reader.ended) return 0;
        } catch (tooMuch) {
            return 0;
        }
        const all = new Uint8Array(total);
        let at = 0;
        for (const part of parts) {
            all.set(part, at);
            at += part.length;
        }
        return giveBytes(all, made);
    },
});

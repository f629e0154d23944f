// How http.cpp and websocket.cpp reach the network: through the page.
mergeInto(LibraryManager.library, {
    // Copies bytes to where the game can read them. It frees them.
    $handOver: function (bytes) {
        const at = _malloc(bytes.length + 1);
        HEAPU8.set(bytes, at);
        HEAPU8[at + bytes.length] = 0;
        return at;
    },

    networkIsThere: function () {
        return navigator.onLine;
    },

    $calls: {},
    $callOf__deps: ['$calls'],
    $callOf: function (id) {
        return calls[id] || (calls[id] = { fields: [], headers: {}, hasFile: false, stopper: new AbortController() });
    },
    httpField__deps: ['$callOf'],
    httpField: function (id, name, value, size, file, type) {
        const call = callOf(id), bytes = HEAPU8.slice(value, value + size), fileName = UTF8ToString(file);
        call.hasFile = call.hasFile || fileName !== '';
        call.fields.push([UTF8ToString(name),
            fileName ? new File([bytes], fileName, { type: UTF8ToString(type) }) : new TextDecoder().decode(bytes)]);
    },
    httpHeader__deps: ['$callOf'],
    httpHeader: function (id, name, value) {
        callOf(id).headers[UTF8ToString(name)] = UTF8ToString(value);
    },
    httpStop__deps: ['$calls'],
    httpStop: function (id) {
        if (calls[id]) calls[id].stopper.abort('stopped');
        delete calls[id];
    },

    $readReply: async function (id, reply, limit, heard) {
        // Here all comes unpacked, so the length that it has on the way says little.
        const length = reply.headers.get('Unpacked-Length') || reply.headers.get('Content-Length');
        const total = Number(length) || 0, parts = [];
        let size = 0;
        for (const reader = reply.body.getReader(); ;) {
            const { done, value } = await reader.read();
            if (done) break;
            heard();
            parts.push(value);
            size += value.length;
            if (size > limit) throw new Error('the answer is too large');
            _httpReceived(id, size, Math.max(total, size));
        }
        return new Blob(parts, { type: reply.headers.get('Content-Type') || '' });
    },
    // Pixels from the top down, or none when it is no picture. A camera's largest are made smaller.
    $readPicture: async function (blob) {
        const largest = 4096, bitmap = await createImageBitmap(blob).catch(() => null);
        if (!bitmap) return null;
        const scale = Math.min(1, largest / Math.max(bitmap.width, bitmap.height));
        const canvas = document.createElement('canvas');
        canvas.width = Math.max(1, Math.round(bitmap.width * scale));
        canvas.height = Math.max(1, Math.round(bitmap.height * scale));
        const pen = canvas.getContext('2d', { willReadFrequently: true });
        pen.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
        bitmap.close();
        return pen.getImageData(0, 0, canvas.width, canvas.height);
    },
    // Two sides in turn, of 16 bits each, or none when it is no sound.
    $readSound: async function (blob) {
        const rate = 44100, bytes = await blob.arrayBuffer();
        const sound = await new OfflineAudioContext(2, 1, rate).decodeAudioData(bytes).catch(() => null);
        if (!sound) return null;
        const samples = new Int16Array(sound.length * 2);
        for (let side = 0; side < 2; ++side) {
            const heard = sound.getChannelData(Math.min(side, sound.numberOfChannels - 1));
            for (let i = 0; i < heard.length; ++i)
                samples[2 * i + side] = Math.max(-1, Math.min(heard[i], 1)) * 32767;
        }
        return new Uint8Array(samples.buffer);
    },
    httpSend__deps: ['$callOf', '$calls', '$handOver', '$readReply', '$readPicture', '$readSound'],
    httpSend: function (id, address, post, timeout, silence, limit) {
        const call = callOf(id), stopper = call.stopper;
        call.isPost = post;
        const form = call.hasFile ? new FormData() : new URLSearchParams();
        for (const [name, value] of call.fields) form.append(name, value);
        const whole = timeout > 0 && setTimeout(() => stopper.abort('it took too long'), timeout * 1000);
        let quiet;
        const heard = () => {
            clearTimeout(quiet);
            quiet = setTimeout(() => stopper.abort('the server fell silent'), silence * 1000);
        };
        heard();
        fetch(UTF8ToString(address), { method: post ? 'POST' : 'GET', body: post ? form : undefined,
            headers: call.headers, signal: stopper.signal, credentials: 'omit' })
            .then(async reply => {
                const blob = await readReply(id, reply, limit, heard);
                const picture = reply.ok && /^image\/(png|jpeg)/.test(blob.type) && await readPicture(blob);
                const isSound = reply.ok && await blob.slice(0, 4).text() === 'OggS';
                const sound = isSound && await readSound(blob);
                if (!calls[id]) return;
                if (isSound && !sound) throw new Error('the browser cannot read this sound');
                if (sound) return _httpSound(id, reply.status, handOver(sound), sound.length);
                if (picture) return _httpPicture(id, reply.status, handOver(picture.data), picture.width, picture.height);
                const bytes = new Uint8Array(await blob.arrayBuffer());
                if (calls[id]) _httpDone(id, reply.status, handOver(bytes), bytes.length);
            })
            .catch(error => {
                const why = stopper.signal.aborted ? String(stopper.signal.reason) : error.message;
                if (calls[id]) _httpFailed(id, handOver(new TextEncoder().encode(why)));
            })
            .finally(() => {
                clearTimeout(whole);
                clearTimeout(quiet);
                delete calls[id];
            });
    },

    $sockets: {},
    socketOpen__deps: ['$sockets', '$handOver'],
    socketOpen: function (id, address) {
        const socket = sockets[id] = new WebSocket(UTF8ToString(address));
        socket.binaryType = 'arraybuffer';
        socket.onopen = () => _socketOpened(id);
        socket.onmessage = ({ data }) => {
            const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : new Uint8Array(data);
            _socketHeard(id, handOver(bytes), bytes.length);
        };
        socket.onclose = event => {
            delete sockets[id];
            _socketClosed(id, !event.wasClean);
        };
    },
    socketSend__deps: ['$sockets'],
    socketSend: function (id, bytes, size) {
        if (sockets[id] && sockets[id].readyState === WebSocket.OPEN) sockets[id].send(HEAPU8.slice(bytes, bytes + size));
    },
    socketClose__deps: ['$sockets'],
    socketClose: function (id) {
        if (sockets[id]) sockets[id].close();
    },
});

// The page around the game: brings the program, shows how far it has come, starts it, and says what stands in its way.
const asked = new URLSearchParams(location.search);
const part = name => document.getElementById(name);

const sayings = {
    en: { old: 'This browser cannot draw the game: it has no WebGL 2. A newer one will, or another device.',
        failed: 'Something went wrong, and the game has stopped. Your shelf is safe.',
        lost: 'The connection has broken off. We keep trying.',
        elsewhere: 'Marigale is open on another page. You can go on here.', again: 'Try again', here: 'Play here' },
    de: { old: 'Dieser Browser kann das Spiel nicht zeichnen: Ihm fehlt WebGL 2. Ein neuerer kann es, oder ein anderes Gerät.',
        failed: 'Etwas ist schiefgegangen, und das Spiel wurde angehalten. Dein Regal ist sicher.',
        lost: 'Die Verbindung ist abgerissen. Wir versuchen es weiter.',
        elsewhere: 'Marigale ist auf einer anderen Seite offen. Du kannst hier weiterspielen.', again: 'Noch einmal', here: 'Hier spielen' },
    fr: { old: 'Ce navigateur ne peut pas dessiner le jeu : il n’a pas WebGL 2. Essaie avec un plus récent ou un autre appareil.',
        failed: 'Quelque chose a mal tourné et le jeu s’est arrêté. Ton étagère est en sécurité.',
        lost: 'La connexion s’est interrompue. Nous réessayons.',
        elsewhere: 'Marigale est ouvert sur une autre page. Tu peux continuer ici.', again: 'Réessayer', here: 'Jouer ici' },
    es: { old: 'Este navegador no puede dibujar el juego: no tiene WebGL 2. Prueba con uno más nuevo o con otro dispositivo.',
        failed: 'Algo ha fallado y el juego se ha parado. Tu estante está a salvo.',
        lost: 'La conexión se ha cortado. Seguimos intentándolo.',
        elsewhere: 'Marigale está abierto en otra página. Puedes seguir aquí.', again: 'Reintentar', here: 'Jugar aquí' },
    it: { old: 'Questo browser non può disegnare il gioco: gli manca WebGL 2. Provane uno più recente o un altro dispositivo.',
        failed: 'Qualcosa è andato storto e il gioco si è fermato. Il tuo scaffale è al sicuro.',
        lost: 'La connessione si è interrotta. Continuiamo a provare.',
        elsewhere: 'Marigale è aperto su un’altra pagina. Puoi continuare qui.', again: 'Riprova', here: 'Gioca qui' },
};

function say(what, button = 'again', onTap = () => location.reload()) {
    const words = sayings[navigator.language.slice(0, 2)] || sayings.en;
    part('words').textContent = words[what];
    part('again').textContent = words[button];
    part('again').onclick = onTap;
    part('way').hidden = true;
    part('words').hidden = part('again').hidden = false;
    part('curtain').hidden = false;
    part('curtain').className = '';
}

// A file that the player waits for. Whatever has come of it is kept when the line breaks, and the rest then comes in
// pieces, which are files of their own.
class Cargo {
    constructor(file) {
        Object.assign(this, { file, size: 0, parts: [] });
    }
    get whole() {
        return this.size >= Module.sizes[this.file];
    }
    async load(signal, heard) {
        if (!this.size) await this.take(await request(this.file, signal), heard);
        for (await sizesCame; !this.whole;) {
            const before = this.size, piece = Math.floor(before / Module.pieceSize);
            await this.take(await request(`${this.file}.${piece}`, signal), heard);
            if (this.size === before) throw new Error(`nothing new came of ${this.file}`);
        }
    }
    async take(reply, heard) {
        let known = this.size % Module.pieceSize || 0;
        for (const reader = reply.body.getReader(); ;) {
            const { done, value } = await reader.read();
            if (done) return;
            heard();
            const fresh = value.subarray(known);
            known -= value.length - fresh.length;
            this.parts.push(fresh);
            this.size += fresh.length;
            showWay();
        }
    }
    // Leaves nothing behind.
    unpack() {
        return new Blob(this.parts.splice(0)).arrayBuffer();
    }
}
const code = new Cargo('marigale.wasm'), content = new Cargo('marigale.data');
function showWay() {
    const share = ({ file, size }) => Math.min(size / Module.sizes[file] || 0, 1);
    part('way').firstChild.style.width = `${50 * (share(code) + share(content))}%`;
}

// What `attempt` gives, unless nothing more is heard of it for a while: many a broken line never says so.
async function whileHeard(attempt, stopper = new AbortController()) {
    const longestSilence = 20000;
    let silence;
    const heard = () => {
        clearTimeout(silence);
        silence = setTimeout(() => stopper.abort(), longestSilence);
    };
    heard();
    return attempt(stopper.signal, heard).finally(() => clearTimeout(silence));
}

// Whatever `attempt` brings comes in the end. When the connection breaks off, or brings nothing for a while, that is
// said, and it is tried again: after a pause, as soon as the network is back, or when the player says so.
const waiting = new Set();
async function bring(attempt) {
    const longestPause = 30000;
    for (let pause = 2000; ; pause = Math.min(2 * pause, longestPause)) {
        const stopper = new AbortController(), anew = () => stopper.abort(anew);
        addEventListener('online', anew);  // what was on its way then never comes
        try {
            return await whileHeard(attempt, stopper);
        } catch (why) {
            if (why instanceof WebAssembly.CompileError && code.whole) throw why;
            console.info(`It did not come: ${why}`);
        } finally {
            removeEventListener('online', anew);
        }
        if (gaveWay) return new Promise(() => {});
        if (stopper.signal.reason === anew) continue;
        await new Promise(goOn => {
            waiting.add(goOn);
            say('lost', 'again', tryAgain);
            setTimeout(tryAgain, pause);
        });
    }
}
function tryAgain() {
    if (gaveWay || !waiting.size) return;
    part('way').hidden = false;
    part('words').hidden = part('again').hidden = true;
    for (const goOn of waiting) goOn();
    waiting.clear();
}
addEventListener('online', tryAgain);

async function request(file, signal, cache) {
    const reply = await fetch(file, { signal, cache });
    if (!reply.ok) throw new Error(`${file}: ${reply.status}`);
    return reply;
}

function script(src) {
    return bring(signal => new Promise((done, failed) => {
        const element = Object.assign(document.createElement('script'), { src, onload: done, onerror: failed });
        signal.onabort = () => {
            element.remove();
            failed('silence');
        };
        document.body.append(element);
    }));
}

let program, firstContent, sizesCame, gaveWay = false;  // to another page, or to none
var Module = {
    canvas: part('canvas'),
    printErr: line => console.warn(line),  // the game's log, in which errors say so themselves
    sizes: {},
    // Never the server: a link could lead the player's account elsewhere.
    arguments: [`--server=${location.origin}`, ...['profile', 'screen', 'preview']
        .filter(name => asked.has(name))
        .map(name => `--${name}=${asked.get(name)}`)],

    getPreloadedPackage: () => firstContent,
    instantiateWasm(imports, start) {
        program.then(async made => start(await WebAssembly.instantiate(made, imports), made))
            .catch(Module.onAbort);
        return {};
    },
    onReady() {
        if (gaveWay) return _pageGivesWay();
        part('curtain').className = 'opens';
        setTimeout(() => part('curtain').hidden = part('words').hidden, 500);
    },
    onAbort(why) {
        console.error(String(why));
        say('failed');
    },

    ahead: new Map(),  // files that travel, or have come, before the game can take them
    // An address that says what is in the file: a browser that has it need not ask whether it is still the same. It may
    // also have kept what a busy server said instead.
    fetchFile: file => whileHeard(async (signal, heard) => {
        const address = `content/${file}?${Module.prints.get(file)}`, parts = [];
        const reply = await request(address, signal, 'force-cache').catch(() => request(address, signal, 'reload'));
        for (const reader = reply.body.getReader(); ;) {
            const { done, value } = await reader.read();
            if (done) return new Uint8Array(await new Blob(parts).arrayBuffer());
            heard();
            parts.push(value);
        }
    }),
    placeFile(file, bytes) {
        const folder = file.slice(0, file.lastIndexOf('/'));
        FS.mkdirTree(`/content/${folder}`);
        FS.writeFile(`/content/${file}`, bytes);
    },
};
addEventListener('error', event => {
    if (event.error instanceof WebAssembly.RuntimeError || event.error instanceof WebAssembly.Exception) say('failed');
});

// The player's pages in this browser share one store, so one of them plays: the newest. Those before it fall silent,
// write nothing more, and wait until he wants to go on there.
function takeTurn() {
    const pages = new BroadcastChannel('marigale');
    pages.onmessage = () => {
        if (gaveWay) return;
        gaveWay = true;
        if (Module.calledRun) _pageGivesWay();
        say('elsewhere', 'here');
    };
    pages.postMessage('plays');
}

// The canvas goes when the device is short of memory, and mostly comes back. The game waits for it.
let untilGivenUp;
Module.canvas.addEventListener('webglcontextlost', () => untilGivenUp = setTimeout(() => say('failed'), 10000));
Module.canvas.addEventListener('webglcontextrestored', () => {
    clearTimeout(untilGivenUp);
    part('curtain').hidden = !gaveWay;
});

// While the program gets ready the network would rest: what the first screens show comes meanwhile. Then the game
// itself takes over, see page_content.js.
async function fetchAhead() {
    for (const beginning of Module.soon)
        for (const file of [...Module.later.keys()].filter(file => file.startsWith(beginning))) {
            if (Module.calledRun || gaveWay) return;
            const bytes = Module.fetchFile(file);
            Module.ahead.set(file, bytes);
            await bytes.catch(() => Module.ahead.delete(file));
        }
}

async function start() {
    const last = { rel: 'preload', as: 'script', href: 'marigale.js' };
    document.head.append(Object.assign(document.createElement('link'), last));
    sizesCame = script('size.js');
    program = bring(async (signal, heard) => {
        if (code.size) {
            await code.load(signal, heard);
            return WebAssembly.compile(await code.unpack());
        }
        // Browsers translate it while it travels, and keep the translation for the next visit.
        const reply = await request(code.file, signal), kept = code.take(reply.clone(), heard).catch(() => {});
        const made = await WebAssembly.compileStreaming(reply).finally(() => kept);
        code.parts = [];
        return made;
    });
    program.catch(Module.onAbort);
    const first = bring((signal, heard) => content.load(signal, heard));
    await Promise.all([sizesCame, ...['later.js', 'pako.min.js'].map(script), first]);
    firstContent = await content.unpack();
    program.then(fetchAhead, () => {});
    if (!gaveWay) script('marigale.js');
}
start();
// The game draws by this one. A phone takes its time to make it: here it does so while the program travels.
const drawing = { alpha: false, depth: false, stencil: true, antialias: false,
    preserveDrawingBuffer: true };  // an unchanged frame is not drawn again
if (!Module.canvas.getContext('webgl2', drawing)) {
    gaveWay = true;
    say('old');
} else if (!asked.has('screen') && !asked.has('preview')) {
    takeTurn();
}

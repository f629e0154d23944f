// The page around the game: shows how far the program has come, starts it, and says so when it cannot run.
const asked = new URLSearchParams(location.search);
const part = name => document.getElementById(name);

const sayings = {
    en: { old: 'This browser cannot draw the game: it has no WebGL 2. A newer one will, or another device.',
        failed: 'Something went wrong, and the game has stopped. Your shelf is safe.', again: 'Try again' },
    de: { old: 'Dieser Browser kann das Spiel nicht zeichnen: Ihm fehlt WebGL 2. Ein neuerer kann es, oder ein anderes Gerät.',
        failed: 'Etwas ist schiefgegangen, und das Spiel wurde angehalten. Dein Regal ist sicher.', again: 'Noch einmal' },
    fr: { old: 'Ce navigateur ne peut pas dessiner le jeu : il n’a pas WebGL 2. Essaie avec un plus récent ou un autre appareil.',
        failed: 'Quelque chose a mal tourné et le jeu s’est arrêté. Ton étagère est en sécurité.', again: 'Réessayer' },
    es: { old: 'Este navegador no puede dibujar el juego: no tiene WebGL 2. Prueba con uno más nuevo o con otro dispositivo.',
        failed: 'Algo ha fallado y el juego se ha parado. Tu estante está a salvo.', again: 'Reintentar' },
    it: { old: 'Questo browser non può disegnare il gioco: gli manca WebGL 2. Provane uno più recente o un altro dispositivo.',
        failed: 'Qualcosa è andato storto e il gioco si è fermato. Il tuo scaffale è al sicuro.', again: 'Riprova' },
};

function say(what) {
    const words = sayings[navigator.language.slice(0, 2)] || sayings.en;
    part('words').textContent = words[what];
    part('again').textContent = words.again;
    part('way').hidden = true;
    part('words').hidden = part('again').hidden = false;
    part('curtain').hidden = false;
    part('curtain').className = '';
}
part('again').onclick = () => location.reload();

// The program and its first content travel side by side.
const came = { program: 0, content: 0 };
function showWay(what, share) {
    came[what] = Math.min(share, 1);
    part('way').firstChild.style.width = `${50 * (came.program + came.content)}%`;
}

async function count(reply, size) {
    let come = 0;
    for (const reader = reply.body.getReader(); ;) {
        const { done, value } = await reader.read();
        if (done) return;
        showWay('program', (come += value.length) / size);
    }
}

var Module = {
    canvas: part('canvas'),
    // Never the server: a link could lead the player's account elsewhere.
    arguments: [`--server=${location.origin}`, ...['profile', 'screen', 'preview']
        .filter(name => asked.has(name))
        .map(name => `--${name}=${asked.get(name)}`)],

    instantiateWasm(imports, start) {
        const program = fetch('marigale.wasm');
        program.then(reply => count(reply.clone(), Module.programSize)).catch(() => {});
        WebAssembly.instantiateStreaming(program, imports)
            .then(made => start(made.instance, made.module))
            .catch(Module.onAbort);
        return {};
    },
    setStatus(text) {
        const counts = /\((\d+)\/(\d+)\)/.exec(text);
        if (counts) showWay('content', counts[1] / counts[2]);
    },
    onReady() {
        part('curtain').className = 'opens';
        setTimeout(() => part('curtain').hidden = part('words').hidden, 500);
    },
    onAbort(why) {
        console.error(String(why));
        say('failed');
    },

    placeFile(file, bytes) {
        const folder = file.slice(0, file.lastIndexOf('/'));
        FS.mkdirTree(`/content/${folder}`);
        FS.writeFile(`/content/${file}`, bytes);
    },
};
addEventListener('error', event => {
    if (event.error instanceof WebAssembly.RuntimeError || event.error instanceof WebAssembly.Exception) say('failed');
});

// One after the other.
function load(...files) {
    for (const src of files) {
        const script = Object.assign(document.createElement('script'), { src, async: false });
        script.onerror = () => say('failed');
        document.body.append(script);
    }
}
if (document.createElement('canvas').getContext('webgl2')) {
    const data = { rel: 'preload', as: 'fetch', href: 'marigale.data', crossOrigin: '' };
    document.head.append(Object.assign(document.createElement('link'), data));
    load('later.js', 'size.js', 'pako.min.js', 'marigale.js');
} else {
    say('old');
}

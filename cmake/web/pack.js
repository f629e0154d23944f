// pack.js FOLDER: packs what shrinks of a page, as it travels: NAME.br beside each NAME, unless it is there already.
const fs = require('fs'), path = require('path'), zlib = require('zlib');

const kinds = /\.(wasm|data|js|html|svg|pix|ttf|otf)$/;
// What the player waits for gets all the time it takes; the rest, a little larger, a tenth of it.
const first = /\.(wasm|data)$/, most = 11, quick = 9;

for (const name of fs.readdirSync(process.argv[2], { recursive: true }).filter(name => kinds.test(name))) {
    const file = path.join(process.argv[2], name), packed = file + '.br';
    if (fs.existsSync(packed) && fs.statSync(packed).mtimeMs >= fs.statSync(file).mtimeMs) continue;
    const bytes = fs.readFileSync(file);
    const params = {
        [zlib.constants.BROTLI_PARAM_QUALITY]: first.test(name) ? most : quick,
        [zlib.constants.BROTLI_PARAM_LGWIN]: zlib.constants.BROTLI_MAX_WINDOW_BITS,
        [zlib.constants.BROTLI_PARAM_SIZE_HINT]: bytes.length,
    };
    zlib.brotliCompress(bytes, { params }, (wrong, made) => {
        if (wrong) throw wrong;
        fs.writeFileSync(packed, made);
    });
}

// pack.js FOLDER: packs what shrinks of a page, as it travels: NAME.br beside each NAME, unless it is there already.
// Before that it cuts what the player waits for into pieces, NAME.0 and so on, for lines that break, and writes size.js.
const fs = require('fs'), path = require('path'), zlib = require('zlib');

const kinds = /\.(wasm|data|js|html|svg|pix|ttf|otf|\d+)$/;
// What the player waits for gets all the time it takes; the rest, a little larger, a tenth of it.
const first = /\.(wasm|data)$/, most = 11, quick = 9;

const folder = process.argv[2], pieceSize = 1 << 19, sizes = {};
for (const name of fs.readdirSync(folder).filter(name => /\.\d+(\.br)?$/.test(name))) fs.unlinkSync(path.join(folder, name));
for (const name of fs.readdirSync(folder).filter(name => first.test(name))) {
    const file = path.join(folder, name), bytes = fs.readFileSync(file);
    sizes[name] = bytes.length;
    for (let at = 0; at < bytes.length; at += pieceSize)
        fs.writeFileSync(`${file}.${at / pieceSize}`, bytes.subarray(at, at + pieceSize));
}
fs.writeFileSync(path.join(folder, 'size.js'), `Module.sizes = ${JSON.stringify(sizes)}; Module.pieceSize = ${pieceSize};`);

for (const name of fs.readdirSync(folder, { recursive: true }).filter(name => kinds.test(name))) {
    const file = path.join(folder, name), packed = file + '.br';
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

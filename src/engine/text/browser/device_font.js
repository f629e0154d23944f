// Characters as the browser draws them, with whatever fonts the device has.
mergeInto(LibraryManager.library, {
    $penFor: function (side, em) {
        const pen = Module.pen = Module.pen || document.createElement('canvas').getContext('2d', { willReadFrequently: true });
        if (pen.canvas.width !== side) pen.canvas.width = pen.canvas.height = side;
        pen.font = `bold ${em}px sans-serif`;
        return pen;
    },
    characterWidth__deps: ['$penFor'],
    characterWidth: function (code, side, em) {
        return penFor(side, em).measureText(String.fromCodePoint(code)).width / em;
    },
    // How much ink each pixel of a square has. The pen stands at the given place.
    drawCharacter__deps: ['$penFor'],
    drawCharacter: function (code, side, em, x, y, ink) {
        const pen = penFor(side, em);
        pen.clearRect(0, 0, side, side);
        pen.fillText(String.fromCodePoint(code), x, y);
        const pixels = pen.getImageData(0, 0, side, side).data;
        for (let i = 0; i < side * side; ++i) HEAPU8[ink + i] = pixels[4 * i + 3];
    },
});

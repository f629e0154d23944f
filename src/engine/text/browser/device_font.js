// Text as the browser draws it, with whatever fonts the device has.
mergeInto(LibraryManager.library, {
    $penFor: function (em, width, height) {
        const pen = Module.pen = Module.pen || document.createElement('canvas').getContext('2d', { willReadFrequently: true });
        if (pen.canvas.width < width) pen.canvas.width = width;
        if (pen.canvas.height < height) pen.canvas.height = height;
        pen.clearRect(0, 0, width, height);
        pen.font = 'bold ' + em + 'px sans-serif';
        return pen;
    },
    textWidth__deps: ['$penFor'],
    textWidth: function (text, em) {
        return penFor(em, 1, 1).measureText(UTF8ToString(text)).width;
    },
    // How much ink each pixel has. The pen begins at the given place.
    drawText__deps: ['$penFor'],
    drawText: function (text, em, x, y, width, height, ink) {
        const pen = penFor(em, width, height);
        pen.fillText(UTF8ToString(text), x, y);
        const pixels = pen.getImageData(0, 0, width, height).data;
        for (let i = 0; i < width * height; ++i) HEAPU8[ink + i] = pixels[4 * i + 3];
    },
    // As large as the square allows. False when the browser has it in the pen's black alone: then it is a letter.
    drawPicture__deps: ['$penFor'],
    drawPicture: function (text, side, pixels) {
        const character = UTF8ToString(text), width = penFor(side, side, side).measureText(character).width;
        const pen = penFor(Math.floor(side * Math.min(1, side / width)), side, side), box = pen.measureText(character);
        pen.fillText(character, (side - box.width) / 2,
            (side + box.actualBoundingBoxAscent - box.actualBoundingBoxDescent) / 2);
        const drawn = pen.getImageData(0, 0, side, side).data;
        HEAPU8.set(drawn, pixels);
        return drawn.some((value, at) => at % 4 < 3 && value > 60);
    },
});

// Text as the browser draws it, with whatever fonts the device has: see device_pen.hpp.
mergeInto(LibraryManager.library, {
    $penFor: function (em, width, height) {
        const pen = Module.pen = Module.pen || document.createElement('canvas').getContext('2d', { willReadFrequently: true });
        if (pen.canvas.width < width) pen.canvas.width = width;
        if (pen.canvas.height < height) pen.canvas.height = height;
        pen.clearRect(0, 0, width, height);
        pen.font = 'bold ' + em + 'px sans-serif';
        return pen;
    },
    measureText__deps: ['$penFor'],
    measureText: function (text, em, measures) {
        const box = penFor(em, 1, 1).measureText(UTF8ToString(text));
        HEAPF32.set([box.width, box.actualBoundingBoxAscent, box.actualBoundingBoxDescent], measures >> 2);
        return true;  // where it has no font, it draws an empty box
    },
    drawText__deps: ['$penFor'],
    drawText: function (text, em, x, baseline, width, height, pixels) {
        const pen = penFor(em, width, height);
        pen.fillText(UTF8ToString(text), x, baseline);
        HEAPU8.set(pen.getImageData(0, 0, width, height).data, pixels);
    },
});

// The program travels without the names of its functions: build/web/functions.txt says which is number 112.
mergeInto(LibraryManager.library, {
    callStackText__deps: ['$giveBytes'],
    callStackText: function (size) {
        const numbers = [...new Error().stack.matchAll(/wasm-function\[(\d+)\]/g)].map(call => 'function ' + call[1]);
        return giveBytes(new TextEncoder().encode(numbers.join('\n')), size);
    },
});

// "at ModalShop::build (…)", or the number of the function when the program travels without their names.
mergeInto(LibraryManager.library, {
    callStackText__deps: ['$giveBytes'],
    callStackText: function (size) {
        return giveBytes(new TextEncoder().encode(new Error().stack), size);
    },
});

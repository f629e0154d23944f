// What main.cpp asks of the page.
mergeInto(LibraryManager.library, {
    pageAddress__deps: ['$stringToNewUTF8'],
    pageAddress: function () {
        return stringToNewUTF8(location.href);
    },
    pageLanguage__deps: ['$stringToNewUTF8'],
    pageLanguage: function () {
        return stringToNewUTF8(navigator.language);
    },
    // The game draws itself now.
    pageIsReady: function () {
        if (Module.onReady) Module.onReady();
        Module.onReady = null;
    },
    pageBeginsAgain: function () {
        Module.typed.blur();  // nobody is asked about his words
        location.reload();
    },
});

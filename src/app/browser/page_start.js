// What main.cpp asks of the page.
mergeInto(LibraryManager.library, {
    pageAddress: function () {
        return allocateUTF8(location.href);
    },
    pageLanguage: function () {
        return allocateUTF8(navigator.language);
    },
    // The game draws itself now.
    pageIsReady: function () {
        if (Module.onReady) Module.onReady();
        Module.onReady = null;
    },
    pageBeginsAgain: function () {
        location.reload();
    },
});

// What page_services.cpp asks of the browser.
mergeInto(LibraryManager.library, {
    browserOpens: function (address) {
        const url = new URL(UTF8ToString(address));
        if (/^https?:$/.test(url.protocol)) window.open(url, '_blank', 'noopener');
        else if (url.protocol === 'mailto:') location.href = url;
    },

    // Browsers take it back from a hidden page, and some give it only to one that was touched: so it is asked for again.
    $stayAwake: function () {
        if (!Module.staysAwake || Module.awake || document.hidden || !navigator.wakeLock) return;
        const over = () => Module.awake = null;
        Module.awake = navigator.wakeLock.request('screen');
        Module.awake.then(lock => lock.onrelease = over, over);
    },
    browserStaysAwake__deps: ['$stayAwake'],
    browserStaysAwake: function (stays) {
        Module.staysAwake = stays;
        if (stays) stayAwake();
        else if (Module.awake) Module.awake.then(lock => lock.release(), () => {});
    },

    // The places behind this one learn it when the page goes back to them.
    browserForgets: function (parameter) {
        const url = new URL(location.href);
        url.searchParams.delete(UTF8ToString(parameter));
        history.replaceState(history.state, '', Module.address = url.href);
    },

    $copyText: function (text) {
        if (navigator.clipboard) navigator.clipboard.writeText(text).catch(why => console.info(`Not copied: ${why}`));
    },
    browserCopies__deps: ['$copyText'],
    browserCopies: function (text) {
        copyText(UTF8ToString(text));
    },
    browserPastes__deps: ['$withText'],
    browserPastes: function (id) {
        const text = navigator.clipboard ? navigator.clipboard.readText() : Promise.resolve('');
        text.catch(() => '').then(text => withText(text, at => _pagePasted(id, at)));
    },

    // Browsers that can't share leave the text in the clipboard, and the picture among the downloads.
    browserShares__deps: ['$copyText'],
    browserShares: function (text, address, picture, size) {
        const what = { text: UTF8ToString(text) }, link = UTF8ToString(address);
        if (link) what.url = link;
        if (size) what.files = [new File([HEAPU8.slice(picture, picture + size)], 'marigale.png', { type: 'image/png' })];
        if (navigator.canShare && navigator.canShare(what)) return void navigator.share(what).catch(() => {});
        if (!size) return copyText([what.text, link].filter(Boolean).join(' '));
        const file = URL.createObjectURL(what.files[0]);
        Object.assign(document.createElement('a'), { href: file, download: 'marigale.png' }).click();
        setTimeout(() => URL.revokeObjectURL(file), 60000);
    },

    browserPicks__deps: ['$readPicture', '$handOver'],
    browserPicks: function (id) {
        const chooser = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' });
        chooser.addEventListener('cancel', () => _pagePicked(id, 0, 0, 0));
        chooser.addEventListener('change', async () => {
            const picture = chooser.files[0] && await readPicture(chooser.files[0]);
            if (picture) _pagePicked(id, handOver(picture.data), picture.width, picture.height);
            else _pagePicked(id, 0, 0, 0);
        });
        chooser.click();
    },
});

// Tells page_input.cpp what happens on the page.
mergeInto(LibraryManager.library, {
    pageListen: function () {
        const canvas = Module.canvas, mouse = -1;
        const [began, moved, , ended, cancelled] = [0, 1, 2, 3, 4];
        const place = event => [event.clientX / canvas.clientWidth, event.clientY / canvas.clientHeight];
        const finger = event => event.pointerType === 'mouse' ? mouse : event.pointerId;
        const withText = (text, call) => {
            const at = allocateUTF8(text);
            call(at);
            _free(at);
        };

        canvas.addEventListener('pointerdown', event => {
            if (event.button !== 0) return;
            canvas.setPointerCapture(event.pointerId);
            _pageTouch(finger(event), began, ...place(event));
        });
        canvas.addEventListener('pointermove', event => {
            if (event.buttons & 1) _pageTouch(finger(event), moved, ...place(event));
            else if (finger(event) === mouse) _pageHover(...place(event));
        });
        canvas.addEventListener('pointerup', event => {
            if (event.button === 0) _pageTouch(finger(event), ended, ...place(event));
        });
        canvas.addEventListener('pointercancel', event => _pageTouch(finger(event), cancelled, ...place(event)));
        canvas.addEventListener('contextmenu', event => event.preventDefault());
        canvas.addEventListener('wheel', event => {
            const notch = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 3 : 100;
            _pageWheel(...place(event), -event.deltaX / notch, -event.deltaY / notch);
            event.preventDefault();
        }, { passive: false });

        const key = (event, down) => {
            const command = event.ctrlKey || event.metaKey;
            withText(event.key, name => _pageKey(name, down, command));
            if (down && event.key.length === 1 && !command) withText(event.key, text => _pageText(text));
            if (!command && !/^F\d+$/.test(event.key)) event.preventDefault();
        };
        addEventListener('keydown', event => key(event, true));
        addEventListener('keyup', event => key(event, false));

        const resize = () => {
            canvas.width = Math.round(canvas.clientWidth * devicePixelRatio);
            canvas.height = Math.round(canvas.clientHeight * devicePixelRatio);
        };
        resize();
        new ResizeObserver(() => {
            resize();
            _pageResized();
        }).observe(canvas);
        addEventListener('focus', () => _pageFocused(true));
        addEventListener('blur', () => _pageFocused(false));
        document.addEventListener('visibilitychange', () => _pageShows(!document.hidden));
        addEventListener('pagehide', () => _pageLeft());
    },
});

// Tells page_input.cpp what happens on the page. (Emscripten's packer takes `const [a, b] = list` for unused.)
mergeInto(LibraryManager.library, {
    // Lends the game a copy of a text for the length of a call.
    $withText__deps: ['$stringToNewUTF8'],
    $withText: function (text, call) {
        const at = stringToNewUTF8(text);
        call(at);
        _free(at);
    },

    // The canvas gets as many pixels as its place on the screen has, up to where more of them no longer show. False
    // when it had others.
    pageFits: function () {
        const canvas = Module.canvas, width = canvas.clientWidth, height = canvas.clientHeight;
        const mostRows = 1440, scale = Math.min(devicePixelRatio, mostRows / Math.max(1, Math.min(width, height)));
        const across = Math.max(1, Math.round(width * scale)), up = Math.max(1, Math.round(height * scale));
        if (canvas.width === across && canvas.height === up) return true;
        canvas.width = across;
        canvas.height = up;
        return false;
    },
    // Of the canvas's pixels to the page's.
    pageScale: function () {
        return Module.canvas.width / Math.max(1, Module.canvas.clientWidth);
    },
    // What notches and round corners hide at an edge, in the page's pixels.
    pageInset: function (side) {
        return parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--' + UTF8ToString(side))) || 0;
    },
    $hasFingers: function () {
        return matchMedia('(pointer: coarse)').matches;
    },
    pageHasFingers__deps: ['$hasFingers'],
    pageHasFingers: function () {
        return hasFingers();
    },

    pageListen__deps: ['$withText', '$hasFingers', '$listenToTyping', '$wakeSound', '$stayAwake'],
    pageListen: function () {
        const canvas = Module.canvas, mouse = -1;
        const began = 0, moved = 1, ended = 3, cancelled = 4;
        const placeIn = (box, event) => [(event.clientX - box.left) / box.width, (event.clientY - box.top) / box.height];
        const place = event => placeIn(canvas.getBoundingClientRect(), event);
        const finger = event => event.pointerType === 'mouse' ? mouse : event.pointerId;
        // Each finger with the canvas's place when it came down: a keyboard that closes under it moves the canvas.
        const fingers = new Map();
        const touch = (phase, event) => _pageTouch(finger(event), phase, ...placeIn(fingers.get(event.pointerId), event));
        const lift = (phase, event) => {
            if (fingers.has(event.pointerId)) touch(phase, event);
            fingers.delete(event.pointerId);
        };

        // A phone's browser and its bars leave the screen to the game, once: who calls them back wants them.
        const takeScreen = () => {
            const page = document.documentElement;
            if (Module.hadScreen || !hasFingers() || !page.requestFullscreen) return;
            Module.hadScreen = true;
            page.requestFullscreen({ navigationUI: 'hide' })
                .then(() => screen.orientation.lock('landscape')).catch(() => {});
        };

        // The browser's Back is this platform's back key while there is something to close. For that the page stands some
        // places ahead of where it was opened. They are made while the player touches it: browsers skip all others.
        const reserve = 4, placesIn = state => Number(state) || 0;
        let ahead = placesIn(history.state);
        const stepAhead = () => {
            while (ahead < reserve) history.pushState(++ahead, '', Module.address);
        };
        addEventListener('popstate', ({ state }) => {
            const back = placesIn(state) < ahead;
            ahead = placesIn(state);
            if (Module.address) history.replaceState(state, '', Module.address);
            if (!back) return;
            if (!_pageGoesBack()) history.go(-ahead || -1);
            else if (!ahead) stepAhead();
        });

        // Not before the browser takes it for the player's wish: sound would be refused.
        const act = () => {
            if (navigator.userActivation && !navigator.userActivation.hasBeenActive) return;
            stepAhead();
            _pageActs();
            wakeSound();
            stayAwake();
        };

        // While another button of a mouse is down, the left one only tells of itself by movements.
        const follow = event => {
            if (event.button === 0 && event.buttons & 1) {
                canvas.setPointerCapture(event.pointerId);
                fingers.set(event.pointerId, canvas.getBoundingClientRect());
                touch(began, event);
                act();
            } else if (event.button === 0) {
                lift(ended, event);
                act();
                if (event.pointerType === 'touch') takeScreen();
            } else if (!(event.buttons & 1)) {
                lift(cancelled, event);  // it was let go where nobody heard of it
                if (finger(event) === mouse) _pageHover(...place(event));
            } else if (fingers.has(event.pointerId)) touch(moved, event);
        };
        for (const kind of ['pointerdown', 'pointermove', 'pointerup']) canvas.addEventListener(kind, follow);
        canvas.addEventListener('pointercancel', event => lift(cancelled, event));
        canvas.addEventListener('mousedown', event => event.preventDefault());  // it would take the keyboard away
        canvas.addEventListener('contextmenu', event => event.preventDefault());
        canvas.addEventListener('wheel', event => {
            const notch = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 3 : 100;
            _pageWheel(...place(event), event.deltaX / notch, -event.deltaY / notch);
            event.preventDefault();
        }, { passive: false });

        // What is typed into a field reaches the game by that: see page_typing.js.
        const forTheGame = /^(Escape|Tab|Shift|ArrowUp|ArrowDown|Home|End)$/;
        const key = (event, down) => {
            const types = document.activeElement === Module.typed, command = event.ctrlKey || event.metaKey;
            if (types && down && (event.isComposing || command || !forTheGame.test(event.key))) return;
            withText(event.key, name => _pageKey(name, down, command));
            if (down && event.key.length === 1 && !command) withText(event.key, text => _pageText(text));
            if (!command && !/^(F\d+|Shift)$/.test(event.key)) event.preventDefault();
            if (down && !event.repeat) act();
        };
        addEventListener('keydown', event => key(event, true));
        addEventListener('keyup', event => key(event, false));
        listenToTyping();

        addEventListener('focus', () => _pageFocused(true));
        addEventListener('blur', () => _pageFocused(false));
        document.addEventListener('visibilitychange', () => {
            _pageShows(!document.hidden);
            stayAwake();
        });
        addEventListener('pagehide', () => {
            Module.typed.blur();
            _pageLeft();
        });
        addEventListener('pageshow', event => event.persisted && location.reload());  // the game has ended
    },
});

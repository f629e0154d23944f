// The game draws its input fields itself. While one of them has the cursor, an unseen one of the page holds the same
// text, so that the device's own keyboard, corrections, input methods and clipboard work on it.
mergeInto(LibraryManager.library, {
    // Out of the keyboard's way.
    $showAboveKeyboard: function () {
        const canvas = Module.canvas, shown = visualViewport ? visualViewport.height : innerHeight;
        const hidden = document.activeElement === Module.typed ? Module.typedEnd * canvas.clientHeight - shown : 0;
        canvas.style.transform = hidden > 0 ? `translateY(${-Math.ceil(hidden)}px)` : '';
    },

    // `end` is the field's lower edge, from 0 to 1 of the canvas.
    pageTypes__deps: ['$showAboveKeyboard'],
    pageTypes: function (text, anchor, caret, enter, digits, end) {
        const typed = Module.typed, value = UTF8ToString(text);
        typed.inputMode = digits ? 'numeric' : 'text';
        typed.enterKeyHint = UTF8ToString(enter);
        Module.typesLines = typed.enterKeyHint === 'enter';
        Module.typedEnd = end;
        typed.focus({ preventScroll: true });  // also again: a phone may have refused its keyboard before a tap
        if (!Module.composes || !value) {  // a line that was sent is gone, though the keyboard may still be at its last word
            if (typed.value !== value) typed.value = value;
            typed.setSelectionRange(Math.min(anchor, caret), Math.max(anchor, caret),
                caret < anchor ? 'backward' : 'forward');
        }
        showAboveKeyboard();
    },
    pageTypesNoMore__deps: ['$showAboveKeyboard'],
    pageTypesNoMore: function () {
        Module.typed.blur();
        showAboveKeyboard();
    },

    $listenToTyping__deps: ['$withText', '$showAboveKeyboard'],
    $listenToTyping: function () {
        const typed = Module.typed = document.getElementById('typed');
        const tell = () => {
            if (document.activeElement !== typed) return;
            const start = typed.selectionStart, end = typed.selectionEnd;
            const back = typed.selectionDirection === 'backward';
            withText(typed.value, text => _pageTyped(text, back ? end : start, back ? start : end));
        };
        typed.addEventListener('input', tell);
        document.addEventListener('selectionchange', tell);
        typed.addEventListener('compositionstart', () => Module.composes = true);
        typed.addEventListener('compositionend', () => {
            Module.composes = false;
            tell();
        });
        typed.addEventListener('beforeinput', event => {
            if (event.inputType !== 'insertLineBreak' || Module.typesLines) return;
            event.preventDefault();
            withText('Enter', name => _pageKey(name, true, false));
            withText('Enter', name => _pageKey(name, false, false));
            _pageActs();
        });
        typed.addEventListener('blur', () => document.hasFocus() && _pageTypingLeft());
        // Who closes the page in the middle of a line, or loads it anew, is asked first.
        addEventListener('beforeunload', event => {
            if (document.activeElement === typed && typed.value) event.preventDefault();
        });

        // A phone's keyboard that is put away ends the typing, though the page's field keeps the cursor.
        let lowest = Infinity;
        if (!window.visualViewport) return;
        visualViewport.addEventListener('resize', () => {
            const height = visualViewport.height, keyboard = 120;
            if (document.activeElement !== typed) lowest = Infinity;
            else if (height > lowest + keyboard) typed.blur();
            else lowest = Math.min(lowest, height);
            showAboveKeyboard();
        });
    },
});

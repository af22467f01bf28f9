/** The function in the dialog that passes a message on to the back end. */
export const BINDING = 'tellBackEnd';

/** The printers that only save a PDF file. The browser has the first one on all systems, and Windows the second. */
export const PDF_PRINTERS: readonly string[] = ['Save as PDF', 'Microsoft Print to PDF'];

/**
 * Runs in the browser's print dialog. The dialog asks the browser for everything by calling `chrome.send` with a name, such as
 * "doPrint". The browser responds through `cr.webUIResponse`, and lists the printers through `cr.webUIListenerCallback`.
 *
 * The browser updates itself, so a newer dialog may send other data. An error in this script must never stop a print. `attempt`
 * catches it, and the dialog then gets the browser's own data.
 */
export const PRINT_DIALOG_SCRIPT = `{
  const tell = (name, details) => ${BINDING}(JSON.stringify({ name, details }));
  const attempt = (action, fallback) => {
    try {
      return action();
    } catch {
      try {
        tell('failed');
      } catch {}
      return fallback;
    }
  };

  const isA4 = size => Math.abs(size.width_microns - 210000) < 3000 && Math.abs(size.height_microns - 297000) < 3000;
  const changes = {
    getInitialSettings(settings) {
      // The browser's flag "--force-app-mode" hides "Save as PDF" and the link to the system's dialog. This shows them again.
      settings.isInAppKioskMode = false;
      if (!settings.serializedAppStateStr) return;
      // Forgets the choice of a PDF file or of another paper size, which was meant for one document.
      const chosen = JSON.parse(settings.serializedAppStateStr);
      chosen.recentDestinations = chosen.recentDestinations?.filter(({ id }) => !${JSON.stringify(PDF_PRINTERS)}.includes(id));
      if (chosen.mediaSize && !isA4(chosen.mediaSize)) delete chosen.mediaSize;
      settings.serializedAppStateStr = JSON.stringify(chosen);
    },
    getPrinterCapabilities({ capabilities }) {
      const sizes = capabilities?.printer?.media_size?.option ?? [];
      // A printer can have several kinds of A4, such as one without margins.
      const a4 = sizes.find(size => size.is_default && isA4(size)) ?? sizes.find(isA4);
      if (a4) for (const size of sizes) size.is_default = size === a4;
    },
  };
  const changeResponses = () => {
    const { webUIResponse, webUIListenerCallback } = cr;
    cr.webUIResponse = (id, isDone, response, ...others) => {
      const changed = attempt(() => {
        const name = id.split('_')[0];
        if (!isDone) tell(name + ' refused');
        if (!isDone || !Object.hasOwn(changes, name)) return response;
        const copy = structuredClone(response);
        changes[name](copy);
        return copy;
      }, response);
      return webUIResponse(id, isDone, changed, ...others);
    };
    cr.webUIListenerCallback = (name, ...details) => {
      attempt(() => name === 'printers-added' && tell(name, details));
      return webUIListenerCallback(name, ...details);
    };
  };

  const { send } = chrome;
  chrome.send = (name, ...others) => {
    attempt(() => {
      tell(name, name === 'doPrint' ? others[0] : undefined);
      if (name === 'getInitialSettings') changeResponses();
    });
    return send.call(chrome, name, ...others);
  };

  // People who type without looking may still be typing when the dialog opens. The dialog has no use for letters, digits and arrow
  // keys outside its fields. The next Space or Enter would then print by accident.
  let ignoredAt = -Infinity;
  // The back end sends this event if the user was still typing on the page when the dialog opened.
  addEventListener('keysignored', event => {
    ignoredAt = event.timeStamp;
  });
  addEventListener('keydown', event => attempt(() => {
    const { key, timeStamp } = event;
    const hasModifier = event.ctrlKey || event.altKey || event.metaKey;
    // Refreshing the dialog would close the application's window.
    if (key === 'F5' || key === 'BrowserRefresh' || (hasModifier && event.code === 'KeyR')) event.preventDefault();
    if (key === ' ' || key === 'Enter') {
      if (timeStamp - ignoredAt > 2000) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    } else {
      // The application's own shortcuts, such as Ctrl+L to lock the window, don't work in the dialog.
      const isShortcut = event.ctrlKey && !event.altKey && ['KeyG', 'KeyK', 'KeyL', 'KeyN'].includes(event.code);
      const isTyped = !hasModifier && (key.length === 1 || key.startsWith('Arrow'));
      const isInControl = event.composedPath().some(({ localName }) => ['input', 'select', 'dialog'].includes(localName));
      if (event.repeat || !(isShortcut || (isTyped && !isInControl))) return;
      ignoredAt = timeStamp;
    }
    tell('keyIgnored');
  }), true);
}`;

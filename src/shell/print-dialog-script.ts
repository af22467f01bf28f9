/** The function in the dialog that passes a message on to the back end. */
export const BINDING = 'tellBackEnd';

/** The printers that only save a PDF file. The browser has the first one on all systems, and Windows the second. */
export const PDF_PRINTERS: readonly string[] = ['Save as PDF', 'Microsoft Print to PDF'];

/**
 * On Linux, the browser requests two lists of printers for its first print. It waits for the second list, but looks the printer up in
 * the first. If the first list arrives later, the browser drops the document and reports that it was printed. So this part of the
 * script first sends a print without a printer, which prints nothing but loads the lists. The dialog shows "Printing…" meanwhile.
 */
const LOAD_PRINTERS_FIRST = `
  const loadPrinters = ticket => new Promise(resolve => {
    const { webUIResponse } = cr;
    cr.webUIResponse = (id, isDone, ...others) => {
      if (id !== 'loadPrinters') return webUIResponse(id, isDone, ...others);
      // The browser responds when it has the second list. The first one arrives soon after.
      setTimeout(resolve, 500, isDone);
    };
    // A newer browser may not respond to a print without a printer.
    setTimeout(async () => {
      // While the browser waits for the print service, it can't do anything else, and would refuse the real print. It only answers
      // this query afterwards.
      try {
        await navigator.permissions.query({ name: 'notifications' });
      } catch {}
      setTimeout(resolve, 1000, false);
    }, 4000);
    send.call(chrome, 'doPrint', ['loadPrinters', JSON.stringify({ ...ticket, deviceName: '' })]);
  });
  let isClosed = false;
  chrome.send = (name, ...others) => {
    // A hidden dialog would close after the print without a printer, and the document would be lost.
    if (name === 'hidePreview') return;
    if (name === 'dialogClose') isClosed = true;
    const loading = name === 'doPrint' && attempt(() => {
      const ticket = JSON.parse(others[0][1]);
      // A newer browser may name the printer in another field. The first print would then have a printer, and the document would be
      // printed twice.
      const isForPrinter = ticket.deviceName && !${JSON.stringify(PDF_PRINTERS)}.includes(ticket.deviceName);
      return isForPrinter && loadPrinters(ticket);
    });
    if (!loading) return sendAndTell(name, ...others);
    loading.catch(() => false).then(isLoaded => {
      if (isClosed) return;
      // The browser may still lose the document, so the user is asked whether it was printed.
      if (!isLoaded) attempt(() => tell('failed'));
      sendAndTell(name, ...others);
    });
  };`;

/**
 * Returns the script that runs in the browser's print dialog. The dialog asks the browser for everything by calling `chrome.send`
 * with a name, such as "doPrint". The browser responds through `cr.webUIResponse`, and lists the printers through
 * `cr.webUIListenerCallback`.
 *
 * The browser updates itself, so a newer dialog may send other data. An error in this script must never stop a print. `attempt`
 * catches it, and the dialog then gets the browser's own data.
 *
 * The script's value shows whether the dialog was still loading, so that the script hears everything.
 */
export const buildPrintDialogScript = (loadsPrinters: boolean): string => `{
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
  const sendAndTell = (name, ...others) => {
    attempt(() => {
      tell(name, name === 'doPrint' ? others[0] : undefined);
      if (name === 'getInitialSettings') changeResponses();
    });
    return send.call(chrome, name, ...others);
  };
  chrome.send = sendAndTell;
  ${loadsPrinters ? LOAD_PRINTERS_FIRST : ''}

  // People who type without looking may still be typing when the dialog opens. The dialog has no use for letters, digits and arrow
  // keys outside its fields. The next Space or Enter would then print by accident.
  let ignoredAt = -Infinity;
  // The back end sends this event if the user was still typing on the page when the dialog opened.
  addEventListener('keysignored', event => {
    ignoredAt = event.timeStamp;
  });
  // Ctrl+L locks the application.
  const isLockKey = ({ code, ctrlKey, altKey, shiftKey, metaKey }) =>
    code === 'KeyL' && ctrlKey && !altKey && !shiftKey && !metaKey;
  // After a click on the preview, the preview receives the keys, and passes them on in messages.
  addEventListener('message', ({ data }) => attempt(() => data?.keyEvent && isLockKey(data.keyEvent) && tell('lockKey')));
  addEventListener('keydown', event => attempt(() => {
    const { key, timeStamp } = event;
    const hasModifier = event.ctrlKey || event.altKey || event.metaKey;
    // Refreshing the dialog would close the application's window.
    if (key === 'F5' || key === 'BrowserRefresh' || (hasModifier && event.code === 'KeyR')) event.preventDefault();
    if (isLockKey(event)) return tell('lockKey');
    if (key === ' ' || key === 'Enter') {
      if (timeStamp - ignoredAt > 2000) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    } else {
      // The application's other shortcuts, such as Ctrl+K for its search, don't work in the dialog.
      const isShortcut = event.ctrlKey && !event.altKey && ['KeyG', 'KeyK', 'KeyN'].includes(event.code);
      const isTyped = !hasModifier && (key.length === 1 || key.startsWith('Arrow'));
      const isInControl = event.composedPath().some(({ localName }) => ['input', 'select', 'dialog'].includes(localName));
      if (event.repeat || !(isShortcut || (isTyped && !isInControl))) return;
      ignoredAt = timeStamp;
    }
    tell('keyIgnored');
  }), true);
  document.readyState;
}`;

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

  const changes = {
    getInitialSettings(settings) {
      // The browser's flag "--force-app-mode" hides "Save as PDF" and the link to the system's dialog. This shows them again.
      settings.isInAppKioskMode = false;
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
  addEventListener('keysignored', event => {
    ignoredAt = event.timeStamp;
  });
  addEventListener('keydown', event => attempt(() => {
    const { key, timeStamp } = event;
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    if (key === ' ' || key === 'Enter') {
      if (timeStamp - ignoredAt > 2000) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    } else {
      const isTyped = key.length === 1 || key.startsWith('Arrow');
      const hasUse = event.composedPath().some(({ localName }) => ['input', 'select', 'dialog'].includes(localName));
      if (!isTyped || hasUse || event.repeat) return;
      ignoredAt = timeStamp;
    }
    tell('keyIgnored');
  }), true);
}`;

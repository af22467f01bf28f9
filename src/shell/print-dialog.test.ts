import { PassThrough } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { createContext, runInContext } from 'node:vm';
import { expect, it, vi } from 'vitest';
import { Connection, Session } from './connection.ts';
import { PrintDialog } from './print-dialog.ts';

/** The time at which the simulated browser dispatches events, in ms since the dialog was loaded. */
const DISPATCHED_AT = 6000;

/**
 * Opens a print dialog in a simulated browser, which runs the scripts that `PrintDialog` sends. `own` contains the
 * browser's original functions, and `page` the versions that the scripts have changed. `missing` names what this browser lacks.
 */
async function openDialog(...missing: readonly string[]) {
  const [toBrowser, fromBrowser] = [new PassThrough({ encoding: 'utf8' }), new PassThrough()];
  const emit = (method: string, params = {}) => fromBrowser.write(`${JSON.stringify({ method, params })}\0`);
  const own = { send: vi.fn(), webUIResponse: vi.fn(), webUIListenerCallback: vi.fn() };
  const page = {
    chrome: { ...own },
    cr: { ...own },
    structuredClone,
    tellBackEnd: (payload: string) => emit('Runtime.bindingCalled', { payload }),
    listeners: {} as Record<string, (event: object) => void>,
    addEventListener(type: string, listener: (event: object) => void) {
      page.listeners[type] = listener;
    },
    Event,
    dispatchEvent: ({ type }: Event) => page.listeners[type]?.({ timeStamp: DISPATCHED_AT }),
  };
  const context = createContext(Object.fromEntries(Object.entries(page).filter(([name]) => !missing.includes(name))));
  toBrowser.on('data', (text: string) => {
    for (const message of text.split('\0').filter(Boolean)) {
      const { method, params } = JSON.parse(message);
      try {
        if (method === 'Runtime.evaluate') runInContext(params.expression, context);
      } catch {} // a real browser also goes on after an error
    }
  });
  const dialog = new PrintDialog(new Session(new Connection(toBrowser, fromBrowser)), 'frame');
  emit('Runtime.executionContextCreated', { context: { id: 1, auxData: { frameId: 'frame' } } });
  await nextTurn();
  return {
    own,
    page,
    dialog,
    async close() {
      emit('Page.domContentEventFired');
      await nextTurn();
      dialog.onClosed();
      return dialog.ending;
    },
  };
}

const READY = { 'printer-state': '3', 'printer-is-accepting-jobs': 'true' };
const PRINT_SETTINGS = { deviceName: 'LabPrinter', showSystemDialog: false };

/** What the dialog and the browser tell each other before the user can print. */
function load({ chrome, cr }: Awaited<ReturnType<typeof openDialog>>['page'], printerOptions: object | undefined = READY) {
  chrome.send('getInitialSettings', ['getInitialSettings_1']);
  cr.webUIResponse('getInitialSettings_1', true, { serializedAppStateStr: '' });
  cr.webUIListenerCallback('printers-added', 2, [{ deviceName: 'LabPrinter', printerOptions }]);
}

it.each([
  ['on a ready printer', 'printed', READY, PRINT_SETTINGS],
  ['on Windows, where printers have no state', 'printed', {}, PRINT_SETTINGS],
  ['on a paused printer', 'unclear', { ...READY, 'printer-state': '5' }, PRINT_SETTINGS],
  ['on a printer that rejects documents', 'unclear', { ...READY, 'printer-is-accepting-jobs': 'false' }, PRINT_SETTINGS],
  ['to a PDF file', 'unclear', READY, { deviceName: 'Save as PDF' }],
  ['with the system’s dialog of Windows', 'unclear', READY, { ...PRINT_SETTINGS, showSystemDialog: true }],
  ['with the PDF viewer of macOS', 'unclear', READY, { ...PRINT_SETTINGS, OpenPDFInPreview: true }],
])('a document that is printed %s counts as %s', async (_, ending, printerOptions, ticket) => {
  const { page, close } = await openDialog();
  load(page, printerOptions);
  page.chrome.send('doPrint', ['doPrint_2', JSON.stringify(ticket)]);
  expect(await close()).toBe(ending);
});

it('a dialog that closes without printing counts as cancelled, also if the printer refused the document before', async () => {
  const { page, close } = await openDialog();
  load(page);
  page.chrome.send('doPrint', ['doPrint_2', JSON.stringify(PRINT_SETTINGS)]);
  page.cr.webUIResponse('doPrint_2', false, 'FAILED');
  expect(await close()).toBe('cancelled');
});

it('a dialog that closes before it has loaded counts as cancelled', async () => {
  const { dialog } = await openDialog();
  dialog.onClosed();
  expect(await dialog.ending).toBe('cancelled');
});

const LOADED = { serializedAppStateStr: '' };
const PRINTERS: unknown = [{ deviceName: 'LabPrinter' }];
const PRINTED: unknown = JSON.stringify(PRINT_SETTINGS);
it.each([
  ['has no function for requests', ['chrome'], LOADED, PRINTERS, PRINTED],
  ['has no function for responses', ['cr'], LOADED, PRINTERS, PRINTED],
  ['can’t reach the back end', ['tellBackEnd'], LOADED, PRINTERS, PRINTED],
  ['gets no settings', [], null, PRINTERS, PRINTED],
  ['stores its settings in another format', [], { serializedAppStateStr: 'version=3' }, PRINTERS, PRINTED],
  ['lists the printers in another format', [], LOADED, { LabPrinter: {} }, PRINTED],
  ['sends the ticket in another format', [], LOADED, PRINTERS, PRINT_SETTINGS],
  ['sends other fields in the ticket', [], LOADED, PRINTERS, '{"printer":"LabPrinter"}'],
])('a newer dialog that %s still prints, and nobody knows whether it did', async (_, missing, settings, printers, ticket) => {
  const { own, page, close } = await openDialog(...missing);
  const response = ['getInitialSettings_1', true, settings] as const;
  page.chrome.send('getInitialSettings', ['getInitialSettings_1']);
  page.cr.webUIResponse(...response);
  page.cr.webUIListenerCallback('printers-added', 2, printers);
  page.chrome.send('doPrint', ['doPrint_2', ticket]);
  expect(own.webUIResponse.mock.lastCall).toMatchObject(response);
  expect(own.webUIListenerCallback.mock.lastCall).toEqual(['printers-added', 2, printers]);
  expect(own.send.mock.lastCall).toEqual(['doPrint', ['doPrint_2', ticket]]);
  expect(await close()).toBe('unclear');
});

const A4 = { width_microns: 210_000, height_microns: 297_000 };
const LETTER = { width_microns: 215_900, height_microns: 279_400 };
const PDF_FILE = { id: 'Save as PDF' };
it('the dialog starts with the last real printer, and with A4', async () => {
  const { own, page } = await openDialog();
  load(page);
  const choose = (choices: object) => {
    page.cr.webUIResponse('getInitialSettings_1', true, { serializedAppStateStr: JSON.stringify(choices) });
    return JSON.parse(own.webUIResponse.mock.lastCall?.[2].serializedAppStateStr);
  };
  expect(choose({ recentDestinations: [PDF_FILE, { id: 'LabPrinter' }, { id: 'Office' }], mediaSize: LETTER })).toEqual({
    recentDestinations: [{ id: 'LabPrinter' }, { id: 'Office' }],
  });
  expect(choose({ mediaSize: A4, isColorEnabled: false })).toEqual({ mediaSize: A4, isColorEnabled: false });

  const defaultOf = (...option: object[]) => {
    const capabilities = { printer: { media_size: { option } } };
    page.cr.webUIResponse('getPrinterCapabilities_3', true, { capabilities });
    const sizes: { is_default?: boolean }[] = own.webUIResponse.mock.lastCall?.[2].capabilities.printer.media_size.option;
    return sizes.flatMap((size, index) => (size.is_default ? [index] : []));
  };
  expect(defaultOf({ ...LETTER, is_default: true }, { ...A4 }, { ...A4 })).toEqual([1]);
  expect(defaultOf(LETTER, A4, { ...A4, is_default: true })).toEqual([2]);
  expect(defaultOf({ ...LETTER, is_default: true })).toEqual([0]);
});

it('after a key that the dialog has no use for, Space and Enter do nothing for two seconds', async () => {
  const { page, dialog } = await openDialog();
  const onKeyIgnored = vi.fn();
  dialog.onKeyIgnored = onKeyIgnored;
  /** Returns whether the dialog receives the key. */
  function press(timeStamp: number, key: string, details = {}): boolean {
    const [preventDefault, stopImmediatePropagation] = [vi.fn(), vi.fn()];
    const event = { key, timeStamp, preventDefault, stopImmediatePropagation, composedPath: () => [{ localName: 'body' }, {}] };
    page.listeners.keydown?.({ ...event, ...details });
    return !(preventDefault.mock.calls.length && stopImmediatePropagation.mock.calls.length);
  }
  const inField = { composedPath: () => [{}, { localName: 'input' }, {}] };
  for (const key of ['Tab', 'Escape', 'Enter', ' ']) expect(press(100, key)).toBe(true);
  press(200, '7', inField);
  press(200, 'p', { ctrlKey: true, shiftKey: true });
  press(200, 'p', { repeat: true });
  expect(press(300, 'Enter')).toBe(true);
  await nextTurn();
  expect(onKeyIgnored).not.toHaveBeenCalled();

  press(1000, 'a');
  expect(press(2900, ' ')).toBe(false);
  press(2950, 'ArrowDown');
  expect(press(4900, 'Enter')).toBe(false);
  expect(press(4900, 'Enter', { ctrlKey: true })).toBe(false);
  expect(press(5000, 'Enter')).toBe(true);
  // The user expects the lock screen, and types the password.
  press(5100, 'l', { ctrlKey: true, code: 'KeyL', ...inField });
  expect(press(7000, 'Enter')).toBe(false);
  await nextTurn();
  expect(onKeyIgnored).toHaveBeenCalledTimes(7);

  dialog.ignorePresses();
  await nextTurn();
  expect(press(DISPATCHED_AT + 1900, 'Enter')).toBe(false);
  expect(press(DISPATCHED_AT + 2100, 'Enter')).toBe(true);
});

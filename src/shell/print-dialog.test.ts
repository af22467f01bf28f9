/*
 * Runs the script of `PrintDialog` in a `node:vm` context that is joined to the real `Session` and
 * `Connection` by two in-memory streams. Calls on `page` go through the script's wrappers, reach
 * the mocks in `own`, and are reported through `tellBackEnd` to the dialog, which derives its
 * `ending` from them. The streams deliver asynchronously, so a test has to await `nextTurn` before
 * it checks what the back end heard. Tests about delays fake only `setTimeout`, which leaves this
 * delivery running.
 */
import { PassThrough } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { createContext, runInContext } from 'node:vm';
import { afterEach, beforeEach, describe, expect, it, type Mock, vi } from 'vitest';
import { Connection, Session } from './connection.ts';
import { PrintDialog } from './print-dialog.ts';

/** The time at which the simulated browser dispatches events, in ms since the dialog was loaded. */
const DISPATCHED_AT = 6000;

interface SimulatedBrowser {
  /** The names of the functions that this browser lacks. */
  missing?: readonly string[];
  /**
   * Passed on to `PrintDialog`. If true, the script asks for the printers before it sends the
   * first print to a real printer.
   */
  loadsPrinters?: boolean;
  readyState?: 'loading' | 'complete';
}

/**
 * Opens a print dialog in a simulated browser, which runs the scripts that `PrintDialog` sends. `own` contains the
 * browser's original functions, and `page` the versions that the scripts have changed.
 */
async function openDialog({ missing = [], loadsPrinters = false, readyState = 'loading' }: SimulatedBrowser = {}) {
  // With an encoding, `toBrowser` emits strings, which the handler below can split.
  const [toBrowser, fromBrowser] = [new PassThrough({ encoding: 'utf8' }), new PassThrough()];
  // Each message ends with a null character. Events have no `id`, which distinguishes them from
  // the answers to commands.
  const emit = (method: string, params = {}) => fromBrowser.write(`${JSON.stringify({ method, params })}\0`);
  const own = { send: vi.fn(), webUIResponse: vi.fn(), webUIListenerCallback: vi.fn() };
  const page = {
    chrome: { ...own },
    cr: { ...own },
    document: { readyState },
    setTimeout,
    structuredClone,
    // Plays the binding that the script calls. The payload comes back as the event that
    // `PrintDialog` parses.
    tellBackEnd: (payload: string) => emit('Runtime.bindingCalled', { payload }),
    listeners: {} as Record<string, (event: object) => void>,
    // Keeps one listener for each type, so a second one of the same type would replace the first.
    addEventListener(type: string, listener: (event: object) => void) {
      page.listeners[type] = listener;
    },
    Event,
    dispatchEvent: ({ type }: Event) => page.listeners[type]?.({ timeStamp: DISPATCHED_AT }),
  };
  // The copy is shallow: the context shares the `chrome` and `cr` objects with `page`, so the
  // wrappers that the script installs there are also what the tests call.
  const context = createContext(Object.fromEntries(Object.entries(page).filter(([name]) => !missing.includes(name))));
  toBrowser.on('data', (text: string) => {
    for (const message of text.split('\0').filter(Boolean)) {
      const { id, method, params } = JSON.parse(message);
      let value: unknown;
      try {
        if (method === 'Runtime.evaluate') value = runInContext(params.expression, context);
      } catch {} // a real browser also goes on after an error
      // Every command gets an answer, including those that do nothing here. `onClosed` waits for
      // the answer to its last command, so `ending` would otherwise never resolve.
      fromBrowser.write(`${JSON.stringify({ id, result: { result: { value } } })}\0`);
    }
  });
  const dialog = new PrintDialog(new Session(new Connection(toBrowser, fromBrowser)), 'frame', loadsPrinters);
  // The frame must have the id that the constructor got, or `PrintDialog` ignores the context and
  // never sends its script.
  emit('Runtime.executionContextCreated', { context: { id: 1, auxData: { frameId: 'frame' } } });
  // Lets the script arrive and run, so that the functions of `page` are wrapped before a test
  // calls them.
  await nextTurn();
  return {
    own,
    page,
    dialog,
    // Sends the event for a loaded document first, so a dialog that has reported nothing by now
    // ends as `unclear` rather than `cancelled`.
    async close() {
      emit('Page.domContentEventFired');
      await nextTurn();
      dialog.onClosed();
      return dialog.ending;
    },
  };
}

afterEach(() => void vi.useRealTimers());

const READY = { 'printer-state': '3', 'printer-is-accepting-jobs': 'true' };
const PRINT_SETTINGS = { deviceName: 'LabPrinter', showSystemDialog: false };

/** What the dialog and the browser tell each other before the user can print. */
function load({ chrome, cr }: Awaited<ReturnType<typeof openDialog>>['page'], printerOptions: object | undefined = READY) {
  // The response below repeats this id, which ties it to the request. The request also sets the
  // ending to `cancelled` until something is printed.
  chrome.send('getInitialSettings', ['getInitialSettings_1']);
  cr.webUIResponse('getInitialSettings_1', true, { serializedAppStateStr: '' });
  cr.webUIListenerCallback('printers-added', 2, [{ deviceName: 'LabPrinter', printerOptions }]);
}

// Only printers that pass `isReady` are remembered. With state `5`, LabPrinter isn't, so its print
// is `unclear`. With `{}`, neither option has the value that rules a printer out, so it counts as
// ready.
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
  // The refusal carries the id of the print request, and turns the ending from `printed` back into
  // `cancelled`.
  page.cr.webUIResponse('doPrint_2', false, 'FAILED');
  expect(await close()).toBe('cancelled');
});

it('a dialog that closes before it has loaded counts as cancelled', async () => {
  const { dialog } = await openDialog();
  // Calls `onClosed` directly, because `close` would first report a loaded document and make the
  // ending `unclear`.
  dialog.onClosed();
  expect(await dialog.ending).toBe('cancelled');
});

it('a dialog that loaded or closed before the back end noticed it may have printed', async () => {
  const { dialog: loaded } = await openDialog({ readyState: 'complete' });
  const connection = new Connection(new PassThrough(), new PassThrough());
  // The connection is closed before the dialog is created, so its first command fails, which marks
  // the ending as `unclear`.
  connection.close();
  const closed = new PrintDialog(new Session(connection), 'frame', false);
  for (const dialog of [loaded, closed]) {
    dialog.onClosed();
    expect(await dialog.ending).toBe('unclear');
  }
});

describe('until a print has succeeded on Linux', () => {
  // Must run before `openDialog`, which hands the current `setTimeout` to the page.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout'] }));
  const print = ['doPrint', ['doPrint_2', JSON.stringify(PRINT_SETTINGS)]] as const;
  // The request that makes the browser load its printers is a print without a device name. Its own
  // id keeps its response apart from that of the real print.
  const loadPrinters = ['doPrint', ['loadPrinters', JSON.stringify({ ...PRINT_SETTINGS, deviceName: '' })]];

  // Leaves the dialog waiting for the printers. `hidePreview` and the real print are both held
  // back, so the loading request is the only call that reaches the browser.
  async function startPrint() {
    const opened = await openDialog({ loadsPrinters: true });
    load(opened.page);
    opened.own.send.mockClear();
    opened.page.chrome.send('hidePreview');
    opened.page.chrome.send(...print);
    expect(opened.own.send.mock.calls).toEqual([loadPrinters]);
    return opened;
  }

  it('the dialog stays open and loads the printers before it prints', async () => {
    const { own, page, close } = await startPrint();
    own.webUIResponse.mockClear();
    page.cr.webUIResponse('loadPrinters', true, null);
    // The print follows 500 ms after the response, so nothing may have been sent at 499 ms.
    await vi.advanceTimersByTimeAsync(499);
    expect(own.send.mock.calls).toEqual([loadPrinters]);
    // Goes far beyond the 5000 ms after which the script stops waiting for a response, to show
    // that the document isn't printed a second time.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(own.send.mock.calls).toEqual([loadPrinters, print]);
    // The dialog never requested `loadPrinters`, so the response to it must not reach the dialog's
    // own function.
    expect(own.webUIResponse).not.toHaveBeenCalled();
    expect(await close()).toBe('printed');
  });

  it('nothing is printed if the user cancels while the printers are loading', async () => {
    const { own, page, close } = await startPrint();
    page.cr.webUIResponse('loadPrinters', true, null);
    // Comes within the 500 ms after the response, when the print is already due. Closing must drop
    // it.
    page.chrome.send('dialogClose');
    await vi.advanceTimersByTimeAsync(10_000);
    expect(own.send.mock.calls).toEqual([loadPrinters, ['dialogClose']]);
    expect(await close()).toBe('cancelled');
  });

  // Without a response, the script prints after 5000 ms. After a refusal, it waits only 500 ms.
  // Either way the ending is `unclear`, although the printer is ready.
  it.each([
    ['does not respond', 5000, () => {}],
    ['refuses', 500, ({ cr }: { cr: { webUIResponse: Mock } }) => cr.webUIResponse('loadPrinters', false, 'FAILED')],
  ])('the document is printed even if the browser %s, but nobody knows whether it was lost', async (_, ms, respond) => {
    const { own, page, close } = await startPrint();
    respond(page);
    await vi.advanceTimersByTimeAsync(ms);
    expect(own.send.mock.calls).toEqual([loadPrinters, print]);
    expect(await close()).toBe('unclear');
  });

  it('a PDF file is saved at once', async () => {
    const { own, page } = await openDialog({ loadsPrinters: true });
    const save = ['doPrint', ['doPrint_2', JSON.stringify({ deviceName: 'Save as PDF' })]];
    page.chrome.send(...save);
    expect(own.send.mock.calls).toEqual([save]);
  });
});

const LOADED = { serializedAppStateStr: '' };
const PRINTERS: unknown = [{ deviceName: 'LabPrinter' }];
const PRINTED: unknown = JSON.stringify(PRINT_SETTINGS);
// Each row breaks one thing that the script or `PrintDialog` relies on. In the last row, for
// example, the ticket has no `deviceName`, so no ready printer matches and the ending is
// `unclear`.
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
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  for (const loadsPrinters of [false, true]) {
    const { own, page, close } = await openDialog({ missing, loadsPrinters });
    const response = ['getInitialSettings_1', true, settings] as const;
    page.chrome.send('getInitialSettings', ['getInitialSettings_1']);
    page.cr.webUIResponse(...response);
    page.cr.webUIListenerCallback('printers-added', 2, printers);
    page.chrome.send('doPrint', ['doPrint_2', ticket]);
    // Long enough for the print to go out even where the script first waits for printers, since
    // nothing answers that request here.
    await vi.advanceTimersByTimeAsync(5000);
    expect(own.webUIResponse.mock.lastCall).toMatchObject(response);
    expect(own.webUIListenerCallback.mock.lastCall).toEqual(['printers-added', 2, printers]);
    expect(own.send.mock.lastCall).toEqual(['doPrint', ['doPrint_2', ticket]]);
    // No request before the last may name the printer, or the document could be printed twice.
    expect(JSON.stringify(own.send.mock.calls.slice(0, -1))).not.toContain('LabPrinter');
    expect(await close()).toBe('unclear');
  }
});

const A4 = { width_microns: 210_000, height_microns: 297_000 };
const LETTER = { width_microns: 215_900, height_microns: 279_400 };
const PDF_FILE = { id: 'Save as PDF' };
it('the dialog starts with the last real printer, and with A4', async () => {
  const { own, page } = await openDialog();
  load(page);
  // Sends settings through the script's wrapper and returns what the dialog's own function
  // received as its third argument.
  const choose = (choices: object) => {
    page.cr.webUIResponse('getInitialSettings_1', true, { serializedAppStateStr: JSON.stringify(choices) });
    return JSON.parse(own.webUIResponse.mock.lastCall?.[2].serializedAppStateStr);
  };
  // The PDF entry is dropped and the printers keep their order. Letter is dropped too, while the
  // A4 choice below stays.
  expect(choose({ recentDestinations: [PDF_FILE, { id: 'LabPrinter' }, { id: 'Office' }], mediaSize: LETTER })).toEqual({
    recentDestinations: [{ id: 'LabPrinter' }, { id: 'Office' }],
  });
  expect(choose({ mediaSize: A4, isColorEnabled: false })).toEqual({ mediaSize: A4, isColorEnabled: false });

  // Returns the indexes of the paper sizes that are marked as default after the script has changed
  // the response.
  const defaultOf = (...option: object[]) => {
    const capabilities = { printer: { media_size: { option } } };
    page.cr.webUIResponse('getPrinterCapabilities_3', true, { capabilities });
    const sizes: { is_default?: boolean }[] = own.webUIResponse.mock.lastCall?.[2].capabilities.printer.media_size.option;
    return sizes.flatMap((size, index) => (size.is_default ? [index] : []));
  };
  // The first of two A4 sizes becomes the only default. An A4 size that is already the default
  // stays so, even if it isn't the first, and without A4 nothing changes.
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
    // A key counts as withheld only if both its default action and the other listeners were
    // stopped.
    return !(preventDefault.mock.calls.length && stopImmediatePropagation.mock.calls.length);
  }
  // The input is not the first entry, so the script has to search the path to notice that the user
  // is typing in a field.
  const inField = { composedPath: () => [{}, { localName: 'input' }, {}] };
  // These keys have a use in the dialog. They pass at 100 ms, so the first two seconds after
  // loading are not a pause by themselves.
  for (const key of ['Tab', 'Escape', 'Enter', ' ']) expect(press(100, key)).toBe(true);
  press(200, '7', inField);
  press(200, 'p', { ctrlKey: true, shiftKey: true });
  press(200, 'p', { repeat: true });
  // Passes because none of the three presses before it started a pause: one was in a field, one
  // was a shortcut and one a repeat.
  expect(press(300, 'Enter')).toBe(true);
  await nextTurn();
  expect(onKeyIgnored).not.toHaveBeenCalled();

  press(1000, 'a');
  expect(press(2900, ' ')).toBe(false);
  // Extends the pause to 4950 ms. The withheld Enter at 4900 ms doesn't extend it, so Enter passes
  // at 5000 ms.
  press(2950, 'ArrowDown');
  expect(press(4900, 'Enter')).toBe(false);
  expect(press(4900, 'Enter', { ctrlKey: true })).toBe(false);
  expect(press(5000, 'Enter')).toBe(true);
  // The user expects the search box of the application, and types a name.
  press(5100, 'k', { ctrlKey: true, code: 'KeyK', ...inField });
  expect(press(7000, 'Enter')).toBe(false);
  await nextTurn();
  // Counts each press since 1000 ms except the Enter at 5000 ms, so withheld keys are reported as
  // well.
  expect(onKeyIgnored).toHaveBeenCalledTimes(7);

  dialog.ignorePresses();
  await nextTurn();
  // The pause runs from the time of the dispatched event, 6000 ms, and so ends at 8000 ms.
  expect(press(DISPATCHED_AT + 1900, 'Enter')).toBe(false);
  expect(press(DISPATCHED_AT + 2100, 'Enter')).toBe(true);
});

it('Ctrl+L locks the application, also after a click on the preview, which then passes its keys on', async () => {
  const { page, dialog } = await openDialog();
  const onLockKey = vi.fn();
  dialog.onLockKey = onLockKey;
  const ctrlL = { key: 'l', code: 'KeyL', ctrlKey: true };
  page.listeners.keydown?.(ctrlL);
  page.listeners.message?.({ data: { type: 'sendKeyEvent', keyEvent: ctrlL } });
  page.listeners.message?.({ data: { type: 'sendKeyEvent', keyEvent: { ...ctrlL, ctrlKey: false } } });
  page.listeners.message?.({ data: { type: 'documentLoaded' } });
  await nextTurn();
  // One call comes from the key press and one from the passed-on key. The L without Ctrl and the
  // message without a key don't count.
  expect(onLockKey).toHaveBeenCalledTimes(2);
});

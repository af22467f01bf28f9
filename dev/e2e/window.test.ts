/*
 * Checks in the real window what the page is able to do, and how the application ends and
 * recovers. The tests of the page share one application, so what one leaves behind, such as the
 * dark theme, stays for the next. The tests of the application each start their own, because they
 * kill it, crash it or close it. Both groups keep it in `app`, which the helpers read at the time
 * of the call.
 */
import { existsSync, readdirSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { REQUESTS } from '@orvane/requests';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { typeOn } from '../../packages/ui/test/type-on.ts';
import { requestHeadlessScreenshot } from '../../src/shell/pictures.ts';
import { driveWindow } from '../driven-window.ts';
import { type Application, launch, newUserData, startApplication } from './application.ts';
import { filesHolding } from './files-holding.ts';

let app: Application;
async function start(env?: NodeJS.ProcessEnv): Promise<void> {
  app = await startApplication({ config: { serverUrl: 'https://lab.example' }, env });
  await app.page.getByRole('heading', { level: 1 }).waitFor();
}
const close = () => app.close();

/**
 * Asks the browser itself for its processes. The one of type “browser” is the main process, and
 * the window goes when it ends.
 */
async function browserProcess(): Promise<number> {
  const session = await app.browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const browser = processInfo.find(({ type }) => type === 'browser');
  if (!browser) throw new Error('No browser process');
  return browser.id;
}

/**
 * Signal 0 disturbs nothing and only tests whether the process exists. The call throws when it
 * doesn't, which counts as not running.
 */
function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

// Code that runs in the page is written as text, since these files don't know the types of a page.
describe('the page', () => {
  // Scripts that replace the programs for opening addresses, and note that they were called.
  const programs = newUserData();
  const called = join(programs, 'called');
  for (const name of ['xdg-open', 'xdg-email']) {
    // Each call adds its arguments to one file, so the mere existence of that file shows that a
    // program was started.
    writeFileSync(join(programs, name), `#!/bin/sh\necho "$@" >> '${called}'\n`, { mode: 0o755 });
  }
  // The folder with the scripts comes first in the path, so they are found before the real
  // programs. The British locale is there for the test of dates.
  beforeAll(() => start({ PATH: [programs, process.env.PATH].join(delimiter), LANG: 'en_GB.UTF-8' }));
  afterAll(close);

  it('has a frozen bridge that contains only its named functions', async () => {
    // The lists are compared in full and in order, so an additional function on the bridge fails
    // the test just as a missing one does.
    const bridge = await app.page.evaluate('[Object.getOwnPropertyNames(orvane), Object.isFrozen(orvane)]');
    expect(bridge).toEqual([Object.values(REQUESTS).map(({ name }) => name), true]);
    // Direct access to the back end would use a name with a hyphen, which page scripts must not find.
    expect(await app.page.evaluate("Object.getOwnPropertyNames(globalThis).filter(name => name.includes('-'))")).toEqual([]);
  });

  it.each([
    ['another server', "fetch('https://example.com/')"],
    ['this computer', "fetch('http://127.0.0.1:9222/json')"],
    ['its own address', "fetch('/index.html')"],
    ['a file', "fetch('file:///etc/passwd')"],
  ])('cannot fetch from %s', async (_, call) => {
    // `fetch` fulfils its promise for any answer, even an error status. So “refused” means that no
    // answer reached the page at all.
    expect(await app.page.evaluate(`${call}.then(() => 'reached', () => 'refused')`)).toBe('refused');
  });

  it.runIf(process.platform !== 'win32')(
    "writes dates in the computer's manner, whatever languages the browser has",
    async () => {
      // Month 10 is November, as months count from 0. British order gives 12/11/2026, while
      // American order would give 11/12/2026.
      expect(await app.page.evaluate('new Date(2026, 10, 12).toLocaleDateString()')).toBe('12/11/2026');
    },
  );

  it('keeps the background of a logo light in the dark theme', async () => {
    const ground = `(() => {
      document.documentElement.dataset.theme = 'dark';
      const logo = document.body.appendChild(document.createElement('div'));
      logo.className = 'scheme-light bg-paper';
      return getComputedStyle(logo).backgroundColor;
    })()`;
    expect(await app.page.evaluate(ground)).toBe('rgb(255, 255, 255)');
  });

  it('cannot open a socket', async () => {
    const outcome = `new Promise(resolve => {
      const socket = new WebSocket('ws://127.0.0.1:9222/');
      socket.onopen = () => resolve('reached');
      socket.onerror = () => resolve('refused');
    })`;
    expect(await app.page.evaluate(outcome)).toBe('refused');
  });

  it('cannot call another page', async () => {
    // The data channel gives the connection something to negotiate, so the browser starts to look
    // for its network addresses. If the first event has no candidate, the search ended without
    // finding one.
    const outcome = `new Promise(async resolve => {
      const caller = new RTCPeerConnection();
      caller.onicecandidate = ({ candidate }) => resolve(candidate ? 'reached' : 'refused');
      caller.createDataChannel('');
      await caller.setLocalDescription(await caller.createOffer());
    })`;
    expect(await app.page.evaluate(outcome)).toBe('refused');
  });

  it('saves no file', async () => {
    const session = await app.browser.newBrowserCDPSession();
    // Otherwise Playwright would accept the download itself, and the browser couldn't refuse it.
    await session.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true });
    // Listens before the click. Reports of progress are skipped, so the promise settles with the
    // final state, “canceled” or “completed”.
    const ended = new Promise(resolve =>
      session.on('Browser.downloadProgress', ({ state }) => state !== 'inProgress' && resolve(state)),
    );
    await app.page.evaluate(`{
      const link = document.createElement('a');
      link.href = URL.createObjectURL(new Blob(['Asha Verma']));
      link.download = 'patients.txt';
      link.click();
    }`);
    expect(await ended).toBe('canceled');
  });

  it('starts no other program', async () => {
    // The browser shows that the address is blocked, and then the window returns to its own page.
    const isBack = app.page.waitForEvent('framenavigated', frame => frame.url() === 'https://orvane.invalid/');
    await app.page.evaluate("void (location.href = 'mailto:asha@verma.example')");
    await isBack;
    await app.page.getByRole('heading', { level: 1 }).waitFor();
    // Checked only after the window has returned to its page, when the address has been dealt
    // with.
    expect(existsSync(called)).toBe(false);
  });

  it.each(['https://example.com/', 'https://a b/', 'https://orvane.invalid/other', 'file:///etc/passwd', 'about:blank'])(
    'stays where it is when it is sent to %s',
    async url => {
      await app.page.evaluate(`void (location.href = '${url}')`);
      // Staying put is also what the page shows before anything has happened. The pause gives a
      // wrong navigation time to take place.
      await wait(500);
      await app.page.getByRole('heading', { name: 'Activate this computer' }).waitFor();
      expect(app.page.url()).toBe('https://orvane.invalid/');
    },
  );

  it('blocks the browser’s shortcuts for searching, printing, new windows, help, caret browsing and its task manager', async () => {
    const { page } = app;
    // The timeout reads the flag after all other listeners have run, so their order doesn't
    // matter. Adding a true value counts 1.
    await page.evaluate(
      "stopped = 0; addEventListener('keydown', event => setTimeout(() => (stopped += event.defaultPrevented)))",
    );
    const search = ['Control+F', 'Control+G', 'F3'];
    const windows = ['Control+N', 'Control+Shift+N', 'Control+T', 'Control+H', 'Control+J', 'Control+U', 'Control+Shift+O'];
    const keys = [...search, ...windows, 'Control+P', 'F1', 'F7', 'Shift+Escape'];
    for (const key of keys) await page.keyboard.press(key);
    // 3 keys for searching, 7 for windows and lists, and 4 others make 14, and each must have been
    // stopped once.
    await expect.poll(() => page.evaluate('stopped')).toBe(keys.length);
  });

  it('opens the menu of the browser only on text, since it could reload the page', async () => {
    const { page } = app;
    await page.evaluate("opened = []; addEventListener('contextmenu', event => opened.push(!event.defaultPrevented))");
    const title = page.getByRole('heading', { name: 'Activate this computer' });
    await title.click({ button: 'right', position: { x: 2, y: 2 } });
    await page.getByLabel('Activation code').click({ button: 'right' });
    await title.selectText();
    await title.click({ button: 'right', position: { x: 20, y: 10 } });
    await page.mouse.click(5, 5, { button: 'right' });
    // True means that the menu may open. In order: a title without a selection, a text field, the
    // same title when selected, and an empty corner of the page.
    expect(await page.evaluate('opened')).toEqual([false, true, true, false]);
  });

  describe('with two boxes', () => {
    const boxes = () => app.page.evaluate('[one.value, other.value, document.activeElement.id]');
    // Makes new boxes for each test, so that no typed text or undo history is carried over. The
    // page's scripts can use `one` and `other` as variables, because the browser offers elements
    // by their id.
    beforeEach(() =>
      app.page.evaluate(`{
        for (const one of document.querySelectorAll('#one, #other, #beside')) one.remove();
        document.body.insertAdjacentHTML('afterbegin', '<input id="one"><textarea id="other"></textarea><b id="beside">83</b>');
        one.focus();
      }`),
    );

    // In the first case, 12 goes into the first box and 34 into the second, and undoing clears
    // only the second. In the others, the box with the focus has nothing of its own to undo or
    // redo, and the other box must not change instead.
    it.each([
      ['undoes what was typed in the box with the focus', '12 Tab 34 Control+Z', ['12', '', 'other']],
      ['does not undo text in another box', '12 Tab Control+Z Control+Z Control+Shift+Z', ['12', '', 'other']],
      ['does not redo text in another box', '12 Control+Z Tab Control+Y Control+Shift+Z', ['', '', 'other']],
    ])('%s', async (_, keys, left) => {
      await typeOn(app.page, keys);
      expect(await boxes()).toEqual(left);
    });

    it.each(['one', 'other'])('undoes only what was typed for the record that box “%s” shows', async box => {
      const { page } = app;
      const text = () => page.locator(`#${box}`).inputValue();
      await page.locator(`#${box}`).focus();
      await typeOn(page, '12 Control+A Delete 34');
      // Stands for the box showing another record. The undo steps for 12 and 34 belong to the
      // earlier one and must not bring them back.
      await page.evaluate(`${box}.value = '56'`);
      await typeOn(page, 'Control+Z Control+Z Control+Y');
      expect(await text()).toBe('56');
      // The 7 makes 567. The first undo returns to 56, and the other two must stop there. Redoing
      // then gives 567 again.
      await typeOn(page, '7 Control+Z Control+Z Control+Z');
      expect(await text()).toBe('56');
      await typeOn(page, 'Control+Y');
      expect(await text()).toBe('567');
    });

    it.each([
      [
        'a drag',
        async (x: number, y: number) => {
          await app.page.mouse.down();
          // Moves in several steps, since a browser starts a drag only once the pointer moves with
          // the button held.
          await app.page.mouse.move(x, y, { steps: 5 });
          await app.page.mouse.up();
        },
      ],
      ['a press of the wheel', (x: number, y: number) => app.page.mouse.click(x, y, { button: 'middle' })],
    ])('does not move selected text into the other box by %s', async (_, slip) => {
      // Lands in the first box, which got the focus when it was made.
      await app.page.keyboard.type('13.2');
      const other = await app.page.locator('#other').boundingBox();
      if (!other) throw new Error('The box is not shown');
      for (const marked of ['one', 'beside']) {
        // The double click selects the text, once inside a box and once in plain text beside it.
        // It also leaves the pointer on the selection, where the drag begins.
        await app.page.locator(`#${marked}`).dblclick({ position: { x: 10, y: 10 } });
        await slip(other.x + 10, other.y + 10);
        // A drop or paste could arrive a little later, so the boxes are compared after a pause.
        await wait(200);
        expect(await app.page.evaluate('[one.value, other.value]')).toEqual(['13.2', '']);
      }
    });
  });

  it('opens no second window', async () => {
    // The window is opened from within a real click, since browsers block pop-ups without one, and
    // that would hide whether the application prevents it. The listener runs once and doesn't
    // affect later clicks.
    await app.page.evaluate("document.body.addEventListener('click', () => { opened = open('about:blank'); }, { once: true })");
    await app.page.mouse.click(5, 5);
    await expect.poll(() => app.page.evaluate('opened.closed')).toBe(true);
  });

  it('is denied every permission', async () => {
    // Each refusal is turned into a value, so that one of them doesn't end the whole check. The
    // answers keep the order of the questions.
    const outcomes = await app.page.evaluate(`Promise.all([
      Notification.requestPermission(),
      navigator.clipboard.readText().catch(error => error.name),
      new Promise(resolve => navigator.geolocation.getCurrentPosition(() => resolve('given'), error => resolve(error.message))),
    ])`);
    expect(outcomes).toEqual(['denied', 'NotAllowedError', 'User denied Geolocation']);
  });

  it.each([
    'showOpenFilePicker()',
    'showSaveFilePicker()',
    'showDirectoryPicker()',
    'navigator.mediaDevices.getDisplayMedia()',
    'navigator.usb.requestDevice({ filters: [] })',
  ])('cannot ask the user by %s', async call => {
    // A granted request gives “asked”. A failed one gives the error as text, which begins with its
    // name.
    expect(await app.page.evaluate(`${call}.then(() => 'asked', String)`)).toMatch(/^(NotAllowed|Security)Error|Intercepted/);
  });

  it('accepts requests only from its main frame', async () => {
    // A new frame gets the bridge as well, so the refusal has to come from whoever answers the
    // request.
    const answer = await app.page.evaluate(`
      document.body.appendChild(document.createElement('iframe')).contentWindow.orvane.startup().catch(error => error.message)`);
    expect(answer).toBe('FORBIDDEN');
  });
});

describe('the application', () => {
  beforeEach(() => start());
  // Runs even after tests in which the application has already ended, so closing must also work
  // then.
  afterEach(close);

  it('ends cleanly when its window is killed', async () => {
    // The browser gets no chance to say goodbye. The back end has to notice the loss itself and
    // still close its database in order.
    process.kill(await browserProcess(), 'SIGKILL');
    expect(await app.ended).toBe(0);
    // The database's log file is deleted only if the database was closed properly.
    expect(existsSync(join(app.userData, 'lab.sqlite-wal'))).toBe(false);
  });

  it('ends by Ctrl+W, also with a Malayalam keyboard', async () => {
    const session = await app.page.context().newCDPSession(app.page);
    // The key gives a Malayalam sign, while its position and its code 87 are those of W, and
    // modifier 2 is Ctrl. A shortcut that looked only at the character would miss it.
    const press = { type: 'rawKeyDown', key: 'ൈ', code: 'KeyW', windowsVirtualKeyCode: 87, modifiers: 2 } as const;
    session.send('Input.dispatchKeyEvent', press).catch(() => {}); // fails if the window has closed already
    expect(await app.ended).toBe(0);
  });

  it('closes its window when it is killed', async () => {
    // Read beforehand, since the process id is still needed once the application is gone.
    const window = await browserProcess();
    // The reverse of the test with the killed window: the back end can't run any clean-up, so the
    // window must not depend on it to close.
    app.process.kill('SIGKILL');
    await expect.poll(() => isRunning(window)).toBe(false);
  });

  it('keeps what the page has stored, but nothing of what was typed into it', async () => {
    await app.page.evaluate(`
      localStorage.setItem('theme', 'dark');
      document.body.innerHTML = '<input id="left"><textarea></textarea>'
        + '<form><input name="name"><input name="email"><input type="password"></form>';
      document.forms[0].addEventListener('submit', event => { event.preventDefault(); event.target.remove(); })`);
    for (const field of await app.page.locator('input, textarea').all()) await field.pressSequentially('asha@verma.example');
    await app.page.keyboard.press('Enter');
    await wait(5000); // the browser writes such data to the disk with a delay
    expect(filesHolding(join(app.userData, 'window'), 'asha@verma')).toEqual([]);
    await app.close();
    // Searched a second time, because a browser may write more data when it closes.
    expect(filesHolding(join(app.userData, 'window'), 'asha@verma')).toEqual([]);

    // Uses the same folder again, so the theme can only come from what was stored on the disk.
    app = await startApplication({ userData: app.userData });
    expect(await app.page.evaluate("localStorage.getItem('theme')")).toBe('dark');
  });

  it('opens a crashed page again, and keeps no crash report, which could contain parts of the memory', async () => {
    const crashed = app.page.waitForEvent('crash');
    const session = await app.page.context().newCDPSession(app.page);
    // The page dies before it can answer, so a failure of this call is expected.
    session.send('Page.crash').catch(() => {});
    await crashed;
    // The old page object belongs to the crashed page, so the test connects to the window anew. It
    // tries again for up to 30 seconds, since reopening takes time.
    const { page } = await vi.waitFor(() => driveWindow(join(app.userData, 'window')), { timeout: 30_000 });
    await page.getByRole('heading', { name: 'Activate this computer' }).waitFor();
    const files = readdirSync(join(app.userData, 'window'), { recursive: true, encoding: 'utf8' });
    expect(files.filter(name => name.endsWith('.dmp'))).toEqual([]);
  });

  it.runIf(process.platform === 'linux')('shows an unseen window to whoever started it, and opens no port unasked', async () => {
    // Without either display variable there is no screen to show a window on. The port is unset
    // too, in case the environment of the tests asks for one.
    const env = { DISPLAY: undefined, WAYLAND_DISPLAY: undefined, ORVANE_DEBUG_PORT: undefined };
    const unseen = launch({ config: { serverUrl: 'https://lab.example' }, env });
    await expect.poll(unseen.output).toContain('PDF drawing is ready.');
    // Every PNG file starts with the byte 0x89 and the letters PNG. Read as latin1, that byte
    // stays a single character.
    expect((await requestHeadlessScreenshot(unseen.userData))?.toString('latin1')).toMatch(/^\x89PNG/);
    // Chromium writes this file when it opens a port for debugging, so its absence shows that none
    // was opened.
    expect(existsSync(join(unseen.userData, 'window/DevToolsActivePort'))).toBe(false);
    unseen.process.kill('SIGTERM');
    expect(await unseen.ended).toBe(0);
  });

  it('moves to the front when it is started a second time', async () => {
    const session = await app.browser.newBrowserCDPSession();
    const { windowId } = await session.send('Browser.getWindowForTarget', { targetId: await targetId() });
    // Minimized first, so that the change to “normal” can only come from the second start.
    await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });

    // The second copy finds the folder in use, passes the wish on and ends with code 0 instead of
    // opening its own window.
    expect(await launch({ userData: app.userData }).ended).toBe(0);
    const state = async () => (await session.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
    await expect.poll(state).toBe('normal');
  });
});

/**
 * The browser finds a window by the id of a page in it, and only a session with that page can tell
 * the id.
 */
async function targetId(): Promise<string> {
  const session = await app.page.context().newCDPSession(app.page);
  return (await session.send('Target.getTargetInfo')).targetInfo.targetId;
}

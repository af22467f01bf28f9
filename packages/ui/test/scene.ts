import type { Bridge } from '@orvane/requests';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { drawn, openPage, type PageOptions } from '../../ui-kit/test/pages.ts';
import type {} from '../page/show-scene.tsx';
import type { CounterLink } from '../src/frame/shell-link.ts';

export { drawn, lookUp } from '../../ui-kit/test/pages.ts';

type Asked = keyof Bridge;

export type SceneWindow = Page & {
  /** With what a request, a shell function or a note was called so far. */
  calls: (name: Asked | keyof CounterLink | (string & {})) => Promise<unknown[][]>;
  /** From now on these requests wait to be answered. */
  hold: (...names: Asked[]) => Promise<void>;
  /** Answers a waiting request, the oldest unless `which` says otherwise; waits for it to be asked. */
  answer: <Name extends Asked>(name: Name, data: Awaited<ReturnType<Bridge[Name]>>, which?: number) => Promise<void>;
  refuse: (name: Asked, code: string, which?: number) => Promise<void>;
  /** The next request of this name does its work, and its answer is lost: it reads as a failure of the server. */
  loseAnswer: (name: Asked) => Promise<void>;
  /** From now on every answer comes so much later. */
  answerLate: (ms: number) => Promise<void>;
  /** Every call so far in its order, as in `reportDraft(true)`. */
  log: () => Promise<string[]>;
  /** Waits until the scene has read again, or asked to. */
  finishSync: () => Promise<void>;
};

type SceneOptions = PageOptions & {
  /** Requests that wait from the start, as those that a screen reads on opening. */
  held?: Asked[];
  /** Effects run once, as for users. Else they run twice as a part appears, which shows many a fault and hides a few. */
  asShipped?: boolean;
};

/** Opens a scene, as in "access/confirm-dialog/CancelInvoice". */
export async function openScene(
  address: string,
  { held = [], asShipped = false, ...options }: SceneOptions = {},
): Promise<SceneWindow> {
  const page = await openPage(`ui/page/scene.html?held=${held.join(',')}${asShipped ? '&asShipped' : ''}#${address}`, options);
  await page.getByRole('main').waitFor();
  await drawn(page);

  async function settle(name: string, which: number, answer: { data?: unknown } | { refused: string }) {
    const settled = () =>
      page.evaluate(([name, which, answer]) => window.madeUp?.bridge.settle(name, which, answer), [name, which, answer] as const);
    await expect.poll(settled, { message: `${name} is asked`, interval: 10 }).toBe(true);
    await drawn(page);
  }
  return Object.assign(page, {
    calls: async (name: string) => {
      // A part may report only once it is drawn.
      await drawn(page);
      return page.evaluate(
        name => window.madeUp?.bridge.calls.filter(call => call.name === name).map(({ args }) => args) ?? [],
        name,
      );
    },
    hold: (...names: Asked[]) =>
      page.evaluate(names => {
        for (const name of names) window.madeUp?.bridge.hold(name);
      }, names),
    answer: (name: Asked, data: unknown, which = 0) => settle(name, which, { data }),
    refuse: (name: Asked, code: string, which = 0) => settle(name, which, { refused: code }),
    loseAnswer: (name: Asked) => page.evaluate(name => window.madeUp?.bridge.loseAnswer(name), name),
    answerLate: (ms: number) =>
      page.evaluate(ms => {
        if (window.madeUp) window.madeUp.bridge.lateMs = ms;
      }, ms),
    log: () =>
      page.evaluate(
        () =>
          window.madeUp?.bridge.calls.map(({ name, args }) => `${name}(${args.map(arg => JSON.stringify(arg)).join(', ')})`) ??
          [],
      ),
    finishSync: async () => {
      await page.evaluate(() => window.madeUp?.finishSync());
      await drawn(page);
    },
  });
}

/** Puts the keyboard into a box beside the scene, as that of the search above every screen. */
export async function typeElsewhere(scene: Page) {
  await scene.evaluate(() => {
    const box = document.createElement('input');
    box.ariaLabel = 'Elsewhere';
    document.body.append(box);
    box.focus();
  });
  // Only after a key or a click is it a person who went there.
  await scene.keyboard.press('Shift');
}

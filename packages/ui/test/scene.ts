import type { Bridge } from '@orvane/requests';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { drawn, openPage, type PageOptions } from '../../ui-kit/test/pages.ts';
import type {} from '../page/show-scene.tsx';
import type { CounterLink } from '../src/menu/shell-link.ts';

export { letPass } from '../../ui-kit/test/let-pass.ts';
export { drawn, lookUp } from '../../ui-kit/test/pages.ts';

type Asked = keyof Bridge;

export type SceneWindow = Page & {
  /**
   * Returns the arguments of each call so far. `name` is the name of a function, or of an event that the scene recorded by
   * calling `note(name)`.
   */
  calls: (name: Asked | keyof CounterLink | (string & {})) => Promise<unknown[][]>;
  /** Delays the responses to these requests from now on, until `answer` or `refuse` is called. */
  hold: (...names: Asked[]) => Promise<void>;
  /**
   * Responds to a waiting request, or waits until there is one. `which` is its position among the waiting ones; 0 is the oldest.
   */
  answer: <Name extends Asked>(name: Name, data: Awaited<ReturnType<Bridge[Name]>>, which?: number) => Promise<void>;
  refuse: (name: Asked, code: string, which?: number) => Promise<void>;
  /** Makes the next request with this name lose its response. The request is carried out, but the screen sees a server error. */
  loseAnswer: (name: Asked) => Promise<void>;
  /** Delays every response by this many milliseconds from now on. */
  answerLate: (ms: number) => Promise<void>;
  /**
   * Returns the requests and other calls that the tested component has made so far, in order, as texts such as
   * `reportDraft(true)`.
   */
  log: () => Promise<string[]>;
  /** Pretends that a sync has finished, and waits until the component under test has sent its requests again. */
  finishSync: () => Promise<void>;
};

type SceneOptions = PageOptions & {
  /**
   * The responses to these requests are delayed until `answer` or `refuse` is called. This also works for requests that a screen
   * sends when it opens.
   */
  held?: Asked[];
  /**
   * Runs React effects once, as in the released program. By default they run twice when a component appears, which reveals many
   * faults but hides a few.
   */
  asShipped?: boolean;
};

/**
 * Opens a scene, which is a page or component with made-up data. Its address is a file and an export, such as
 * "access/confirm-dialog/CancelInvoice".
 */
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
      // Some components make their calls only after they have been rendered.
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

/**
 * Opens a scene with a simulated clock that runs on by itself. With `letPass`, an automated test sets this clock forward and
 * doesn't have to wait.
 */
export async function openWithOwnClock(address: string): Promise<SceneWindow> {
  const scene = await openScene(address, { clockAt: '2026-11-08T06:30:00Z' });
  await scene.clock.resume();
  return scene;
}

/** Moves the focus to a new text box outside the tested component. */
export const focusElsewhere = (scene: Page) =>
  scene.evaluate(() => {
    const box = document.createElement('input');
    box.ariaLabel = 'Elsewhere';
    document.body.append(box);
    box.focus();
  });

/** Types and deletes a letter in a new text box outside the tested component. */
export async function typeElsewhere(scene: Page) {
  await focusElsewhere(scene);
  await scene.keyboard.press('x');
  await scene.keyboard.press('Backspace');
}

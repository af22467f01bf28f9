// Types random sequences of keys, as people do who know their work by heart. Checks that nothing is recorded for the wrong patient.
// Each sequence is called a phrase. Environment variables change the run:
//
// - `PHRASES=3000` tries 3000 phrases, and prints the mistakes instead of failing.
// - `SEED=3` tries other phrases. The usual seed is 2.
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { at } from '../page/made-up-invoices.ts';
import { drawn, openScene, type SceneWindow } from './scene.ts';

const { PHRASES, SEED = '2' } = process.env;
const WINDOWS = 4;
/** A message has to be visible for this many ms before the user stops typing. */
const NOTICES_MS = 300;
const MESSAGE = '[role=alert]:popover-open, dialog:modal, [data-question]';
const STEP_MS = 350;

export const one = <Way>(...ways: Way[]) => fc.constantFrom(...ways);

/** How many ms pass between two keys, and between a request and its response. */
export type Pace = { keyMs: number; lateMs: number };
export const PACE = { keyMs: one(90, 150, 250, 350), lateMs: one(0, 300, 600, 900) };

/** A user who types without looking at the screen. */
export class Typist {
  readonly scene: SceneWindow;
  /** The first word of the row that the user means, such as "R1-004". */
  own = '';
  readonly #pace: Pace;
  #messageMs = 0;

  constructor(scene: SceneWindow, pace: Pace) {
    this.scene = scene;
    this.#pace = pace;
  }

  /** Opens a list with new data, and clicks one of its rows. */
  async open(address: string, row: number): Promise<void> {
    const { scene } = this;
    await scene.evaluate(address => {
      // `window.name` stores which row was open last.
      window.name = '';
      return window.showScene(address);
    }, address);
    await scene.answerLate(this.#pace.lateMs);
    await scene.clock.runFor(3000);
    const rows = await this.listRows();
    const place = row % rows.length;
    await this.mean(rows[place]);
    await scene.locator('[data-row]').nth(place).click();
    await this.wait(1500);
  }

  /** The first words of all rows whose work isn't done. */
  listRows(): Promise<string[]> {
    return this.scene
      .locator('[data-row]:not([aria-disabled])')
      .evaluateAll(rows => rows.map(row => row.ariaLabel?.split(' ')[0] ?? ''));
  }

  /** The first word of the row that is highlighted as open. */
  openRow(): Promise<string | undefined> {
    return this.scene.locator('[data-row][aria-current]').evaluateAll(([row]) => row?.ariaLabel?.split(' ')[0]);
  }

  /** Notes which row the next keys are meant for. The note is stored in the list of the screen's requests. */
  async mean(row: string | undefined): Promise<void> {
    this.own = row ?? this.own;
    await this.note('means', this.own);
  }

  note(name: string, detail: string): Promise<void> {
    return this.scene.evaluate(([name, detail]) => window.madeUp?.bridge.note(name, detail), [name, detail] as const);
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) {
      // `keyboard.press` would wait until the user can have seen a notice.
      if (key === 'Escape') {
        await this.scene.keyboard.down(key);
        await this.scene.keyboard.up(key);
      } else await this.scene.keyboard.press(key);
      await this.wait(this.#pace.keyMs);
    }
  }

  /** Lets time pass in small steps, because the page must be drawn after each response. */
  async wait(ms: number): Promise<void> {
    for (let left = ms; left > 0; left -= STEP_MS) {
      const step = Math.min(left, STEP_MS);
      await this.scene.clock.runFor(step);
      await drawn(this.scene);
      const isShown = await this.scene.evaluate(selector => document.querySelector(selector) !== null, MESSAGE);
      this.#messageMs = isShown ? this.#messageMs + step : 0;
    }
  }

  /** Whether a message or a question has made the user look at the screen. This ends the blind typing. */
  get looksUp(): boolean {
    return this.#messageMs >= NOTICES_MS;
  }
}

/** Something that was recorded for a lab test, an invoice or a patient, and the row that the user meant. */
export type Recorded = { what: string; id: string; meant: string | undefined };

/** A request of the screen, or a note of the typist. */
export type Call = { name: string; args: unknown[] };

type ByHeart<Phrase> = {
  title: string;
  /** The scene that the windows open first. */
  scene: string;
  phrases: fc.Arbitrary<Phrase>;
  /** How many phrases are tried in a normal run. */
  usual: number;
  type: (user: Typist, phrase: Phrase) => Promise<void>;
  findRecorded: (calls: readonly Call[]) => Recorded[];
};

export function testByHeart<Phrase extends Pace>({ title, scene, phrases, usual, type, findRecorded }: ByHeart<Phrase>): void {
  const tries = Number(PHRASES ?? usual);
  test(title, { timeout: 60_000 + 1000 * tries }, async () => {
    const waiting = await fc.sample(phrases, { seed: Number(SEED), numRuns: tries });
    let recorded = 0;
    const wrong = new Set<string>();
    async function typeThem() {
      const page = await openScene(scene, { clockAt: at('12:30'), asShipped: true });
      for (let phrase = waiting.pop(); phrase; phrase = waiting.pop()) {
        const user = new Typist(page, phrase);
        await type(user, phrase);
        await user.wait(4000);
        for (const { what, id, meant } of findRecorded(await page.evaluate(() => window.madeUp?.bridge.calls ?? []))) {
          recorded++;
          if (!isOf(meant, id)) wrong.add(`${JSON.stringify(phrase)}\n  ${what} of ${id}, meant for ${meant}`);
        }
      }
    }
    await Promise.all(Array.from({ length: WINDOWS }, typeThem));
    expect(recorded).toBeGreaterThan(0);
    if (PHRASES) console.log([`${wrong.size} of ${recorded} records are wrong.`, ...wrong].join('\n'));
    else expect([...wrong]).toEqual([]);
  });
}

/** Whether the row stands for this id. An id begins with the number of the patient's row. In a lab test's id, the code follows. */
function isOf(row: string | undefined, id: string): boolean {
  const [number, code] = id.split(' ');
  return row === `R1-00${number}` || row === code;
}

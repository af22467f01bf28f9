import type { RowKeeper } from '@orvane/ui-kit';
import { WindowValue } from './window-value.ts';

const OPEN_ROWS = new WindowValue<{ staffId: string; byPlace: Readonly<Record<string, string | null>> }>('open-rows', {
  staffId: '',
  byPlace: {},
});

/**
 * Remembers the open row of each list, per lab, even while the computer is locked. The rows are forgotten if another user logs
 * in.
 */
export class OpenRows {
  /**
   * The `RowKeeper` of each list. It is created only once, because a new one on each render would make the list render again too.
   */
  readonly #keepers = new Map<string, RowKeeper>();

  constructor(staffId: string) {
    if (OPEN_ROWS.get().staffId !== staffId) OPEN_ROWS.set({ staffId, byPlace: {} });
  }

  /** Returns the object that remembers the open row of a screen. `labId` is null for this computer's own lab. */
  at(labId: string | null, screen: string): RowKeeper {
    const place = `${labId} ${screen}`;
    const keeper = this.#keepers.get(place) ?? keeperOf(place);
    this.#keepers.set(place, keeper);
    return keeper;
  }
}

/** Remembers where the user was last in this test's results on the screen "By run", so that they can continue there. */
export const runPositionKeeper = (testId: string): RowKeeper => keeperOf(`run ${testId}`);

const keeperOf = (place: string): RowKeeper => ({
  last: () => OPEN_ROWS.get().byPlace[place] ?? null,
  note(id) {
    const { staffId, byPlace } = OPEN_ROWS.get();
    // Skips unchanged values, because the screen "By run" calls this for every letter typed.
    if (byPlace[place] !== id) OPEN_ROWS.set({ staffId, byPlace: { ...byPlace, [place]: id } });
  },
});

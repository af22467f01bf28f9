import type { RowKeeper } from '@orvane/ui-kit';
import { Kept } from '../access/kept.ts';

const OPEN_ROWS = new Kept<{ staffId: string; byPlace: Readonly<Record<string, string | null>> }>('open-rows', {
  staffId: '',
  byPlace: {},
});

/** Which row each list had open last, in each lab. It outlives a lock, and goes with another person's login. */
export class OpenRows {
  /** Each stays the same, or its list would be drawn whenever the frame is. */
  readonly #keepers = new Map<string, RowKeeper>();

  constructor(staffId: string) {
    if (OPEN_ROWS.get().staffId !== staffId) OPEN_ROWS.set({ staffId, byPlace: {} });
  }

  /** `labId` is null in this computer's own lab. */
  at(labId: string | null, screen: string): RowKeeper {
    const place = `${labId} ${screen}`;
    const keeper = this.#keepers.get(place) ?? keeperOf(place);
    this.#keepers.set(place, keeper);
    return keeper;
  }
}

/** In the run of a catalog test, the patient's value that people type on from when it opens again. */
export const placeInRun = (testId: string): RowKeeper => keeperOf(`run ${testId}`);

const keeperOf = (place: string): RowKeeper => ({
  last: () => OPEN_ROWS.get().byPlace[place] ?? null,
  note(id) {
    const { staffId, byPlace } = OPEN_ROWS.get();
    // A run notes its place with every letter typed.
    if (byPlace[place] !== id) OPEN_ROWS.set({ staffId, byPlace: { ...byPlace, [place]: id } });
  },
});

import type { MasterOffer } from '@orvane/contracts';
import { useState } from 'react';

export const ADD_MODES = ['From the master catalog', 'Our own test'] as const;
export type AddMode = (typeof ADD_MODES)[number];

type AddState = {
  mode: AddMode;
  /** The text to search for in the master catalog. */
  words: string;
  /** The test of the master catalog that the user is adding to the lab. */
  offer: MasterOffer | null;
  /** The ids of master catalog tests that the user couldn't add, because the lab already has them. They are no longer offered. */
  alreadyOn: readonly string[];
};

/** The state of the pane that adds tests. `mode` and `alreadyOn` are kept when the pane is closed. */
export function useAddPaneState() {
  const [state, setState] = useState<AddState>({
    mode: 'From the master catalog',
    words: '',
    offer: null,
    alreadyOn: [],
  });
  return {
    ...state,
    set: (change: Partial<AddState>) => setState(now => ({ ...now, ...change })),
    /** Clears the search, but keeps the selected tab ("From the master catalog" or "Our own test"). */
    start: () => setState(now => ({ ...now, words: '', offer: null })),
  };
}

export type Adding = ReturnType<typeof useAddPaneState>;

/*
 * Shows the day book for whole periods, single days and a closed month. Most scenes render the
 * full screen through a factory that adds the flags context and takes changed rights or a day to
 * open. They share one set of answers, and the vendor scenes replace the invoicing setup in it.
 * The closed month renders the inner view directly.
 */
import { useMemo } from 'react';
import { DayBookScreen } from '../../../src/finance/day-book/day-book-screen.tsx';
import { DayBookView } from '../../../src/finance/day-book/day-book-view.tsx';
import { FlagsProvider } from '../../../src/flags/flags-link.ts';
import { CLOSED_SEPTEMBER, DAY_BOOK, DAY_BOOK_ANSWERS, month, OFFICE_SETUP } from '../../made-up-day-book.ts';
import { flag } from '../../made-up-flags.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const MAY = { canRecord: true, seesSales: true, away: false, loggedInOffline: false, canCloseMonth: true };

/**
 * The changes are spread after the usual rights, so a scene states just what differs. The
 * component is made once per scene, which keeps its state between renders.
 */
const screenWith = (change: Partial<typeof MAY> & { openDay?: string } = {}) =>
  function Screen({ api, shell }: SceneLinks) {
    // Keeps the same object until the api or shell changes. A new object at each render would make
    // all readers of the context render again.
    const link = useMemo(() => ({ api, permissions: ['voucher-entries.manage'], onSynced: shell.onSynced }), [api, shell]);
    return (
      <FlagsProvider value={link}>
        <DayBookScreen {...MAY} {...change} api={api} shell={shell} />
      </FlagsProvider>
    );
  };

/**
 * Adds one finance flag to the usual answers.
 */
const answers: Scene['answers'] = {
  ...DAY_BOOK_ANSWERS,
  listFlags: [flag(1, { aggregateId: idOf(541), code: 'ACTOR_NOT_PERMITTED', area: 'finance' })],
};
const scene = (shows: Scene['shows']): Scene => ({ whole: true, answers, shows });

export const Office: Scene = scene(screenWith());
export const OneDay: Scene = scene(screenWith({ openDay: '2026-11-08' }));
/** Each vendor has a namesake. */
export const SharedVendorName: Scene = {
  ...OneDay,
  answers: {
    ...answers,
    invoicingSetup: {
      ...OFFICE_SETUP,
      vendors: OFFICE_SETUP.vendors?.flatMap(vendor => [vendor, { ...vendor, id: idOf(522) }]),
    },
  },
};
/** The lab's only vendor is retired. */
export const RetiredVendor: Scene = {
  ...OneDay,
  answers: {
    ...answers,
    invoicingSetup: { ...OFFICE_SETUP, vendors: OFFICE_SETUP.vendors?.map(vendor => ({ ...vendor, retired: true })) },
  },
};
/**
 * The scene below reuses this day, 8 November, and sets completeFrom to the 9th. Change the two
 * dates together, or the day would no longer lie before the complete part.
 */
export const WithoutSales: Scene = scene(screenWith({ seesSales: false, openDay: '2026-11-08' }));
/** A day whose entries have left this computer. */
export const OldDayWithoutSales: Scene = {
  ...WithoutSales,
  answers: {
    ...answers,
    completeFrom: '2026-11-09',
  },
};
export const LoggedInOffline: Scene = scene(screenWith({ loggedInOffline: true, openDay: '2026-11-08' }));
export const OtherLab: Scene = scene(screenWith({ away: true, openDay: '2026-10-20' }));

/** A day in a month that can be closed. */
export const October: Scene = scene(screenWith({ openDay: '2026-10-20' }));

/** A closed month with entries that arrived after it was closed. */
export const ClosedMonth: Scene = {
  answers,
  // The book is handed over ready-made, so nothing is loaded and reload does nothing. The range
  // must cover the same month as the row and the closed figures, here all of September.
  shows: ({ api, shell }) => (
    <DayBookView
      api={api}
      range={{ from: '2026-09-01', to: '2026-09-30' }}
      timeZone="Asia/Kolkata"
      shell={shell}
      book={{ data: DAY_BOOK, readAt: null, problem: null, reload: () => {} }}
      month={{ row: month('2026-09', 'closed'), closed: CLOSED_SEPTEMBER }}
      unsent={[]}
      held={[]}
    />
  ),
};

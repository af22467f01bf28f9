/*
 * Checks the wording of two warnings about closed months: the list in the dialog for closing a
 * month, and the note in the entry form. Both components are rendered to static markup and
 * compared as plain text, so changes to tags or classes don't break the tests, but changes to
 * words do.
 */
import type { MoneyMonth } from '@orvane/contracts';
import type { ReactElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { WarningList } from './close-month-dialog.tsx';
import { ClosedMonthWarning } from './closed-month-warning.tsx';

/**
 * Tags become spaces so that the texts of neighbouring elements don't run together. Then repeated
 * spaces are reduced to one.
 */
const textOf = (element: ReactElement) =>
  renderToStaticMarkup(element)
    .replaceAll(/<[^>]*>/g, ' ')
    .replaceAll(/ +/g, ' ')
    .trim();

const NOTHING = { computersBehind: [], openFlags: 0, waitingDiscounts: 0 };
const room = { id: '', name: 'Collection room', lastSyncedAt: null };
const MISSING = 'Not synced since the month ended, so entries on them are not in its figures yet:';

// Missing warnings read the same as empty ones. In the last case the computer has no name, and
// 19:30 UTC on 31 October is 1:00 am on 1 November in India, which is 5:30 hours ahead.
test.each<[MoneyMonth['warnings'], number, string]>([
  [null, 0, 'Every computer has synced since the month ended, and nothing is waiting.'],
  [NOTHING, 0, 'Every computer has synced since the month ended, and nothing is waiting.'],
  [{ ...NOTHING, openFlags: 2 }, 0, 'Still open: 2 open flags'],
  [{ ...NOTHING, waitingDiscounts: 1 }, 0, 'Still open: 1 discount request waiting'],
  [NOTHING, 2, `${MISSING} This computer · 2 entries not sent yet`],
  [{ ...NOTHING, computersBehind: [room], openFlags: 1 }, 0, `${MISSING} Collection room · never synced 1 open flag`],
  [
    { ...NOTHING, computersBehind: [{ ...room, name: '', lastSyncedAt: '2026-10-31T19:30:00Z' }] },
    0,
    `${MISSING} A computer · last synced 1 Nov 2026, 1:00 am`,
  ],
])('with the warnings %j and %i unsent entries, the dialog for closing a month says "%s"', (warnings, unsent, words) => {
  expect(textOf(<WarningList warnings={warnings} unsent={unsent} timeZone="Asia/Kolkata" />)).toBe(words);
});

// With November closed, a day in October is closed too. There is no warning for a day after the
// last closed month, without a closed month, or without a day.
test.each([
  ['2026-10-20', '2026-10', 'entry', 'This entry will be counted today, marked late for 20 Oct'],
  ['2026-10-31', '2026-11', 'change', 'This change will be counted today, marked late for 31 Oct'],
  ['2026-11-01', '2026-10', 'entry', null],
  ['2026-10-20', null, 'entry', null],
  ['', '2026-10', 'entry', null],
] as const)(
  'for the day "%s", with the months up to %s closed, the form for a new or changed entry (%s) warns: %s',
  (day, closedThrough, what, words) => {
    const said = textOf(<ClosedMonthWarning day={day} closedThrough={closedThrough} what={what} />);
    // October is fixed here because each case that expects a warning has a day in October.
    expect(said).toBe(words ? `October 2026 is closed. ${words}. October 2026’s closed figures stay as they are.` : '');
  },
);

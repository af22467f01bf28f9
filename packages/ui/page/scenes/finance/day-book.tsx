import { useEffect, useMemo, useState } from 'react';
import { DayBookScreen } from '../../../src/finance/day-book/day-book-screen.tsx';
import { DayBookView } from '../../../src/finance/day-book/day-book-view.tsx';
import { FlagsProvider } from '../../../src/flags/flags-link.ts';
import { DAY_BOOK_ANSWERS } from '../../made-up-day-book.ts';
import { flag } from '../../made-up-flags.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const MAY = { canRecord: true, seesSales: true, away: false, loggedInOffline: false, canCloseMonth: true };

const screenWith = (change: Partial<typeof MAY> & { openDay?: string } = {}) =>
  function Screen({ api, shell }: SceneLinks) {
    const link = useMemo(() => ({ api, permissions: ['voucher-entries.manage'], onSynced: shell.onSynced }), [api, shell]);
    return (
      <FlagsProvider value={link}>
        <DayBookScreen {...MAY} {...change} api={api} shell={shell} />
      </FlagsProvider>
    );
  };

const answers: Scene['answers'] = {
  ...DAY_BOOK_ANSWERS,
  listFlags: [flag(1, { aggregateId: idOf(541), code: 'ACTOR_NOT_PERMITTED', area: 'finance' })],
};
const scene = (shows: Scene['shows']): Scene => ({ whole: true, answers, shows });

export const Office: Scene = scene(screenWith());
export const OneDay: Scene = scene(screenWith({ openDay: '2026-11-08' }));
export const WithoutSales: Scene = scene(screenWith({ seesSales: false, openDay: '2026-11-08' }));
export const LoggedInOffline: Scene = scene(screenWith({ loggedInOffline: true, openDay: '2026-11-08' }));
export const OtherLab: Scene = scene(screenWith({ away: true }));

const OCTOBER = { from: '2026-10-01', to: '2026-10-31' };
const ignore = () => {};

/** A month that has ended, where its figures stand in the page itself. */
function Month({ api, shell }: SceneLinks) {
  const [version, setVersion] = useState(0);
  useEffect(() => shell.onSynced(() => setVersion(now => now + 1)), [shell]);
  return (
    <DayBookView
      api={api}
      range={OCTOBER}
      timeZone="Asia/Kolkata"
      loggedInOffline={false}
      shell={shell}
      softKey={version}
      onReport={ignore}
      onProblem={ignore}
      canClose
    />
  );
}
export const October: Scene = { answers, shows: Month };
export const September: Scene = {
  answers: {
    ...answers,
    moneyMonths: DAY_BOOK_ANSWERS.moneyMonths.map(row => ({ ...row, month: row.status === 'closed' ? '2026-10' : row.month })),
    closedMonth: { ...DAY_BOOK_ANSWERS.closedMonth, month: '2026-10' },
  },
  shows: Month,
};

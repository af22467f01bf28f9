/*
 * Shows the finance reports for an owner, for a single day, for an offline login and for someone
 * with few rights. A factory fills in all the views and lets a scene override any prop. The
 * approver's scene skips the outer screen and renders the reports directly.
 */
import { Reports } from '../../../src/finance/reports/reports.tsx';
import { ReportsScreen } from '../../../src/finance/reports/reports-screen.tsx';
import { REPORT_ANSWERS } from '../../made-up-finance-reports.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const ALL = { salesView: true, costsView: true, clientsView: true };

/**
 * Takes the type of the props from the component itself, so the scenes follow when its props
 * change.
 */
const screenWith = (more: Partial<Parameters<typeof ReportsScreen>[0]> = {}) =>
  function Screen({ api, shell }: SceneLinks) {
    return <ReportsScreen {...ALL} api={api} shell={shell} loggedInOffline={false} {...more} />;
  };

export const Owner: Scene = { whole: true, answers: REPORT_ANSWERS, shows: screenWith() };
export const OneDay: Scene = { whole: true, answers: REPORT_ANSWERS, shows: screenWith({ collectionDay: '2026-11-20' }) };
export const LoggedInOffline: Scene = { whole: true, answers: REPORT_ANSWERS, shows: screenWith({ loggedInOffline: true }) };
/** A user who may only approve results. The lab's time zone can't be loaded for them. */
export const Approver: Scene = {
  whole: true,
  answers: REPORT_ANSWERS,
  // Passes the time zone by hand, since the outer screen isn't there to supply it.
  shows: ({ api, shell }) => <Reports salesView={false} api={api} shell={shell} loggedInOffline={false} timeZone="UTC" />,
};

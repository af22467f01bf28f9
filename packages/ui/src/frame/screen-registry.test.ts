import type { SessionState } from '@orvane/contracts';
import { ALL_PERMISSIONS, LOGGED_OUT } from '@orvane/domain';
import { isValidElement } from 'react';
import { expect, test } from 'vitest';
import type { Bridge } from '../../../../src/shared/index.ts';
import type { ScreenId } from './menu/screen-table.ts';
import { screensOf } from './screen-registry.tsx';
import type { ShellLink } from './shell-link.ts';

const api = {} as Bridge;

function screensFor(permissions: readonly string[], state: Partial<SessionState> = {}) {
  const user = { staffId: 'me', name: 'Meera', permissions: [...permissions], pinSet: true, offline: false };
  const readSessionAgain = async () => {};
  const screens = screensOf({
    api,
    user,
    loggedInOffline: false,
    state: { ...LOGGED_OUT, ...state },
    manualRelease: true,
    readSessionAgain,
  });
  /** What the screen is handed. */
  function given(id: ScreenId) {
    const drawn = screens[id]?.({} as ShellLink);
    return isValidElement<Record<string, unknown>>(drawn) ? drawn.props : {};
  }
  return { screens, given };
}

test('a screen is handed only what the person may see', () => {
  const all = screensFor(ALL_PERMISSIONS);
  const few = screensFor(ALL_PERMISSIONS.filter(may => !/^(audit-log|cash-drawers|finance-reports)\./.test(may)));
  for (const id of ['doctors', 'tests', 'packages', 'equipment'] as const) {
    expect([all.given(id).audit, few.given(id).audit]).toEqual([api, null]);
  }
  expect([all.given('invoices').summary, few.given('invoices').summary]).toEqual([expect.any(Function), undefined]);
  expect(Object.keys(all.given('outlab-rates'))).toEqual(['api', 'loggedInOffline']);
  expect([all.screens.labs, screensFor([], { companyAdmin: true }).screens.labs]).toEqual([undefined, expect.any(Function)]);
});

test('at another lab only the day book is left of this computer’s own screens', () => {
  const { screens, given } = screensFor(ALL_PERMISSIONS, { homeLabId: 'kayal', actingLabId: 'hills' });
  const own: ScreenId[] = ['home', 'to-collect', 'worklist', 'by-run', 'approvals', 'revised', 'invoices', 'report-handover'];
  expect([...own, 'cash-count', 'patients', 'flags', 'clients'].filter(id => id in screens)).toEqual(['flags', 'clients']);
  expect(given('day-book').away).toBe(true);
  // What the lab's server is asked for needs an online login; any other screen would show this computer's own lab.
  expect((Object.keys(screens) as ScreenId[]).filter(id => !('loggedInOffline' in given(id)))).toEqual([]);
});

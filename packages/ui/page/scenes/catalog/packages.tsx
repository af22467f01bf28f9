/*
 * Shows the packages screen on a fake server that can save. A scene passes its packages, which the
 * server copies and then changes as the user saves. Test costs come from a small table in paise,
 * so a package can contain tests whose cost isn't known.
 */
import type { Package } from '@orvane/contracts';
import { PackagesScreen, type PackagesScreenProps } from '../../../src/catalog/packages/packages-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { BLOOD_COUNT, catalogAnswers, HAEMOGLOBIN, PACKAGE, WOMEN } from '../../made-up-catalog.ts';
import { idOf } from '../../made-up-lab.ts';
import { rateLine } from '../../made-up-sources.ts';
import type { Scene } from '../../scene.ts';

const OLD: Package = { ...PACKAGE, id: idOf(853), shortCode: 'CAMP', name: 'Camp 2025', active: false };

const COSTS = new Map([
  [BLOOD_COUNT.id, 12_000],
  [HAEMOGLOBIN.id, 4_050],
]);

/** A fake server for packages. It stores changes while the scene is open. */
function packageAnswers(packages: readonly Package[]) {
  // A copy that is replaced at each save, so the scene's own list stays as it was.
  let held = [...packages];
  return {
    listPackages: () => held,
    // New packages arrive without an id and share this one, so a second new package takes the
    // place of the first.
    savePackage: ({ id = idOf(860), ...sent }) => {
      const before = held.find(one => one.id === id);
      // Uses the state that was sent, then the stored one, then active. The ?? operator lets false
      // through, so saving the inactive CAMP without a state leaves it inactive.
      const saved: Package = { ...sent, id, active: sent.active ?? before?.active ?? true };
      // Removing the old entry first keeps ids unique. The saved package moves to the end of the
      // list.
      held = [...held.filter(one => one.id !== id), saved];
      return saved;
    },
    testSourceRates: id => {
      const cost = COSTS.get(id);
      // No rate gives an empty list, not a line with a cost of zero.
      return cost === undefined ? [] : [rateLine(id, cost)];
    },
  } satisfies Answers;
}

const shown = (packages: readonly Package[], change: Partial<PackagesScreenProps> = {}, answers: Answers = {}): Scene => ({
  whole: true,
  answers: { ...catalogAnswers(), ...packageAnswers(packages), ...answers },
  shows: ({ api, shell }) => <PackagesScreen api={api} loggedInOffline={false} shell={shell} seesCosts audit={api} {...change} />,
});

export const Packages = shown([PACKAGE, WOMEN, OLD]);
export const ManyWarnings = shown([WOMEN, { ...PACKAGE, shortCode: 'ZZZ' }]);
export const WithoutCosts = shown([PACKAGE, WOMEN, OLD], { seesCosts: false, audit: null });
export const Empty = shown([]);
export const LoggedInOffline = shown([PACKAGE], { loggedInOffline: true });

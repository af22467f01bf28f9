/*
 * Shows the equipment screen with machines in use, a retired machine, no machines and an offline
 * login. The builder layers the catalog answers, the source answers and the scene's own, in that
 * order, so a later one replaces an earlier one of the same name.
 */
import { EquipmentScreen, type EquipmentScreenProps } from '../../../src/catalog/sources/equipment-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { BLOOD_COUNT, catalogAnswers, FSH, HAEMOGLOBIN, OLD_TEST } from '../../made-up-catalog.ts';
import { CELL_COUNTER, OLD_ANALYSER, sourceAnswers } from '../../made-up-sources.ts';
import type { Scene } from '../../scene.ts';

const shown = (change: Partial<EquipmentScreenProps> = {}, answers: Answers = {}): Scene => ({
  whole: true,
  answers: { ...catalogAnswers(), ...sourceAnswers(), ...answers },
  // Starts with every right switched on and the api as the source of the history. The changes come
  // last, so a scene can switch a right off with false, or the history with null.
  shows: ({ api, shell }) => (
    <EquipmentScreen
      api={api}
      loggedInOffline={false}
      shell={shell}
      seesCosts
      makesVendors
      canEditTests
      audit={api}
      {...change}
    />
  ),
});

export const Equipment = shown();
/** A retired machine that still has three tests. Only one other machine is in use. */
export const RetiredWithTests = shown(
  { seesCosts: false, audit: null },
  {
    ...catalogAnswers(
      [HAEMOGLOBIN, BLOOD_COUNT, FSH, OLD_TEST].map(test => ({ ...test, defaultSourceId: OLD_ANALYSER.sourceId })),
    ),
    listEquipment: [OLD_ANALYSER, CELL_COUNTER],
  },
);
export const Empty = shown({}, sourceAnswers([]));
export const LoggedInOffline = shown({ loggedInOffline: true });

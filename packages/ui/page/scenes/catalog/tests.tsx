import { TestsScreen, type TestsScreenProps } from '../../../src/catalog/tests/tests-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { BLOOD_COUNT, catalogAnswers, FSH, HAEMOGLOBIN } from '../../made-up-catalog.ts';
import type { Scene } from '../../scene.ts';

const shown = (change: Partial<TestsScreenProps> = {}, answers: Answers = {}): Scene => ({
  whole: true,
  answers: { ...catalogAnswers(), ...answers },
  shows: ({ api, shell }) => (
    <TestsScreen api={api} loggedInOffline={false} shell={shell} seesCosts makesVendors canEditRules audit={api} {...change} />
  ),
});

const opened = (id: string, tab?: string) => ({ open: { kind: 'catalog-test', id, ...(tab && { tab }) } }) as const;

export const Tests = shown();
export const ThirtyParameters = shown(opened(BLOOD_COUNT.id));
export const Details = shown(opened(BLOOD_COUNT.id, 'Details'));
export const Outlab = shown(opened(FSH.id));
export const Update = shown(opened(HAEMOGLOBIN.id, 'Update'));
export const RulesOnly = shown({ ...opened(FSH.id), canEditTests: false });
export const Empty = shown({}, catalogAnswers([]));
export const LoggedInOffline = shown({ loggedInOffline: true });
export const Refused = shown(
  {},
  {
    listCatalogTests: () => {
      throw new Error('OFFLINE');
    },
  },
);

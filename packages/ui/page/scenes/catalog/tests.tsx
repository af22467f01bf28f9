/*
 * Shows the tests screen with a chosen test and tab, and with refusals, imports and copied rules.
 * The builder spreads the scene's answers over the catalog and source answers, and its props over
 * a user with wide rights. A scene that opens a test made here must also pass catalog answers that
 * contain it, or there is nothing to open. The copying scene also keeps a counter outside its
 * answers.
 */
import { TestsScreen, type TestsScreenProps } from '../../../src/catalog/tests/tests-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import {
  BLOOD_COUNT,
  catalogAnswers,
  catalogTest,
  FSH,
  HAEMOGLOBIN,
  parameter,
  rule,
  suggestion,
} from '../../made-up-catalog.ts';
import { idOf } from '../../made-up-lab.ts';
import { sourceAnswers } from '../../made-up-sources.ts';
import type { Scene } from '../../scene.ts';

const shown = (change: Partial<TestsScreenProps> = {}, answers: Answers = {}): Scene => ({
  whole: true,
  answers: { ...catalogAnswers(), ...sourceAnswers(), ...answers },
  shows: ({ api, shell }) => (
    <TestsScreen api={api} loggedInOffline={false} shell={shell} seesCosts makesVendors canEditRules audit={api} {...change} />
  ),
});

/**
 * Leaves the tab key out when no tab is given. The const assertion keeps the kind as the exact
 * text instead of any string.
 */
const opened = (id: string, tab?: string) => ({ open: { kind: 'catalog-test', id, ...(tab && { tab }) } }) as const;

export const Tests = shown();
export const ThirtyParameters = shown(opened(BLOOD_COUNT.id));
export const Details = shown(opened(BLOOD_COUNT.id, 'Details'));
export const Haemoglobin = shown(opened(HAEMOGLOBIN.id));
export const HaemoglobinDetails = shown(opened(HAEMOGLOBIN.id, 'Details'));
/**
 * Both ranges have an upper limit only: 15 for men and 20 for women.
 */
const FROM_MASTER = catalogTest(581, 'ESR', 'Sedimentation rate', [
  parameter('ESR', 'Sedimentation rate', {
    rules: [suggestion(681, { sex: 'male', low: null, high: 15 }), suggestion(682, { sex: 'female', low: null, high: 20 })],
  }),
]);
/** A test that was just added from the master catalog, so its reference ranges aren't in force yet. */
export const RangesNotInForce = shown(opened(FROM_MASTER.id, 'Details'), catalogAnswers([FROM_MASTER, HAEMOGLOBIN]));
const UREA = catalogTest(583, 'UREA', 'Urea', [parameter('UREA', 'Urea', { rules: [rule(683, { assumed: true })] })]);
/** An earlier version of the program kept the rules active when the unit of this test was changed. */
export const RulesForOldUnit = shown(opened(UREA.id), catalogAnswers([UREA]));
const NOTHING_TO_ENTER = catalogTest(582, 'SWAB', 'Throat swab', []);
export const NoParameters = shown(opened(NOTHING_TO_ENTER.id), catalogAnswers([NOTHING_TO_ENTER]));
export const Outlab = shown(opened(FSH.id));
export const Update = shown(opened(HAEMOGLOBIN.id, 'Update'));
export const WhereItRuns = shown(opened(BLOOD_COUNT.id, 'Where it runs'));
/**
 * The tab that shows where a test runs, for a user who may neither see costs nor create vendors.
 */
export const WithoutCosts = shown({ ...opened(BLOOD_COUNT.id, 'Where it runs'), seesCosts: false, makesVendors: false });
/** Clicking "Price list" opens this file. */
export const PriceFile = shown(
  {},
  {
    saveTableFile: { saved: true },
    openTableFile: {
      name: 'Prices 2026-02-01.xlsx',
      rows: [
        ['Code', 'Price (₹)'],
        ['CBC', '450'],
        ['HB', '420'],
        ['FSH', '1,250.50'],
      ],
    },
  },
);
/**
 * The right to edit rules stays on, because the builder sets it and this scene doesn't change it.
 */
export const RulesOnly = shown({ ...opened(FSH.id), canEditTests: false });
/**
 * The number in rules is the id of the first rule, and 0 means no rules at all. With 650 the three
 * parameters get rules 650, 651 and 652.
 */
const panel = (id: number, shortCode: string, name: string, rules: number) =>
  catalogTest(
    id,
    shortCode,
    name,
    ['A', 'B', 'C'].map((code, at) => parameter(code, `Count ${code}`, { order: at, rules: rules ? [rule(rules + at)] : [] })),
  );
/**
 * Both panels have the parameters A, B and C, so the rules of the full one have a counterpart in
 * the empty one.
 */
const panels = catalogAnswers([panel(571, 'FROM', 'Full panel', 650), panel(572, 'TO', 'Empty panel', 0)]);
/**
 * Lives as long as the module, so opening the scene again doesn't bring the refusal back. Loading
 * the page again does.
 */
let refusals = 1;

/** The server refuses the rules of the second parameter at the first attempt. */
export const Copying = shown(opened(idOf(571)), {
  ...panels,
  saveRules: (...sent) => {
    // The code is checked first, so saving A or C doesn't use up the refusal. The first save of B
    // finds 1, lowers it to 0 and fails. The next one finds 0 and goes through.
    if (sent[1] === 'B' && refusals-- > 0) throw new Error('RULES_OVERLAP');
    return panels.saveRules(...sent);
  },
});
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

/*
 * Shows the rates that outside labs charge, and the import of a rate file. The answers depend on
 * the vendor or test that is asked for, so choosing another vendor on the screen changes the list.
 * Amounts are in paise: 25,050 is ₹250.50.
 */
import type { VendorTestCost } from '@orvane/contracts';
import { OutlabRatesScreen } from '../../../src/catalog/sources/outlab-rates-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { BLOOD_COUNT, catalogAnswers, FSH, HAEMOGLOBIN } from '../../made-up-catalog.ts';
import { idOf } from '../../made-up-lab.ts';
import { OUTLAB, rateLine, sourceAnswers, VENDORS_SETUP } from '../../made-up-sources.ts';
import type { Scene } from '../../scene.ts';

const ANCHOR = { id: idOf(933), name: 'Anchor Labs', categoryId: idOf(941), phone: null, retired: false };

/**
 * A null cost stands for a test without a rate, so it gets no start day either.
 */
const cost = ({ id, content }: typeof FSH, costPaise: number | null, isDefault = false): VendorTestCost => ({
  testId: id,
  shortCode: content.shortCode,
  testName: content.name,
  costPaise,
  fromDay: costPaise === null ? null : '2026-01-01',
  isDefault,
});

const shown = (answers: Answers = {}, loggedInOffline = false): Scene => ({
  whole: true,
  answers: {
    ...catalogAnswers(),
    ...sourceAnswers(),
    getInvoicingSetup: { ...VENDORS_SETUP, vendors: [...(VENDORS_SETUP.vendors ?? []), ANCHOR] },
    // Any vendor other than the first gets the second list, in which the blood count has no rate.
    vendorTestCosts: id =>
      id === OUTLAB.id
        ? [cost(FSH, 30_000, true), cost(BLOOD_COUNT, 45_000)]
        : [cost(FSH, 25_050), cost(BLOOD_COUNT, null), cost(HAEMOGLOBIN, 5000)],
    testSourceRates: id => [rateLine(id, 25_050, { sourceId: idOf(906), sourceName: ANCHOR.name, vendorId: ANCHOR.id })],
    openTableFile: {
      name: 'Outlab rates.csv',
      rows: [
        ['code', 'outlab', 'rate', 'from'],
        ['FSH', 'Anchor Labs', '240', '2026-02-01'],
      ],
    },
    // Sends the rows back twice to show both outcomes. One row becomes two lines, the first new
    // and the second refused, which fits the fixed counts of 1 and 1. Two rows would give four
    // lines, three of them refused, so keep one row of rates in the file above.
    previewRates: rows => ({
      added: 1,
      refused: 1,
      lines: [...rows, ...rows].map((row, index) => ({
        ...row,
        testId: FSH.id,
        testName: FSH.content.name,
        vendorId: ANCHOR.id,
        currentPaise: 25_050,
        state: index === 0 ? ('new' as const) : ('refused' as const),
        problem: index === 0 ? null : ('RATE_BACKDATED' as const),
      })),
    }),
    ...answers,
  },
  shows: ({ api }) => <OutlabRatesScreen api={api} loggedInOffline={loggedInOffline} />,
});

export const Rates = shown();
export const NoOutlab = shown({ getInvoicingSetup: { ...VENDORS_SETUP, vendors: [] } });
export const LoggedInOffline = shown({}, true);

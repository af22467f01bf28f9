/*
 * Defines scenes for the approvals screen on a fake server that remembers decisions. All tests of
 * today and yesterday sit in one map by id, and the invoice lines are built from it again on each
 * request. Approving a test or sending it back changes its stage in the map, so the next list and
 * the next single read agree.
 */
import type { LabTestView, WorkInvoiceLine } from '@orvane/application';
import type { Permission } from '@orvane/domain';
import { LabApprovalsScreen } from '../../../src/laboratory/approvals/approvals-screen.tsx';
import { bloodCount, childsEnzyme, glucose, lineOfViews, SIX_INVOICES, smear, urine } from '../../made-up-approvals.ts';
import type { Answers } from '../../made-up-bridge.ts';
import { at, dayPage, TODAY } from '../../made-up-invoices.ts';
import { step } from '../../made-up-steps.ts';
import { refuse } from '../../refuse.ts';
import type { Scene } from '../../scene.ts';

const YESTERDAY = '2026-11-07';

/** A fake server on which each test waits until it is approved or sent back. */
function answers(
  invoices: readonly (readonly LabTestView[])[],
  earlier: readonly (readonly LabTestView[])[],
  password = 'right',
): Answers {
  const views = new Map([...invoices, ...earlier].flat().map(view => [view.labTestId, view]));
  // Only a submitted test can be decided. A second decision on the same test throws, and so does
  // an unknown id, because its stage is `undefined`.
  const decide = (labTestId: string, stage: 'released' | 'in-progress') => {
    const view = views.get(labTestId);
    if (view?.state.stage !== 'submitted') throw new Error('NOT_SUBMITTED');
    // The view is replaced by a copy, so the objects passed in by the scene stay unchanged.
    views.set(labTestId, { ...view, state: { ...view.state, stage } });
  };
  // The given tests supply only ids and their order. Their present state comes from the map.
  const lineOf = (tests: readonly LabTestView[], change?: Partial<WorkInvoiceLine>) =>
    lineOfViews(
      tests.map(({ labTestId }) => views.get(labTestId)).filter(view => view !== undefined),
      change,
    );
  const old = () => earlier.map(tests => lineOf(tests, { placedAt: at('16:00', YESTERDAY), readyAt: at('18:00', YESTERDAY) }));
  // Without ids all lines are wanted. An empty list of ids yields no lines.
  const wanted = (lines: WorkInvoiceLine[], ids?: string[]) =>
    ids ? lines.filter(({ patientInvoiceId }) => ids.includes(patientInvoiceId)) : lines;
  return {
    workInvoiceList: (day = TODAY, ids) => {
      // Any day other than today and yesterday has no invoices.
      const lines = day === TODAY ? invoices.map(tests => lineOf(tests)) : day === YESTERDAY ? old() : [];
      return dayPage(wanted(lines, ids), day);
    },
    openWorkInvoices: old,
    test: id => views.get(id) ?? refuse('TEST_NOT_FOUND'),
    approve: (tests, secret) => {
      // The password is checked before the loop, so a wrong one releases nothing.
      if (secret !== password) refuse('WRONG_SECRET');
      // Tests are released one by one. If one of them is not submitted, the ones before it stay
      // released.
      for (const { labTestId } of tests) decide(labTestId, 'released');
      return [];
    },
    sendBack: id => {
      decide(id, 'in-progress');
      return step('LabTestSentBack', '12:00');
    },
  };
}

const shown = (
  invoices: readonly (readonly LabTestView[])[],
  earlier: readonly (readonly LabTestView[])[] = [],
  permissions: Permission[] = ['lab-test-results.approve'],
): Scene => ({
  whole: true,
  answers: answers(invoices, earlier),
  shows: ({ api, shell }) => <LabApprovalsScreen api={api} shell={shell} permissions={permissions} />,
});

export const Waiting = shown(
  [[bloodCount(7), glucose(7)], [{ ...urine(8), priority: 'stat' }], [smear(9), glucose(9)]],
  [[childsEnzyme(3)]],
);
export const Nothing = shown([]);
/**
 * The remainder is 4 at the indexes 4, 13, 22 and 31, so invoices 5, 14, 23 and 32 hold a blood
 * count and the other 36 a glucose.
 */
export const Forty = shown(
  Array.from({ length: 40 }, (_, index) => [index % 9 === 4 ? bloodCount(index + 1) : glucose(index + 1)]),
);

/** For the test that types random keys. The password begins with the shortcut of "Send back". */
export const ByHeart: Scene = {
  ...Nothing,
  /** The getter creates a new server each time the scene is opened. */
  get answers() {
    return answers(SIX_INVOICES, [], 'ba1');
  },
};

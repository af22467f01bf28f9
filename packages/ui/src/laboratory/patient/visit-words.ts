// Short texts about a patient's visit: how many results are released, how many are flagged, and who pays.
import type { LineTest, MarkedResult, WorkInvoiceLine } from '@orvane/application';
import { isFlaggedMark } from '@orvane/domain';
import type { PillTone } from '@orvane/ui-kit';
import { formatRupees } from '../../words/money-text.ts';
import { isBlank } from '../entry/entry-model.ts';
import { isNewSampleNeeded, NEW_SAMPLE_NEEDED } from '../work-item/item-progress.ts';

type Visit = Pick<WorkInvoiceLine, 'tests'>;

export const releasedValues = ({ results = [] }: Pick<LineTest, 'results'>): MarkedResult[] =>
  results.filter(result => result.released && !isBlank(result));

function resultsOf({ tests }: Visit) {
  const counted = tests.filter(({ stage }) => stage !== 'not-done');
  const released = counted.filter(({ stage }) => stage === 'released');
  const values = released.flatMap(releasedValues);
  return {
    counted: counted.length,
    isWhole: released.length === counted.length,
    share: `${released.length} of ${counted.length} released`,
    areNormal: values.length > 0 && released.every(({ filled }) => filled) && values.every(({ mark }) => mark === 'normal'),
    flagged: values.filter(({ mark }) => isFlaggedMark(mark)).length,
  };
}

export type VisitStanding = { words: string; look: 'quiet' | 'flagged' | 'ok' };

/**
 * Summarises a visit's results, such as "Released · 2 flagged". Says "All normal" only if every value of the released tests was
 * entered, checked and is normal.
 */
export function summariseVisitResults(visit: Visit): VisitStanding {
  const { counted, isWhole, share, areNormal, flagged } = resultsOf(visit);
  if (counted === 0) return { words: '—', look: 'quiet' };
  const words = isWhole ? 'Released' : share;
  if (flagged > 0) return { words: `${words} · ${flagged} flagged`, look: 'flagged' };
  return areNormal ? { words: `${words} · All normal`, look: 'ok' } : { words, look: 'quiet' };
}

export type VisitTag = { text: string; tone: PillTone };

export function resultTag(visit: Visit): VisitTag {
  if (isNewSampleNeeded(visit.tests)) return NEW_SAMPLE_NEEDED;
  const { counted, isWhole, share, flagged } = resultsOf(visit);
  if (counted === 0) return { text: '—', tone: 'neutral' };
  if (!isWhole) return { text: share, tone: 'soon' };
  return flagged > 0 ? { text: `Released · ${flagged} flagged`, tone: 'soon' } : { text: 'Released', tone: 'ok' };
}

/** Says who pays for a visit and what is owed. A client that sends a patient doesn't always pay for them. */
export function moneyTag(visit: Pick<WorkInvoiceLine, 'clientPays' | 'clientName' | 'balanceDuePaise'>): VisitTag {
  if (visit.clientPays) return { text: visit.clientName === null ? 'Client' : `Client: ${visit.clientName}`, tone: 'neutral' };
  if (visit.balanceDuePaise > 0) return { text: `Owes ${formatRupees(visit.balanceDuePaise)}`, tone: 'late' };
  return { text: 'Paid', tone: 'ok' };
}

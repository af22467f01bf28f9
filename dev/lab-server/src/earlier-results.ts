// Finds a patient's earlier lab results: the released value of each parameter from the latest invoice that has one.
import type { EarlierResults, LabTestChainChosen, LabTestLog, PatientOrderOpened, SyncedEntry } from '@orvane/contracts';
import { type ChainedEvent, labTestChains, mergeChainChoices, testState } from '@orvane/domain';
import type { Lab } from './lab.ts';

type Results = EarlierResults['results'];

export function earlierResults({ log }: Pick<Lab, 'log'>, patientId: string): Results {
  const latest = new Map<string, Results[number] & { placedAt: string }>();
  for (const group of log.invoicesOfPatient(patientId)) {
    const placedAt = group.find(({ type }) => type === 'PatientInvoiceIssued')?.occurredAt;
    // The time of issue is what invoices are compared by, so a group without that entry is
    // skipped, as is a cancelled one.
    if (!placedAt || group.some(({ type }) => type === 'PatientInvoiceCancelled')) continue;
    const orders = group.filter(({ type }) => type === 'PatientOrderOpened');
    for (const test of orders.flatMap(({ payload }) => (payload as PatientOrderOpened).tests)) {
      for (const result of releasedResults(test, group)) {
        // Keyed by test and parameter, such as "hb HB", so the values returned can come from
        // different invoices.
        const key = `${result.testId} ${result.code}`;
        const held = latest.get(key);
        // The strict comparison keeps the value already held when two invoices have the same time.
        // releasedResults has dropped blank values by now, so they can't replace an older value
        // here.
        if (!held || Date.parse(held.placedAt) < Date.parse(placedAt)) latest.set(key, { ...result, placedAt });
      }
    }
  }
  return [...latest.values()];
}

function releasedResults({ id: labTestId, content }: PatientOrderOpened['tests'][number], group: SyncedEntry[]): Results {
  const events = group.filter(entry => isOf(entry, 'lab-test-log', labTestId)).map(toEvent);
  const choices = group
    .filter(entry => isOf(entry, 'lab-test-chain', labTestId))
    .map(entry => entry.payload as LabTestChainChosen);
  const chains = labTestChains(events, mergeChainChoices(choices));
  // A test whose records still form rival chains gives no results, because it isn't settled which
  // work is valid. The choices merged above can end the split.
  if (chains.split) return [];
  const version = testState(chains.events).versions.at(-1);
  if (!version) return [];
  const { releasedAt } = version;
  return version.results
    .filter(({ value }) => value.trim() !== '')
    .map(({ code, value }) => {
      // The unit comes from the test as it was ordered, and is undefined if the order doesn't list
      // this code.
      const unit = content.parameters.find(parameter => parameter.code === code)?.unit;
      return { testId: content.testId, code, value, unit, releasedAt };
    });
}

const isOf = (entry: SyncedEntry, aggregateType: string, labTestId: string): boolean =>
  entry.aggregateType === aggregateType && (entry.payload as { labTestId: string }).labTestId === labTestId;

const toEvent = (entry: SyncedEntry): ChainedEvent => ({
  ...(entry.payload as LabTestLog),
  id: entry.aggregateId,
  at: entry.occurredAt,
  staffId: entry.actorId ?? '',
});

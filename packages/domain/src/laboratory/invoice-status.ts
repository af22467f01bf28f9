import type { LabTestStage } from './test-state.ts';

export type PatientInvoiceStatus =
  'cancelled' | 'handed-over' | 'partly-handed-over' | 'ready' | 'partly-ready' | 'awaiting-collection' | 'in-the-lab';

export interface InvoiceProgress {
  cancelled: boolean;
  /**
   * True if no test is pending and one handed-over report contains all the latest results. Several partial reports together
   * aren't enough.
   */
  handedOverComplete: boolean;
  handedOverAny: boolean;
  stages: readonly LabTestStage[];
}

/** Returns how much of the work on an invoice is done. Tests that users decided not to do (`not-done`) count as finished. */
export function patientInvoiceStatus({
  cancelled,
  handedOverComplete,
  handedOverAny,
  stages,
}: InvoiceProgress): PatientInvoiceStatus {
  if (cancelled) return 'cancelled';
  if (handedOverComplete) return 'handed-over';
  if (handedOverAny) return 'partly-handed-over';
  if (stages.length === 0) return 'awaiting-collection';
  const worked = stages.filter(stage => stage !== 'not-done');
  if (worked.every(stage => stage === 'released')) return 'ready';
  if (worked.includes('released')) return 'partly-ready';
  return worked.every(stage => stage === 'waiting') ? 'awaiting-collection' : 'in-the-lab';
}

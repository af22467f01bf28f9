// Checks which step a lab test may take next. The lab's server applies the same rule to the records it receives.
import type { ApprovalMode } from '@orvane/contracts';
import { DomainError } from '../error.ts';
import type { LabEvent } from './lab-events.ts';
import type { LabTestState } from './test-state.ts';

/** Throws if the test's state or the lab's approval mode doesn't allow a new event. */
export function checkLabEvent({ stage }: LabTestState, event: LabEvent, mode: ApprovalMode): void {
  if (event.type === 'LabTestSourceChanged') return;
  if (event.type === 'LabTestClaimed') {
    if (stage === 'collected' || stage === 'in-progress' || stage === 'submitted') return;
    throw new DomainError('NOT_CLAIMABLE', 'Only a collected test not yet released can be claimed');
  }
  if (event.type === 'LabTestReopened') {
    if (stage !== 'not-done') throw new DomainError('NOT_NOT_DONE', 'The test is not marked not done');
    reasonRequired(event.reason, 'A reason');
    return;
  }
  if (stage === 'not-done') throw new DomainError('IS_NOT_DONE', 'The test is marked not done; reopen it first');
  if (stage === 'released' && event.type !== 'LabTestRevised' && event.type !== 'LabTestSloBreachReasonAdded') {
    throw new DomainError('ALREADY_RELEASED', 'The test is released; only a revision can change it');
  }

  const waiting = stage === 'waiting';
  switch (event.type) {
    case 'LabTestSampleCollected':
      if (Date.parse(event.collectedAt) > Date.parse(event.at)) {
        throw new DomainError('COLLECTED_IN_FUTURE', 'The collection time is later than now');
      }
      break;
    case 'LabTestSampleRejected':
      if (waiting) throw new DomainError('NOT_COLLECTED', 'There is no sample to reject');
      reasonRequired(event.reason, 'A reason');
      break;
    case 'LabTestSampleCollectionUndone':
      if (waiting) throw new DomainError('NOT_COLLECTED', 'There is no collection to undo');
      if (stage !== 'collected') throw new DomainError('VALUES_SAVED', 'Values are saved; reject the sample instead');
      break;
    case 'LabTestResultsSaved':
      if (waiting) throw notCollected();
      break;
    case 'LabTestSubmitted':
      if (waiting) throw notCollected();
      if (mode === 'automatic') {
        throw new DomainError('AUTOMATIC_MODE', 'Results release on submit; nothing is sent for approval');
      }
      break;
    case 'LabTestSentBack':
      if (stage !== 'submitted') throw notSubmitted();
      reasonRequired(event.note, 'A note');
      break;
    case 'LabTestReleased':
      if (waiting) throw notCollected();
      if (event.mode === 'auto' && mode === 'manual') {
        throw new DomainError('MANUAL_MODE', 'Results need an approver in manual mode');
      }
      if (event.mode === 'approved' && stage !== 'submitted') throw notSubmitted();
      break;
    case 'LabTestRevised':
      if (stage !== 'released') throw new DomainError('NOT_RELEASED', 'Only a released test can be revised');
      reasonRequired(event.reason, 'A reason');
      break;
    case 'LabTestMarkedNotDone':
    case 'LabTestSloBreachReasonAdded':
      reasonRequired(event.reason, 'A reason');
      break;
  }
}

export function reasonRequired(text: string, what: 'A reason' | 'A note'): void {
  if (text.trim() === '') throw new DomainError('REASON_REQUIRED', `${what} is needed`);
}

const notCollected = () => new DomainError('NOT_COLLECTED', 'The sample is not collected');
const notSubmitted = () => new DomainError('NOT_SUBMITTED', 'The test is not waiting for approval');

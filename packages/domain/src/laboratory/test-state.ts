// Calculates the state of a test on a lab order. The state isn't stored, but follows from the test's log.
import type { PatientInvoiceReportSignatoryCopy, ResultEntry } from '@orvane/contracts';
import { type LabEvent, outsideChains } from './lab-events.ts';

export type LabTestStage = 'waiting' | 'collected' | 'in-progress' | 'submitted' | 'released' | 'not-done';

export interface SampleCollection {
  collectedAt: string;
  collectedBy: string;
  rejectedAt: string | null;
  rejectReason: string | null;
}

export interface ReleasedVersion {
  /** The number of this version: 1 for the first release, and one more for each revision. */
  version: number;
  results: readonly ResultEntry[];
  remark: string;
  patientInvoiceReportSignatories: readonly PatientInvoiceReportSignatoryCopy[];
  releasedAt: string;
  releasedBy: string;
  mode: 'auto' | 'approved' | 'revised';
  /** Why released results were corrected; null for the first release. */
  reason: string | null;
}

export interface LabTestState {
  stage: LabTestStage;
  collections: readonly SampleCollection[];
  /** The collection time of the latest sample that wasn't rejected. The turnaround time is counted from that moment. */
  clockStartedAt: string | null;
  /** When the test was first released. The turnaround time ends at that moment, even if the results are revised later. */
  releasedAt: string | null;
  /** How many versions of the results were released. Each correction is released as a new version. */
  version: number;
  results: readonly ResultEntry[];
  remark: string;
  sentBackNote: string | null;
  /**
   * Why the test couldn't be done, if it was reopened since. Becomes null once its results are submitted again, or if it needs a
   * new sample.
   */
  earlierNotDoneReason: string | null;
  /**
   * True after an approver has sent the test back, until its results are saved or submitted again or its sample is rejected. Also
   * true after the test was marked as not done and reopened, because its old results may be wrong.
   */
  isUnchangedSinceSentBack: boolean;
  sloBreachReasons: readonly string[];
  /**
   * The id of the last event that has an `after` field. The next event must have this id in its own `after` field, so that
   * conflicting changes are detected.
   */
  latestId: string | null;
  /** The staff member who works on the test: the last one to claim it or to save values. */
  claimedBy: string | null;
  versions: readonly ReleasedVersion[];
}

/**
 * Calculates a test's state from its events, oldest first. The events aren't checked again, because they were checked when they
 * were recorded.
 */
export function testState(events: readonly LabEvent[]): LabTestState {
  const collections: SampleCollection[] = [];
  const versions: ReleasedVersion[] = [];
  const sloBreachReasons: string[] = [];
  let results: readonly ResultEntry[] = [];
  let remark = '';
  let saved = false;
  let submitted = false;
  let notDoneReason: string | null = null;
  let sentBackNote: string | null = null;
  let earlierNotDoneReason: string | null = null;
  let isSavedSinceSentBack = false;
  let latestId: string | null = null;
  let claimedBy: string | null = null;
  let claimedAt = Number.NEGATIVE_INFINITY;

  // Several computers may record who works on the test, and their records arrive in any order. The record with the latest time
  // counts.
  const claim = ({ at, staffId }: LabEvent) => {
    const instant = Date.parse(at);
    if (instant < claimedAt) return;
    claimedAt = instant;
    claimedBy = staffId;
  };

  for (const event of events) {
    if (!outsideChains(event)) latestId = event.id;
    switch (event.type) {
      case 'LabTestSampleCollected':
        collections.push({
          collectedAt: event.collectedAt,
          collectedBy: event.collectedBy,
          rejectedAt: null,
          rejectReason: null,
        });
        break;
      case 'LabTestSampleRejected': {
        const active = activeCollection(collections);
        if (active) {
          active.rejectedAt = event.at;
          active.rejectReason = event.reason;
        }
        results = [];
        remark = '';
        saved = false;
        submitted = false;
        sentBackNote = null;
        earlierNotDoneReason = null;
        break;
      }
      case 'LabTestSampleCollectionUndone':
        collections.pop();
        earlierNotDoneReason = null;
        break;
      case 'LabTestResultsSaved':
        ({ results, remark } = event);
        saved = true;
        isSavedSinceSentBack = true;
        claim(event);
        break;
      case 'LabTestSubmitted':
        submitted = true;
        sentBackNote = null;
        earlierNotDoneReason = null;
        break;
      case 'LabTestSentBack':
        submitted = false;
        sentBackNote = event.note;
        isSavedSinceSentBack = false;
        break;
      case 'LabTestReleased':
        ({ results, remark } = event);
        sentBackNote = null;
        earlierNotDoneReason = null;
        versions.push(releasedVersion(event, 1, event.mode, null));
        break;
      case 'LabTestRevised':
        ({ results, remark } = event);
        versions.push(releasedVersion(event, versions.length + 1, 'revised', event.reason));
        break;
      case 'LabTestMarkedNotDone':
        notDoneReason = event.reason;
        break;
      case 'LabTestReopened':
        // The old results may be wrong. So they must be submitted again, even if they were already waiting for approval.
        submitted = false;
        if (activeCollection(collections)) earlierNotDoneReason = notDoneReason;
        isSavedSinceSentBack = false;
        notDoneReason = null;
        break;
      case 'LabTestSloBreachReasonAdded':
        sloBreachReasons.push(event.reason);
        break;
      case 'LabTestClaimed':
        claim(event);
        break;
    }
  }

  const active = activeCollection(collections);
  const stage = (): LabTestStage => {
    if (notDoneReason !== null) return 'not-done';
    if (versions.length > 0) return 'released';
    if (!active) return 'waiting';
    if (submitted) return 'submitted';
    return saved ? 'in-progress' : 'collected';
  };
  return {
    stage: stage(),
    collections,
    clockStartedAt: active?.collectedAt ?? null,
    releasedAt: versions[0]?.releasedAt ?? null,
    version: versions.length,
    results,
    remark,
    sentBackNote,
    earlierNotDoneReason,
    isUnchangedSinceSentBack: (sentBackNote !== null || earlierNotDoneReason !== null) && !isSavedSinceSentBack,
    sloBreachReasons,
    latestId,
    claimedBy,
    versions,
  };
}

const activeCollection = (collections: SampleCollection[]) => collections.findLast(({ rejectedAt }) => rejectedAt === null);

type Release = Extract<LabEvent, { type: 'LabTestReleased' | 'LabTestRevised' }>;

const releasedVersion = (
  { results, remark, patientInvoiceReportSignatories, at, staffId }: Release,
  version: number,
  mode: ReleasedVersion['mode'],
  reason: string | null,
): ReleasedVersion => ({
  version,
  results,
  remark,
  patientInvoiceReportSignatories,
  releasedAt: at,
  releasedBy: staffId,
  mode,
  reason,
});

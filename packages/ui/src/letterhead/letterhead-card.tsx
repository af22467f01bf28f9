/*
 * Shows one letterhead as a summary card with its buttons, and separately as a large preview page.
 * The card takes the name, uses and draft flag from the summary, and the version facts from the
 * detail, which can be undefined. Duplicate and Use this run through the `changes` object that the
 * caller passes in, while Edit is left to the caller.
 */
import type { LabDetails, LetterheadDetail, LetterheadSummary } from '@orvane/contracts';
import { Button, RecordCard } from '@orvane/ui-kit';
import { dateText } from '../words/date-texts.ts';
import { namesOfUses } from './letterhead-list.ts';
import type { PictureUrl } from './letterhead-paper.tsx';
import { LetterheadThumbnail } from './letterhead-thumbnail.tsx';
import type { LetterheadChanges } from './use-letterhead-changes.ts';
import type { LetterheadMeasureState } from './use-letterhead-measure.ts';

type LetterheadCardProps = {
  letterhead: LetterheadSummary;
  detail: LetterheadDetail | undefined;
  canChange: boolean;
  changes: LetterheadChanges;
  onEdit: () => void;
};

export function LetterheadCard({ letterhead, detail, canChange, changes, onEdit }: LetterheadCardProps) {
  const { name, hidden, inUse, hasDraft, currentVersion } = letterhead;
  // Blocks Duplicate and Use this while a change is running or the user may not change
  // letterheads. Edit ignores this and stays enabled.
  const canAct = canChange && !changes.busy;
  // Relies on `versions` being sorted with the newest first. It is undefined without a detail and
  // also for an empty list.
  const newest = detail?.versions[0];
  // With a detail, a letterhead at version 3 reads "v3 · changed … by …", and without one just
  // "v3". If `currentVersion` is null, the card shows "Not used yet" and drops this text.
  const changed = newest ? ` · changed ${dateText(newest.savedAt)} by ${newest.savedBy}` : '';
  return (
    <RecordCard
      label="Letterhead card"
      title={name}
      aside={hidden && 'Hidden'}
      line={currentVersion === null ? 'Not used yet' : `v${currentVersion}${changed}`}
      facts={[
        { label: 'Prints on', value: namesOfUses(inUse) || 'Nothing yet' },
        { label: 'Versions', value: detail?.versions.length ?? 0 },
        { label: 'Draft', value: hasDraft ? 'Waiting' : 'None' },
      ]}
      actions={
        <>
          <Button size="sm" disabled={!canAct} onClick={() => changes.copy(letterhead)}>
            Duplicate
          </Button>
          <Button size="sm" onClick={onEdit}>
            Edit
          </Button>
          <Button
            size="sm"
            variant="primary"
            disabled={!canAct || !hasDraft}
            title={hasDraft ? undefined : 'No draft waiting: edit it first'}
            onClick={() => changes.putInUse(letterhead, detail)}
          >
            Use this
          </Button>
        </>
      }
    />
  );
}

type LetterheadPreviewProps = {
  letterhead: LetterheadSummary;
  lab: LabDetails | null;
  pictureUrl: PictureUrl;
  /**
   * Until `measure` is there, the preview shows "Loading fonts…". After a failure without a
   * `measure`, the page frame stays empty.
   */
  fonts: LetterheadMeasureState;
};

/** Shows the letterhead's current version, with a made-up report on it. */
export function LetterheadPreview({ letterhead, lab, pictureUrl, fonts: { measure, failed } }: LetterheadPreviewProps) {
  return (
    <div className="mx-auto aspect-[595.28/841.89] w-full max-w-110 overflow-hidden xl:max-w-160 rounded-tag border shadow-lifted">
      {measure ? (
        <LetterheadThumbnail
          design={letterhead.document}
          lab={lab}
          pictureUrl={pictureUrl}
          measure={measure}
          title={letterhead.name}
          sample
        />
      ) : (
        !failed && <p className="p-4 text-small text-muted">Loading fonts…</p>
      )}
    </div>
  );
}

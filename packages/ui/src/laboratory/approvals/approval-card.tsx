import type { LabTestView } from '@orvane/application';
import { Button, classes, Notice, Pill, Surface } from '@orvane/ui-kit';
import type { KeyboardEvent, MouseEventHandler } from 'react';
import { KeyCap } from '../../keys/key-cap.tsx';
import { count } from '../../words/count.ts';
import { deletedValuesText } from '../deleted-values.ts';
import { TEST_SPLIT } from '../entry-problems.ts';
import { StatMark } from '../stat-mark.tsx';
import { type Judgement, summariseForApprover } from './judged-values.ts';
import { Submitted } from './submitted.tsx';

/**
 * Whether a test that waits for approval can be approved or sent back. If all its values were deleted, or if the end of a text is
 * missing, it can only be sent back.
 */
export function getApprovalOptions(view: LabTestView): { approvable: boolean; sendable: boolean } {
  const isOpen = view.patient.held && view.chains === null;
  const { values, isEndMissing } = summariseForApprover(view);
  return { approvable: isOpen && values > 0 && !isEndMissing, sendable: isOpen };
}

type ApprovalCardProps = {
  view: LabTestView;
  /** The name of the outside lab that did the test. The values are marked by this lab's own ranges, which may differ. */
  outlab: string | undefined;
  timeZone: string;
  ticked: boolean;
  onTick: () => void;
  /**
   * True if the user has clicked "Show values". If something in the values needs attention, they are always shown, and this has
   * no effect.
   */
  unfolded: boolean;
  onFold: () => void;
  /** Undefined if this test can't be approved, or if the user isn't allowed to approve tests. */
  onApprove: MouseEventHandler | undefined;
  onSendBack: MouseEventHandler | undefined;
  /**
   * Handles the shortcut keys of this test, such as B for "Send back". They work while any button in the card's header has the
   * focus.
   */
  onKeyDown: (event: KeyboardEvent<HTMLElement>) => void;
};

/**
 * The card of a test that waits for approval. If nothing about the test needs attention, its values are hidden until the user
 * clicks "Show values".
 */
export function ApprovalCard(props: ApprovalCardProps) {
  const { view, outlab, timeZone, ticked, onTick, unfolded, onFold, onApprove, onSendBack, onKeyDown } = props;
  const { test, dayNumber } = view;
  const judgement = summariseForApprover(view);
  const { values, deleted, clean } = judgement;
  const name = `${test.shortCode} of ${dayNumber}`;
  return (
    <Surface as="section" tone="paper" aria-label={name} className="grid gap-2 px-3 py-2">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the header only handles key presses on the buttons inside it */}
      <header className="flex flex-wrap items-center gap-x-3 gap-y-1" onKeyDown={onKeyDown}>
        <button
          type="button"
          data-chooser={view.labTestId}
          aria-label={`Choose ${name}`}
          aria-pressed={ticked}
          title="Space ticks this test"
          onClick={onTick}
          className="flex items-center gap-2 rounded-field py-1 pr-1 text-start"
        >
          <span
            aria-hidden="true"
            className={classes(
              'grid size-4 shrink-0 place-items-center rounded-tag border text-tiny leading-none font-bold',
              ticked ? 'border-accent-fill bg-accent-fill text-on-fill' : 'border-edge bg-paper',
            )}
          >
            {ticked && '✓'}
          </span>
          <span className="font-title text-lead font-bold wrap-anywhere">{test.name}</span>
        </button>
        <StatMark priority={view.priority} stage={view.state.stage} />
        {outlab && <span className="wrap-anywhere">Ran at {outlab}</span>}
        <Status {...judgement} />
        <span className="text-small text-muted">
          {count(values, 'value', 'values')}
          {clean && ' · all in range'}
        </span>
        {deleted > 0 && <span className="font-semibold text-warn">{deletedValuesText(deleted)}</span>}
        {/* Tab reaches "Approve" first, although it is drawn at the right, like the main button of a dialog. */}
        <div className="ml-auto flex flex-row-reverse flex-wrap items-center gap-2">
          {onApprove && (
            <Button size="xs" variant="primary" aria-label={`Approve (A) ${name}`} onClick={onApprove}>
              Approve <KeyCap>A</KeyCap>
            </Button>
          )}
          {onSendBack && (
            <Button size="xs" aria-label={`Send back (B) ${name}`} onClick={onSendBack}>
              Send back <KeyCap>B</KeyCap>
            </Button>
          )}
          {clean && (
            <Button size="xs" variant="text" aria-expanded={unfolded} onClick={onFold}>
              {unfolded ? 'Hide values' : 'Show values'}
            </Button>
          )}
        </div>
      </header>
      {view.chains && <Notice tone="problem">{TEST_SPLIT}</Notice>}
      {(!clean || unfolded) && <Submitted view={view} timeZone={timeZone} />}
    </Surface>
  );
}

/**
 * Shows only the most important finding of a test: a critical value, values out of range, or numbers that weren't compared with a
 * reference range.
 */
function Status({ critical, out, notChecked }: Judgement) {
  if (critical) return <Pill tone="critical">Critical</Pill>;
  if (out > 0) return <span className="font-semibold text-late">{out} out of range</span>;
  return notChecked > 0 && <span className="font-semibold text-warn">Not checked</span>;
}

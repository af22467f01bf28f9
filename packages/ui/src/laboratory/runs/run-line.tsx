import type { RunTest } from '@orvane/application';
import type { CopiedParameter } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, classes, Td } from '@orvane/ui-kit';
import { type KeyboardEvent, memo, type ReactNode, useLayoutEffect, useRef } from 'react';
import { ageAndSex } from '../../patients/patient-text.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { codeOf } from '../../words/refusal.ts';
import { DoubtfulQuestion } from '../entry/doubtful-question.tsx';
import {
  describeUnchangedTest,
  type EntryCheck,
  findValuesToCheck,
  reasonsToRepeat,
  useConfirmedValues,
} from '../entry/entry-check.ts';
import { TO_ENTER } from '../entry/entry-stages.ts';
import { MarkAnnouncement } from '../entry/mark-announcement.tsx';
import { useCutOffAnswers } from '../entry/use-cut-off-answers.ts';
import { useEntry } from '../entry/use-entry.ts';
import { type EntrySaves, useEntrySaves } from '../entry/use-entry-saves.ts';
import { useValueKeys } from '../entry/use-value-keys.ts';
import { PatientCell } from './patient-cell.tsx';
import { cellNotes, RunCell } from './run-cell.tsx';
import { findFocusMoveInGrid } from './run-cursor.ts';
import { STICKY_EDGES } from './run-grid.tsx';
import { RunStatus } from './run-status.tsx';

/** What the grid needs from one patient's row to save, check and submit its values. */
export interface RunRowHandle extends Pick<EntrySaves, 'flush' | 'latestId'> {
  row: RunTest;
  /** Whether the row's values can be edited. Also true while the row is being submitted, although editing is then blocked. */
  editable: boolean;
  /** Whether the row is no longer saved until it is reloaded, because another computer has changed its test. */
  isStopped: boolean;
  /**
   * Returns whether the user is working on the row: it has the focus, or contains newly typed values that aren't submitted yet.
   * `saved` is the test as it is saved now. Another computer may have submitted it.
   */
  isInHand(saved: RunTest | undefined): boolean;
  leave(): Promise<string[]>;
  check(): EntryCheck;
  /** Says that the test must be repeated, and that nobody has changed it yet. Null if this isn't so. */
  unchanged: string | null;
}

type RunLineProps = {
  api: Pick<Bridge, 'save'>;
  row: RunTest;
  /** What tells the patient apart from another one in the grid with the same name. Usually empty. */
  difference: string;
  columns: readonly CopiedParameter[];
  ticked: boolean;
  submitting: boolean;
  // These functions must stay the same between renders. Otherwise, typing in one row would render all the others too.
  onTick: (labTestId: string) => void;
  register: (labTestId: string, handle: RunRowHandle | null) => void;
  onPatientKey: (event: KeyboardEvent<HTMLElement>) => void;
  onReload: (labTestId: string) => void;
  onCancelled: (row: RunTest) => void;
  onDraft: ReportDraft | undefined;
};

/** Whether the test can be filled in here. A submitted test can't. */
const takesValues = ({ patient, split, stage }: RunTest) => patient.held && !split && TO_ENTER.has(stage);

/** One patient's row in the grid of a test. It keeps and saves its own values. */
export const RunLine = memo(function RunLine(props: RunLineProps) {
  const { api, row, difference, columns, ticked, submitting, onTick, register, onPatientKey, onReload, onCancelled } = props;
  const { labTestId, dayNumber, patient, patientNow, test } = row;
  const entry = useEntry(test, row.results, patient, row.remark);
  const saves = useEntrySaves(
    async (results, remark, expectedLatestId) => {
      try {
        return await api.save(labTestId, expectedLatestId, results, remark);
      } catch (error) {
        if (codeOf(error) === 'PATIENT_INVOICE_CANCELLED') onCancelled(row);
        throw error;
      }
    },
    entry,
    row,
  );
  useDraft(props.onDraft, saves.isUnsavable);
  const confirmed = useConfirmedValues();
  const group = useRef<HTMLTableSectionElement>(null);

  const isWorking = takesValues(row);
  const editable = isWorking && !submitting;
  const isStopped = saves.status === 'stopped';
  useLayoutEffect(() => {
    register(labTestId, {
      row,
      editable: isWorking,
      isStopped,
      flush: saves.flush,
      latestId: saves.latestId,
      isInHand(saved) {
        const isSaved = (saves.status === 'idle' || saves.status === 'saved') && entry.problems.length === 0;
        const hasFocus = group.current?.contains(document.activeElement) === true;
        // A row is in use while it has unsaved values or the focus. If the user has typed in the row, it stays in use after
        // saving, until its values are submitted.
        const isTypedIn = entry.edits > 0 && saved !== undefined && takesValues(saved);
        return !isSaved || (isWorking && (isTypedIn || hasFocus));
      },
      leave: () => saves.leave(`${dayNumber} ${test.shortCode}`, `${dayNumber} `),
      check: () => findValuesToCheck(entry, confirmed.isDoubtful),
      unchanged: describeUnchangedTest(row, entry.edits > 0),
    });
    return () => register(labTestId, null);
  });

  const { handlers, asked, answers } = useValueKeys({ entry, editable, confirmed, findFocusMove: findFocusMoveInGrid });

  const notes = columns.flatMap(({ code }) => {
    const value = entry.evaluated.get(code);
    return value ? cellNotes(value).map(note => ({ ...note, key: `${code} ${note.key}`, text: `${code}: ${note.text}` })) : [];
  });
  const cutOff = useCutOffAnswers(group, entry.evaluated.values());
  const width = columns.length + 2;
  // Neither the remark nor the patient's record changes here while the user types. So showing them never moves the rows below.
  const hasRemark = entry.remark.trim() !== '';
  return (
    // The classes `relative z-0` give each patient's row its own stacking context, so that typing in one row doesn't repaint the
    // others.
    <tbody
      ref={group}
      aria-label={joinWithDots(`${dayNumber} ${patient.name}`, difference)}
      {...handlers}
      className="relative z-0 bg-paper focus-within:bg-accent-tint"
    >
      <tr className="bg-inherit">
        {/* Screen readers read this header when the focus enters the row. It includes the patient's name, because invoices of
            different days can have the same short number. */}
        <th scope="row" className={`sticky z-1 border-t bg-inherit p-0 text-start align-top font-normal ${STICKY_EDGES.start}`}>
          <PatientCell row={row} difference={difference} ticked={ticked} onTick={onTick} onKey={onPatientKey} />
          {reasonsToRepeat(row).map(reason => (
            <p key={reason} className="px-2 pb-1.5 text-small font-semibold wrap-anywhere text-warn">
              {reason}
            </p>
          ))}
        </th>
        {columns.map(({ code, unit }) => {
          const value = entry.evaluated.get(code);
          return (
            <Td key={code} className="px-1! py-1! align-top!">
              {value ? (
                <RunCell
                  row={row}
                  entry={value}
                  headedUnit={unit}
                  editable={editable}
                  onText={text => entry.setValue(code, text)}
                />
              ) : (
                <span className="block text-center text-muted">—</span>
              )}
            </Td>
          );
        })}
        <Td className={`sticky z-1 bg-inherit py-2! align-top! ${STICKY_EDGES.end}`}>
          <RunStatus row={row} entry={entry} saves={saves} />
          {entry.edits > 0 && <MarkAnnouncement entry={entry} />}
          {isStopped && (
            <Button size="xs" className="mt-1" onClick={() => onReload(labTestId)}>
              Reload this row
            </Button>
          )}
        </Td>
      </tr>
      {(patientNow || hasRemark || notes.length > 0 || cutOff.length > 0) && (
        <AcrossRow columns={width}>
          {patientNow && (
            <p className="font-bold text-warn last:pb-1.5">
              Marked and printed as {ageAndSex(patient)}. The patient’s record now says {ageAndSex(patientNow)}.
            </p>
          )}
          {hasRemark && <p className="whitespace-pre-line last:pb-1.5">Remark: {entry.remark}</p>}
          {/* Screen readers read the whole answers in their boxes. */}
          {cutOff.length > 0 && (
            <p aria-hidden="true" className="last:pb-1.5">
              {joinWithDots(...cutOff.map(({ param, value }) => `${param.code}: ${value}`))}
            </p>
          )}
          {notes.map(({ key, text, isProblem }) => (
            <p key={key} className={classes('animate-settled last:pb-1.5', isProblem ? 'font-bold text-warn' : 'text-muted')}>
              {text}
            </p>
          ))}
        </AcrossRow>
      )}
      {asked && (
        <AcrossRow columns={width}>
          <DoubtfulQuestion value={asked.value} {...answers}>
            Is {asked.value.trim()} right for {dayNumber} {asked.param.name}? It is far outside the range for this patient.
          </DoubtfulQuestion>
        </AcrossRow>
      )}
    </tbody>
  );
});

/** A table row for text below a patient's values. The text stays in view when the values scroll sideways. */
const AcrossRow = ({ columns, children }: { columns: number; children: ReactNode }) => (
  <tr className="bg-inherit">
    <td colSpan={columns}>
      <div className="sticky left-0 w-fit max-w-[100cqw] px-2 text-small wrap-anywhere">{children}</div>
    </td>
  </tr>
);

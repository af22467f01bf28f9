import type { RunTest } from '@orvane/application';
import type { CopiedParameter } from '@orvane/contracts';
import { Button, classes, Pill, Td } from '@orvane/ui-kit';
import { type KeyboardEvent, memo, useLayoutEffect, useRef, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { codeOf } from '../../access/refusal.ts';
import { ageLabel, sexLabel } from '../../patients/patient-text.ts';
import { DoubtfulQuestion } from '../entry/doubtful-question.tsx';
import { checkEntry, type EntryCheck, useDoubts } from '../entry/entry-check.ts';
import type { EvaluatedEntry } from '../entry/entry-model.ts';
import { TO_ENTER } from '../entry/entry-stages.ts';
import { focusStop } from '../entry/entry-stops.ts';
import { useEntry } from '../entry/use-entry.ts';
import { type EntrySaves, useEntrySaves } from '../entry/use-entry-saves.ts';
import type { ValueControl } from '../entry/use-value-typing.ts';
import { cellNotes, RunCell } from './run-cell.tsx';
import { RunStatus } from './run-status.tsx';
import { type MoveInRun, useRunKeys } from './use-run-keys.ts';

/** What the run may ask of a row. */
export interface RunRowHandle extends Pick<EntrySaves, 'flush' | 'latestId'> {
  row: RunTest;
  /** Whether it takes values; one that is being submitted still counts. */
  editable: boolean;
  leave(): Promise<string[]>;
  check(): EntryCheck;
}

export type RunLineProps = {
  api: Pick<Bridge, 'save'>;
  row: RunTest;
  columns: readonly CopiedParameter[];
  ticked: boolean;
  submitting: boolean;
  // All of these stay the same function, so that typing in one row draws no other.
  onTick: (labTestId: string) => void;
  register: (labTestId: string, handle: RunRowHandle | null) => void;
  move: MoveInRun;
  onPatientKey: (event: KeyboardEvent<HTMLElement>) => void;
  onReload: (labTestId: string) => void;
  onCancelled: (row: RunTest) => void;
};

/** One patient's test in a run: values and saves of its own. */
export const RunLine = memo(function RunLine(props: RunLineProps) {
  const { api, row, columns, ticked, submitting, onTick, register, move, onPatientKey, onReload, onCancelled } = props;
  const { labTestId, dayNumber, patient, test, stage, sentBackNote } = row;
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
    row.results,
    row.latestId,
  );
  const { isDoubtful, confirm } = useDoubts();
  const fields = useRef(new Map<string, ValueControl>());
  const [asked, setAsked] = useState<EvaluatedEntry | null>(null);

  const isWorking = patient.held && TO_ENTER.has(stage);
  const editable = isWorking && !submitting;
  useLayoutEffect(() => {
    register(labTestId, {
      row,
      editable: isWorking,
      flush: saves.flush,
      latestId: saves.latestId,
      leave: () => saves.leave(`${dayNumber} ${test.shortCode}`, `${dayNumber} `),
      check: () => checkEntry(entry, isDoubtful),
    });
    return () => register(labTestId, null);
  });

  const keys = useRunKeys({ entry, editable, isDoubtful, move, onDoubt: setAsked });

  /** Answers the question and goes on down the column, or back to the value. */
  function answer(value: EvaluatedEntry, isRight: boolean) {
    if (isRight) confirm(value);
    setAsked(null);
    const field = fields.current.get(value.param.code);
    if (!(isRight && field && move(field, 'down', 'enter'))) focusStop(field);
  }

  const notes = columns.flatMap(({ code }) => {
    const value = entry.evaluated.get(code);
    return value ? cellNotes(value).map(text => ({ text: `${code}: ${text}`, isRefusal: text === value.problem })) : [];
  });
  const width = columns.length + 2;
  return (
    <tbody aria-label={`${dayNumber} ${patient.name}`} {...keys} className="bg-paper focus-within:bg-accent-tint">
      <tr className="bg-inherit">
        <Td className="sticky left-0 z-1 border-r bg-inherit p-0! align-top!">
          <PatientCell row={row} ticked={ticked} onTick={onTick} onKey={onPatientKey} />
          {sentBackNote && (
            <p className="px-2 pb-1.5 text-small font-semibold wrap-anywhere text-warn">Sent back: {sentBackNote}</p>
          )}
        </Td>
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
                  fieldRef={field => {
                    if (field) fields.current.set(code, field);
                    else fields.current.delete(code);
                  }}
                  onText={text => {
                    setAsked(null);
                    entry.setValue(code, text);
                  }}
                />
              ) : (
                <span className="block text-center text-muted">—</span>
              )}
            </Td>
          );
        })}
        <Td className="py-2! align-top!">
          <RunStatus row={row} entry={entry} saves={saves} />
          {saves.status === 'stopped' && (
            <Button size="xs" className="mt-1" onClick={() => onReload(labTestId)}>
              Reload this row
            </Button>
          )}
        </Td>
      </tr>
      {notes.length > 0 && (
        <tr className="bg-inherit">
          <td colSpan={width}>
            <div className="sticky left-0 w-fit max-w-[min(100%,100cqw)] px-2 pb-1.5 text-small wrap-anywhere">
              {notes.map(({ text, isRefusal }) => (
                <p key={text} className={isRefusal ? 'font-bold text-warn' : 'text-muted'}>
                  {text}
                </p>
              ))}
            </div>
          </td>
        </tr>
      )}
      {asked && (
        <tr className="bg-inherit">
          <td colSpan={width}>
            <div className="sticky left-0 w-fit max-w-[min(100%,100cqw)] px-2 pb-1.5 text-small">
              <DoubtfulQuestion value={asked.value} onConfirm={() => answer(asked, true)} onCancel={() => answer(asked, false)}>
                Is {asked.value.trim()} right for {dayNumber} {asked.param.name}? It is far outside the range for this patient.
              </DoubtfulQuestion>
            </div>
          </td>
        </tr>
      )}
    </tbody>
  );
});

type PatientCellProps = {
  row: RunTest;
  ticked: boolean;
  onTick: (labTestId: string) => void;
  onKey: (event: KeyboardEvent<HTMLElement>) => void;
};

function PatientCell({ row: { labTestId, dayNumber, patient, priority }, ticked, onTick, onKey }: PatientCellProps) {
  const age = patient.age.unit === 'years' ? patient.age.value : ageLabel(patient.age);
  const who = patient.held ? `${patient.name}, ${sexLabel(patient.sex).charAt(0)} ${age}` : patient.name;
  return (
    <button
      type="button"
      data-patient=""
      aria-label={`${dayNumber} ${patient.name}${ticked ? ' (ticked)' : ''}`}
      title={`${who}. Space ticks this row to submit.`}
      onClick={() => onTick(labTestId)}
      onKeyDown={onKey}
      className="flex w-full scroll-mt-12 items-start gap-2 px-2 py-2 text-start focus-visible:-outline-offset-2"
    >
      <span
        aria-hidden="true"
        className={classes(
          'mt-0.5 grid size-4 shrink-0 place-items-center rounded-tag border text-tiny leading-none font-bold',
          ticked ? 'border-accent-fill bg-accent-fill text-on-fill' : 'border-edge bg-paper',
        )}
      >
        {ticked && '✓'}
      </span>
      <span className="min-w-0 wrap-anywhere">
        <b className="font-mono tabular-nums">{dayNumber}</b> {patient.name}{' '}
        {priority === 'stat' && <Pill tone="late">STAT</Pill>}
        {priority === 'urgent' && <Pill tone="soon">URGENT</Pill>}
      </span>
    </button>
  );
}

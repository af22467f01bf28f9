import type { RunTest } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import {
  ActionMessageArea,
  Button,
  ignoreTypingAfterNothingOpened,
  KeyBar,
  Loading,
  MainActions,
  Notice,
  Page,
  PageChrome,
} from '@orvane/ui-kit';
import { Fragment, type Ref, useCallback, useImperativeHandle, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { KeyCap } from '../../keys/key-cap.tsx';
import { useFocusRequest } from '../../keys/use-focus-request.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { isCtrl } from '../../keys/window-keys.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { runPositionKeeper } from '../../saving/open-rows.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import type { Leave } from '../../saving/use-leave-warning.ts';
import { count } from '../../words/count.ts';
import { entryFieldName, entryFieldOf, findEmptyOrFirstField, focusStop, isTypingAfterSubmit } from '../entry/entry-stops.ts';
import { useIgnoreKeysWhileOpening } from '../entry/use-ignore-keys-while-opening.ts';
import { useSaveBeforeLeavingEntry } from '../entry/use-save-before-leaving-entry.ts';
import type { ValueControl } from '../entry/use-value-typing.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import { addIds, NO_IDS, removeId } from '../id-sets.ts';
import { describeRowDifferences } from './describe-row-differences.ts';
import { GoToDayNumber } from './go-to-day-number.tsx';
import { MoveAllOrTickedTests } from './move-all-or-ticked-tests.tsx';
import { runColumns } from './run-columns.ts';
import { enterRow, findValueToContinueAt, rowGroups } from './run-cursor.ts';
import { RunGrid } from './run-grid.tsx';
import { RunLine, type RunRowHandle } from './run-line.tsx';
import { SubmitRunDialog } from './submit-run-dialog.tsx';
import { useAddNewRowsOnPause } from './use-add-new-rows-on-pause.ts';
import { useConfirmAndSubmitRun } from './use-confirm-and-submit-run.ts';
import { useGoToDayNumber } from './use-go-to-day-number.ts';
import { useKeysOnPatientName } from './use-keys-on-patient-name.ts';
import { useMoveRun } from './use-move-run.ts';
import { usePatientRowsOfTest } from './use-patient-rows-of-test.ts';

export type RunEntryProps = {
  api: Pick<Bridge, 'run' | 'save' | 'submit' | 'changeTestSource'>;
  /** The id of the catalog test. If it can change, it must also be the React key of this component. */
  testId: string;
  shell: Pick<ShellLink, 'onSynced'>;
  onClose: () => void;
  canChangeSource?: boolean;
  /**
   * Receives the function that saves the typed values and leaves the grid. The caller must already have waited for running saves.
   */
  leaveRef?: Ref<Leave>;
  /** Reports whether the grid contains typed values that can't be saved, such as invalid ones. */
  onDraft?: ReportDraft;
  /** A counter. Each increase moves the focus to the next empty value. */
  focusAsk?: number;
  backButton?: boolean;
};

const KEYS = [
  { key: 'Enter', text: 'Down the column' },
  { key: 'Tab', text: 'Along the row' },
  { key: 'F9', text: 'Type over calculated' },
  { key: 'Space', text: 'Tick a row' },
  { key: 'Ctrl G', text: 'Go to day number' },
  { key: 'Esc', text: 'Back, keeping what is typed' },
];

// `titleShown` is false because the grid has its own heading. `headerSlot` is left out, so that this heading appears inside the
// pane and not in the header of the whole screen.
const IN_PANE = { titleShown: false };

const NO_ROWS: readonly RunTest[] = [];

/** The grid for entering one test's results for all patients. Values are typed column by column, as an analyser prints them. */
export function RunEntry(props: RunEntryProps) {
  const { api, testId, shell, onClose, canChangeSource = false, leaveRef, focusAsk = 1, backButton = true } = props;
  const handles = useRef(new Map<string, RunRowHandle>());
  const run = usePatientRowsOfTest(api, testId, handles);
  const { rows, getRows, notListed, problem, setProblem, read, addNewRows, reloaded } = run;
  const [message, setMessage] = useState<string | null>(null);
  const [ticked, setTicked] = useState(NO_IDS);
  const area = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLTableElement>(null);
  useAddNewRowsOnPause(shell, area, addNewRows);
  const differences = useMemo(() => describeRowDifferences(rows ?? NO_ROWS), [rows]);
  const columns = useMemo(() => runColumns((rows ?? NO_ROWS).map(({ test }) => test)), [rows]);

  useIgnoreKeysWhileOpening(focusAsk > 0 && rows === null && problem === null);
  const { requestFocus, endFocusRequest } = useFocusRequest(focusAsk);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Each new `focusAsk` sets the focus again.
  useLayoutEffect(() => {
    if (!rows || !endFocusRequest()) return;
    const value = grid.current && findValueToContinueAt(grid.current, runPositionKeeper(testId).last());
    if (!focusStop(value)) ignoreTypingAfterNothingOpened();
  }, [rows, focusAsk, endFocusRequest, testId]);
  useLostFocus(reloaded, () => {
    const at = (rows ?? NO_ROWS).findIndex(({ labTestId }) => labTestId === reloaded?.labTestId);
    if (grid.current) enterRow(rowGroups(grid.current)[at]);
  });

  function notePlace(target: EventTarget) {
    const stop = entryFieldOf(target);
    if (stop) runPositionKeeper(testId).note(entryFieldName(stop));
  }

  const { goToField, openGoTo, goTo, closeGoTo } = useGoToDayNumber({ grid, getRows, addNewRows, say: setMessage });
  const { onPatientKey, forgetTyped } = useKeysOnPatientName({ grid, rows: getRows, onNumberNotFound: openGoTo });

  const { warning, leaveFromOutside, leave } = useSaveBeforeLeavingEntry(area, () =>
    [...handles.current.values()].map(row => row.leave()),
  );
  useImperativeHandle(leaveRef, () => leaveFromOutside);

  const { submitting, asked, submit, send, goBack } = useConfirmAndSubmitRun({
    api,
    rows,
    ticked,
    handles,
    say: setMessage,
    async onSubmitted() {
      setTicked(NO_IDS);
      runPositionKeeper(testId).note(null);
      if (!isTypingAfterSubmit()) requestFocus();
      await read();
    },
    onCancelled: read,
    async onChangedElsewhere(chosen) {
      const changed = await read(...chosen.map(({ row }) => row.labTestId));
      if (changed.length === 0) return;
      const numbers = changed.map(({ dayNumber }) => dayNumber).join(', ');
      setMessage(
        `Changed on another computer: ${numbers}. Nothing was submitted. Look at what the run shows now, then submit again.`,
      );
    },
  });

  useScreenKeys(area, event => {
    const isSubmit = event.key === 'Enter' && (event.ctrlKey || event.metaKey);
    if (event.key !== 'Escape' && !isSubmit && !isCtrl(event, 'G')) return;
    event.preventDefault();
    if (event.repeat) return;
    if (isSubmit) submit();
    else if (event.key !== 'Escape') openGoTo();
    else if (goToField === null) leave(onClose);
    else closeGoTo();
  });

  const tickedRows = (rows ?? NO_ROWS).filter(({ labTestId }) => ticked.has(labTestId));
  const moveRun = useMoveRun({ api, rows: tickedRows.length > 0 ? tickedRows : rows, onProblem: setProblem, onMoved: read });
  const lastStop = useRef<ValueControl>(null);
  /** After the user has chosen an analyser or outside lab, moves the focus back to the input field that had it last. */
  function goBackToValue() {
    focusStop(lastStop.current?.isConnected ? lastStop.current : grid.current && findEmptyOrFirstField(grid.current));
  }

  const tick = useCallback(
    (labTestId: string) => {
      forgetTyped();
      setTicked(ids => (ids.has(labTestId) ? removeId(ids, labTestId) : addIds(ids, labTestId)));
    },
    [forgetTyped],
  );
  const register = useCallback((labTestId: string, handle: RunRowHandle | null) => {
    if (handle) handles.current.set(labTestId, handle);
    else handles.current.delete(labTestId);
  }, []);
  /** Removes the row of a cancelled invoice by loading the rows again, and tells the user why. */
  const dropCancelled = useCallback(
    ({ dayNumber }: RunTest) => {
      setMessage(`${dayNumber}: ${ENTRY_PROBLEMS.PATIENT_INVOICE_CANCELLED}`);
      read();
    },
    [read],
  );

  const test = rows?.[0]?.test;
  const hasRows = rows !== null && rows.length > 0;
  // The analyser may have printed values for these patients. A user who types down the column would give them to the next row.
  const notCollectedLine = notListed.length > 0 && (
    <p title={notListed.map(({ dayNumber }) => dayNumber).join(', ')} className="line-clamp-2 text-small text-muted">
      Not collected, so not listed:{' '}
      {notListed.map(({ labTestId, dayNumber }, at) => (
        <Fragment key={labTestId}>
          {at > 0 && ', '}
          <span className="whitespace-nowrap">{dayNumber}</span>
        </Fragment>
      ))}
    </p>
  );
  return (
    <PageChrome value={IN_PANE}>
      <Page
        title={test ? `${test.name} run` : 'Run'}
        heading={
          <>
            <h2 className="font-title text-title font-bold wrap-anywhere">
              {test ? `${test.shortCode} run · ${test.name}` : 'Run'}
            </h2>
            {test && (
              <p className="text-small text-muted">
                {count(rows?.length ?? 0, 'sample', 'samples')} · {test.departmentName}
              </p>
            )}
          </>
        }
        back={backButton ? { label: 'Back, saving what is typed', onBack: () => leave(onClose), escape: true } : undefined}
        actions={
          hasRows && (
            <MoveAllOrTickedTests
              rows={rows}
              ticked={tickedRows}
              onMove={canChangeSource ? moveRun : undefined}
              onChosen={goBackToValue}
            />
          )
        }
      >
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the element only notes which value inside it has the focus */}
        <div
          ref={area}
          onFocus={({ target }) => {
            lastStop.current = entryFieldOf(target) ?? lastStop.current;
            // Remembers the focused value, so that the focus can return to it later. A click doesn't count, because the user may
            // only want to look at the value.
            if (!target.matches(':active')) notePlace(target);
          }}
          onInput={({ target }) => notePlace(target)}
          className="flex h-full flex-col gap-3"
        >
          <ActionMessageArea>
            {problem && <Notice tone="problem">{problem}</Notice>}
            {warning && <Notice tone="problem">{warning}</Notice>}
            {message && (
              <p role="status" className="font-bold">
                {message}
              </p>
            )}
          </ActionMessageArea>
          {goToField && <GoToDayNumber key={goToField.id} typed={goToField.typed} onGo={goTo} />}
          {!rows && !problem && <Loading from="computer" />}
          {rows?.length === 0 && <p className="text-muted">No collected sample of this test is waiting for results.</p>}
          {!hasRows && notCollectedLine}
          {hasRows && (
            <>
              <RunGrid ref={grid} label={`${test?.shortCode} run`} columns={columns} onPointerDown={forgetTyped}>
                {rows.map(row => (
                  <RunLine
                    key={`${row.labTestId} ${row.resets}`}
                    api={api}
                    row={row}
                    difference={differences.get(row.labTestId) ?? ''}
                    columns={columns}
                    ticked={ticked.has(row.labTestId)}
                    submitting={submitting.has(row.labTestId)}
                    onTick={tick}
                    register={register}
                    onPatientKey={onPatientKey}
                    onReload={read}
                    onCancelled={dropCancelled}
                    onDraft={props.onDraft}
                  />
                ))}
              </RunGrid>
              {/* Beside the button, the line takes no room from the grid. Below it, the line could cover the row being typed. */}
              <div className="flex gap-3">
                {notCollectedLine}
                <div className="ml-auto shrink-0">
                  <MainActions layout="row">
                    <Button variant="primary" aria-keyshortcuts="Control+Enter" onClick={submit}>
                      {tickedRows.length > 0 ? `Submit ${tickedRows.length} ticked` : 'Submit complete rows'}
                      <KeyCap>Ctrl Enter</KeyCap>
                    </Button>
                  </MainActions>
                </div>
              </div>
              <KeyBar label="Run keys" keys={KEYS} />
            </>
          )}
        </div>
      </Page>
      {asked && <SubmitRunDialog rows={asked} onSubmit={send} onClose={goBack} />}
    </PageChrome>
  );
}

import type { LabTestView } from '@orvane/application';
import type { LabTestStage } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { ActionMessageArea, Button, classes, Notice, Pill, Surface } from '@orvane/ui-kit';
import { type KeyboardEvent, type ReactNode, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { KeyCap } from '../../keys/key-cap.tsx';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { ENTRY_PROBLEMS, TEST_SPLIT } from '../entry-problems.ts';
import { stageText } from '../lab-text.ts';
import { StatMark } from '../stat-mark.tsx';
import { describeUnchangedTest, findValuesToCheck, reasonsToRepeat, useConfirmedValues } from './entry-check.ts';
import { TO_ENTER, WORKING } from './entry-stages.ts';
import { entryFieldAttributes, findStop, focusStop } from './entry-stops.ts';
import { MarkAnnouncement } from './mark-announcement.tsx';
import { ParameterRow } from './parameter-row.tsx';
import { RemarkField } from './remark-field.tsx';
import { isSavingHeldUp, saveWords } from './save-words.ts';
import { SubmitDialog } from './submit-dialog.tsx';
import type { SaveState } from './use-autosave.ts';
import { useEntry } from './use-entry.ts';
import { useEntrySaves } from './use-entry-saves.ts';
import { type SubmitOutcome, useSubmit } from './use-submit.ts';
import { type FindFocusMove, useValueKeys } from './use-value-keys.ts';
import { ValuesTable, type ValuesTableProps } from './values-table.tsx';

/** With these functions, the surrounding screen submits the test, or saves it before another page opens. */
export interface SectionHandle {
  /** Saves the waiting changes. Resolves to a message for each value that couldn't be saved. */
  leave(): Promise<string[]>;
  submit(): Promise<SubmitOutcome>;
  isTyping: boolean;
}

export type TestTable = Pick<ValuesTableProps, 'columns' | 'least'>;

type TestSectionProps = {
  api: Pick<Bridge, 'save' | 'submit'>;
  view: LabTestView;
  timeZone: string;
  findFocusMove: FindFocusMove;
  /**
   * `isComplete` is false if a value is missing, invalid or doubtful. The user must then correct or confirm it before the test is
   * submitted.
   */
  onComplete: (labTestId: string, isComplete: boolean) => void;
  onReload: () => void;
  /** Called after the test's results were submitted. The returned promise settles once the test has been loaded again. */
  onSubmitted: () => Promise<unknown>;
  /** True if the user may not enter results. */
  readOnly?: boolean;
  /** A note shown under the test's name. */
  note?: ReactNode;
  /** The column widths, which are the same for every test on the screen. */
  table: TestTable;
  onDraft: ReportDraft | undefined;
  ref?: Ref<SectionHandle>;
};

/** The values of one test, which are saved while they are typed, and the button that submits the test. */
export function TestSection(props: TestSectionProps) {
  const { api, view, timeZone, findFocusMove, onComplete, onReload, onSubmitted, readOnly = false, note, table, ref } = props;
  const { labTestId, test, state, patient, previous } = view;
  const { shortCode, name } = test;

  const entry = useEntry(test, state.results, patient, state.remark);
  const saves = useEntrySaves(
    (results, remark, expectedLatestId) => api.save(labTestId, expectedLatestId, results, remark),
    entry,
    state,
  );
  useDraft(props.onDraft, saves.isUnsavable);
  const confirmed = useConfirmedValues();
  const check = findValuesToCheck(entry, confirmed.isDoubtful);
  const section = useRef<HTMLElement>(null);
  const [remark, setRemark] = useState<'closed' | 'open' | 'just opened'>(state.remark.trim() === '' ? 'closed' : 'open');

  // True if two computers worked on this test independently. Until a user chooses whose work to keep, new values would be refused
  // and lost.
  const isSplit = view.chains !== null;
  const isOpen = !readOnly && patient.held && !isSplit && WORKING.has(state.stage);
  const submission = useSubmit({
    labTestId,
    submitTests: api.submit,
    saves,
    isOpen,
    check,
    unchanged: describeUnchangedTest(state, entry.edits > 0),
    onRefusedValue: code => section.current && focusStop(findStop(section.current, 'enter', code)),
    onSubmitted,
  });
  const { submitting, problem } = submission;
  const editable = isOpen && !submitting;
  const isComplete =
    editable && TO_ENTER.has(state.stage) && [check.refused, check.empty, check.doubtful].every(values => values.length === 0);

  useImperativeHandle(ref, () => ({
    leave: () => saves.leave(name),
    submit: submission.submitComplete,
    isTyping: entry.typing !== null,
  }));
  useEffect(() => {
    onComplete(labTestId, isComplete);
    return () => onComplete(labTestId, false);
  }, [labTestId, isComplete, onComplete]);

  const isHeldUp = isSavingHeldUp(saves);
  const saveLine = <SaveLine saves={saves} hasRefused={entry.problems.length > 0} />;
  const submitButton = useRef<HTMLButtonElement>(null);
  const isSubmitting = submitting || submission.asked !== null;
  // The submit button disappears while the test is being submitted. If the test stays open, the button gets the focus back.
  useLostFocus(isSubmitting, () => !isSubmitting && submitButton.current?.focus());

  const { handlers, asked, answers } = useValueKeys({ entry, editable, confirmed, findFocusMove });
  function hearKey(event: KeyboardEvent<HTMLElement>) {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return handlers.onKeyDown(event);
    event.preventDefault();
    entry.endTyping();
    submission.submit();
  }

  return (
    <>
      <Surface
        ref={section}
        as="section"
        tone="plain"
        aria-label={name}
        data-lab-test={labTestId}
        data-to-submit={TO_ENTER.has(state.stage) || undefined}
        {...handlers}
        onKeyDown={hearKey}
        className="flex flex-col gap-2"
      >
        <header className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <h4 className="font-title text-lead font-bold wrap-anywhere">{name}</h4>
          <StatMark priority={view.priority} stage={state.stage} />
          {state.stage !== 'collected' && <Pill>{stageWords(state.stage)}</Pill>}
          {!isHeldUp && saveLine}
          <div className="ml-auto flex flex-wrap items-center gap-2">
            {editable && remark === 'closed' && (
              <Button
                size="sm"
                variant="text"
                aria-label={`Add remark for ${shortCode}`}
                // Tab leads to this button only after the last value (`tabToRemarks`), unless the test has no values.
                tabIndex={test.parameters.length > 0 ? -1 : undefined}
                data-adds-remark
                onClick={() => setRemark('just opened')}
              >
                + Add remark
              </Button>
            )}
            {editable && (
              <Button ref={submitButton} size="sm" aria-keyshortcuts="Control+Enter" onClick={submission.submit}>
                Submit test
                <KeyCap>Ctrl Enter</KeyCap>
              </Button>
            )}
          </div>
          {note && <div className="basis-full text-small text-muted">{note}</div>}
        </header>

        {state.stage !== 'released' &&
          reasonsToRepeat(state).map(reason => (
            <Notice key={reason} tone="problem">
              {reason}
            </Notice>
          ))}
        {!patient.held && <Notice tone="problem">{ENTRY_PROBLEMS.PATIENT_NOT_HELD}</Notice>}
        {isSplit && <Notice tone="problem">{TEST_SPLIT}</Notice>}
        <ActionMessageArea className="flex flex-wrap items-center gap-x-3 gap-y-1">
          {isHeldUp && saveLine}
          {problem && <Notice tone="problem">{problem}</Notice>}
          {(saves.status === 'stopped' || submission.isOutdated) && (
            <Button size="sm" onClick={onReload}>
              Reload this test
            </Button>
          )}
        </ActionMessageArea>

        <MarkAnnouncement entry={entry} />
        <ValuesTable label={`${shortCode} values`} {...table} entry={entry}>
          {value => {
            const { code } = value.param;
            return (
              <ParameterRow
                testId={labTestId}
                entry={value}
                previous={previous[code]}
                timeZone={timeZone}
                editable={editable}
                onText={text => entry.setValue(code, text)}
                asking={asked === value ? answers : undefined}
                sex={patient.held ? patient.sex : null}
                showNoCheck={editable}
              />
            );
          }}
        </ValuesTable>

        {editable && remark !== 'closed' && (
          <RemarkField
            {...entryFieldAttributes('remark', labTestId)}
            shortCode={shortCode}
            value={entry.remark}
            autoFocus={remark === 'just opened'}
            onChange={event => entry.setRemark(event.target.value)}
          />
        )}
        {!editable && entry.remark.trim() !== '' && (
          <p className="whitespace-pre-wrap wrap-anywhere">
            <b>Remark for {shortCode}: </b>
            {entry.remark}
          </p>
        )}
      </Surface>
      {submission.asked && (
        <SubmitDialog
          testName={name}
          asked={submission.asked}
          onClose={() => submission.setAsked(null)}
          onSubmit={() => {
            submission.setAsked(null);
            submission.send();
          }}
        />
      )}
    </>
  );
}

const stageWords = (stage: LabTestStage): string => (stage === 'submitted' ? 'Waiting for approval' : stageText(stage));

const REFUSED_WORDS = 'a value refused as typed is not saved';

function SaveLine({ saves, hasRefused }: { saves: SaveState; hasRefused: boolean }) {
  const words = saves.status === 'stopped' ? `${saveWords(saves)} Reload the test to see what is current.` : saveWords(saves);
  const isHeldUp = isSavingHeldUp(saves);
  const namesRefused = hasRefused && !isHeldUp;
  if (words === '' && !namesRefused) return null;
  return (
    <span
      role={isHeldUp ? 'alert' : 'status'}
      // Long text wraps within its own width. Otherwise it could push the buttons to the next line while the user clicks, and the
      // click would miss.
      className={classes('min-w-40 flex-1 text-small', isHeldUp ? 'font-bold text-warn' : 'text-muted')}
    >
      {words}
      {namesRefused && <span className="animate-settled">{`${words === '' ? 'Not saved: ' : ', but '}${REFUSED_WORDS}`}</span>}
    </span>
  );
}

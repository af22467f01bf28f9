import type { LabTestView } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { ActionMessageArea, Button, KeyBar, Loading, MainActions, Notice } from '@orvane/ui-kit';
import {
  Fragment,
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { type Say, ScreenReaderStatus } from '../../reading/screen-reader-status.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import type { Leave } from '../../saving/use-leave-warning.ts';
import { TO_ENTER } from './entry-stages.ts';
import { focusStop, isEmpty, stops, type Way } from './entry-stops.ts';
import { tabToRemarks } from './tab-to-remarks.ts';
import { type SectionHandle, TestSection, type TestTable } from './test-section.tsx';
import { type GroupOf, sortTestsAndAddHeadings } from './test-stack.ts';
import { useFocusNextEmptyResult } from './use-focus-next-empty-result.ts';
import { useSaveBeforeLeavingEntry } from './use-save-before-leaving-entry.ts';
import { type ReadTest, useTestsBeingEntered } from './use-tests-being-entered.ts';
import type { FindFocusMove } from './use-value-keys.ts';
import type { ValueControl } from './use-value-typing.ts';

type ResultEntryProps = {
  /** Must stay the same object while results are being entered. A new object would reload every test and discard typed text. */
  api: Pick<Bridge, 'test' | 'save' | 'submit'>;
  /** The lab tests to enter results for, as chosen when this component was opened. */
  labTestIds: readonly string[];
  timeZone: string;
  onClose: () => void;
  /**
   * Receives the function that saves the typed results and leaves this component. The caller, such as the list beside it, must
   * already have waited for running saves.
   */
  leaveRef?: Ref<Leave>;
  /** True if the user may not enter results. */
  readOnly?: boolean;
  /**
   * Called with true when some typed results can't be saved, for example because they are invalid. Called with false when this is
   * no longer so.
   */
  onDraft?: ReportDraft;
  /** Returns the line to show under a test's name. */
  testNote?: (view: LabTestView) => ReactNode;
  stack: {
    /** The lab test that gets the focus first. */
    startAt?: string | undefined;
    groupOf?: GroupOf;
    /**
     * Called when every test is submitted and all typed values are saved. Receives the ids of the lab tests that were submitted
     * since this screen was opened, in the order of their submission.
     */
    onNothingLeft: (labTestIds: string[]) => void;
  };
};

const BACK_KEY = { key: 'Esc', text: 'Back, keeping what is typed' };

/** The shortcuts to show for the focused field. In a text area, Enter starts a new line, so Tab moves to the next value. */
const entryKeys = (isInText: boolean) => [
  { key: isInText ? 'Tab' : 'Enter', text: 'Next value' },
  { key: 'M', text: 'Mark H / L' },
  { key: 'F9', text: 'Override calculated' },
  { key: 'Ctrl Enter', text: 'Submit this test' },
  BACK_KEY,
];

/**
 * Shows a patient's tests for typing results. Values are saved automatically, but a test is released or sent for approval only
 * when submitted.
 */
export function ResultEntry(props: ResultEntryProps) {
  const { api, labTestIds, timeZone, onClose, leaveRef, readOnly = false, testNote, stack } = props;
  const { tests, problem, readAgain } = useTestsBeingEntered(api, labTestIds);
  const shown = sortTestsAndAddHeadings(tests ?? [], stack.groupOf);
  const area = useRef<HTMLElement>(null);
  const end = useRef<HTMLSpanElement>(null);
  const sections = useRef(new Map<string, SectionHandle>());
  const { bringCursor, goOn } = useFocusNextEmptyResult(area, stack.startAt, tests === null && problem === null);
  /** The lab tests submitted since this screen was opened, in the order in which they were submitted. */
  const [submitted, setSubmitted] = useState<string[]>([]);
  const [complete, setComplete] = useState<ReadonlySet<string>>(new Set());
  const submission = useAttempt();
  const { busy: submitsAll, problem: notSent, setProblem: setNotSent } = submission;
  const [isInText, setInText] = useState(false);
  const sayRef = useRef<Say>(null);

  const { warning, leaveFromOutside, leave, leaveByItself } = useSaveBeforeLeavingEntry(area, () =>
    [...sections.current.values()].map(test => test.leave()),
  );
  useImperativeHandle(leaveRef, () => leaveFromOutside);
  useScreenKeys(area, event => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    leave(onClose);
  });

  const isNothingLeft =
    tests !== null && submitted.length > 0 && !submitsAll && !tests.some(({ view }) => TO_ENTER.has(view.state.stage));
  const finish = useEffectEvent(() => leaveByItself(() => stack.onNothingLeft(submitted)));
  // A layout effect moves the focus before the next key arrives. Otherwise that key would be lost, or change a submitted value.
  useLayoutEffect(() => {
    if (!tests) return;
    // Once all tests are submitted, this screen closes, unless the user is still changing a submitted value.
    const isTyping = [...sections.current.values()].some(test => test.isTyping);
    if (isNothingLeft && !isTyping) finish().then(went => went || goOn());
    else goOn();
  }, [tests, isNothingLeft, goOn]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: Only a submission is announced, not each later change of the tests.
  useEffect(() => {
    const last = shown.find(({ view }) => view.labTestId === submitted.at(-1));
    const isLeft = shown.some(({ view }) => TO_ENTER.has(view.state.stage) && !submitted.includes(view.labTestId));
    // The message is announced here only if other tests still have to be submitted. Otherwise, the invoice's page announces it.
    if (last && isLeft) sayRef.current?.(`Submitted ${last.view.test.shortCode}.`);
  }, [submitted]);

  async function submitComplete() {
    const reasons: string[] = [];
    // Collects the forms of all tests before the first one is submitted. If the user leaves the screen meanwhile, the forms
    // disappear, but all tests must still be submitted.
    const chosen = shown.flatMap(({ view }) => {
      const section = sections.current.get(view.labTestId);
      return section && TO_ENTER.has(view.state.stage) ? { section, shortCode: view.test.shortCode } : [];
    });
    for (const { section, shortCode } of chosen) {
      const outcome = await section.submit();
      if (!outcome.sent) reasons.push(`${shortCode} not sent: ${outcome.why}`);
    }
    setNotSent(reasons.join('; ') || null);
  }

  const noteComplete = useCallback((labTestId: string, isComplete: boolean) => {
    setComplete(now => {
      if (now.has(labTestId) === isComplete) return now;
      const next = new Set(now);
      if (isComplete) next.add(labTestId);
      else next.delete(labTestId);
      return next;
    });
  }, []);

  const isToFill = (field: ValueControl) =>
    isEmpty(field) && shown.some(({ view }) => view.labTestId === field.dataset.test && TO_ENTER.has(view.state.stage));
  function move(from: ValueControl, by: 1 | -1, way: Way): boolean {
    const fields = area.current ? stops(area.current, way) : [];
    const at = fields.indexOf(from);
    if (at < 0) return false;
    // After the last value, Enter goes to the first empty value above, because the user may have started further down.
    const next = fields[at + by] ?? (way === 'enter' ? fields.slice(0, at).find(isToFill) : null);
    return focusStop(next);
  }
  const findFocusMove: FindFocusMove = ({ key, shiftKey }, from) => {
    const by = shiftKey ? -1 : 1;
    const leaves = shiftKey ? 'any' : 'confirmed';
    if (key === 'Tab') return { leaves, move: () => move(from, by, 'tab') };
    // In a box with several lines, only Tab moves the focus.
    if (from instanceof HTMLTextAreaElement) return null;
    if (key === 'Enter') return { leaves, move: () => move(from, by, 'enter') };
    if (key === 'ArrowDown') return { leaves: 'valid', move: () => move(from, 1, 'rows') };
    if (key === 'ArrowUp') return { leaves: 'valid', move: () => move(from, -1, 'rows') };
    return null;
  };

  return (
    <section
      ref={area}
      aria-label="Entry"
      onFocus={({ target }) => setInText(target instanceof HTMLTextAreaElement)}
      onKeyDown={event => tabToRemarks(event, end.current)}
      className="relative flex flex-col gap-4"
    >
      <h2 className="sr-only">{tests?.[0]?.view.patient.name ?? 'Results'}</h2>
      {problem && <Notice tone="problem">{problem}</Notice>}
      {!tests && !problem && <Loading from="computer" />}
      {tests && !readOnly && (
        <MainActions layout="row">
          <Button
            variant="primary"
            busy={submitsAll}
            busyLabel="Submitting…"
            disabled={complete.size === 0}
            onClick={() => submission.run(submitComplete)}
          >
            Submit complete tests
          </Button>
        </MainActions>
      )}
      <KeyBar label="Entry keys" keys={tests && !readOnly ? entryKeys(isInText) : [BACK_KEY]} />
      {shown.map(({ view, reading, heading }) => (
        <Fragment key={`${view.labTestId} ${reading}`}>
          {heading && <h3 className="border-b pb-1 font-title text-base font-bold">{heading}</h3>}
          <TestSection
            ref={section => {
              if (section) sections.current.set(view.labTestId, section);
              else sections.current.delete(view.labTestId);
            }}
            api={api}
            view={view}
            timeZone={timeZone}
            table={tableFor(shown)}
            findFocusMove={findFocusMove}
            onComplete={noteComplete}
            onReload={() => {
              bringCursor();
              readAgain(view.labTestId);
            }}
            onSubmitted={() => {
              setSubmitted(now => [...now.filter(id => id !== view.labTestId), view.labTestId]);
              bringCursor(view.labTestId);
              return readAgain(view.labTestId);
            }}
            readOnly={readOnly}
            onDraft={props.onDraft}
            note={testNote?.(view)}
          />
        </Fragment>
      ))}
      <ScreenReaderStatus sayRef={sayRef} />
      <ActionMessageArea>
        {notSent && <Notice tone="problem">{notSent}</Notice>}
        {warning && <Notice tone="problem">{warning}</Notice>}
      </ActionMessageArea>
      <span ref={end} tabIndex={-1} />
    </section>
  );
}

/**
 * Returns the same columns for every test on the screen, so that their tables line up. Text values get a wider column. If there are
 * values to choose from, such as "Non-reactive", the column doesn't get narrower with the window.
 */
function tableFor(tests: readonly ReadTest[]): TestTable {
  const types = new Set(tests.flatMap(({ view }) => view.test.parameters.map(({ resultType }) => resultType)));
  const hasText = types.has('text');
  const widthForNumbers = types.has('choice') ? 'w-32' : 'w-32 @max-4xl:w-26';
  return {
    least: hasText ? 'min-w-168' : 'min-w-146',
    columns: [
      { heading: 'Parameter', width: 'w-56 @max-4xl:w-44 @max-3xl:w-28' },
      { heading: 'Result', width: hasText ? 'w-54 @max-4xl:w-40' : widthForNumbers, end: true },
      { heading: 'Unit', width: 'w-24 @max-4xl:w-18' },
      { heading: 'Reference' },
      { heading: 'Flag', width: 'w-24' },
      { heading: 'Previous', width: 'w-28 @max-4xl:w-26' },
    ],
  };
}

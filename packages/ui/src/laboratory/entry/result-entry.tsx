import type { LabTestView } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { ActionMessage, Button, KeyBar, Loading, MainActions, Notice } from '@orvane/ui-kit';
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
import { SaidLine, type Say } from '../../reading/said-line.tsx';
import { useRecordSave } from '../../saving/record-saves.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useSingleRun } from '../../saving/use-single-run.ts';
import { delayLeavingUntilSaved } from '../../saving/wait-for-running-saves.ts';
import { TO_ENTER } from './entry-stages.ts';
import { focusStop, isEmpty, stops } from './entry-stops.ts';
import { type SectionHandle, TestSection, type TestTable } from './test-section.tsx';
import { type GroupOf, stackTests } from './test-stack.ts';
import { useEntryCursor } from './use-entry-cursor.ts';
import type { MoveCursor } from './use-entry-keys.ts';
import { type ReadTest, useEntryTests } from './use-entry-tests.ts';
import { useLeaving } from './use-leaving.ts';
import type { ValueControl } from './use-value-typing.ts';

/**
 * Saves what waits and goes, by `go` when it is given; answers whether it went. What is still not saved stops it once: the
 * same `again`, the invoice chosen in its place, goes without it.
 */
export type GoBack = (go?: () => void, again?: string) => Promise<boolean>;

type ResultEntryProps = {
  /** Stays the same object while the entry shows: another one has every test read again, and typing is gone. */
  api: Pick<Bridge, 'test' | 'save' | 'submit'>;
  /** As they were when the entry opened. */
  labTestIds: readonly string[];
  timeZone: string;
  onClose: () => void;
  /** Holds the way back while the entry shows, for a crumb around it and for whoever opens something else. */
  backOutside?: Ref<GoBack>;
  /** The person may not enter results. */
  readOnly?: boolean;
  /** Hears of values that can't be saved as typed. */
  onDraft?: ReportDraft;
  /** A line under a test's name. */
  testNote?: (view: LabTestView) => ReactNode;
  stack: {
    /** The test that takes the cursor first. */
    startAt?: string | undefined;
    groupOf?: GroupOf;
    /** Every test is submitted, and all that was typed is saved: these ones were submitted here, in this order. */
    onNothingLeft: (labTestIds: string[]) => void;
  };
};

const BACK_KEY = { key: 'Esc', text: 'Back, keeping what is typed' };

/** In a box of several lines Enter begins a line. */
const entryKeys = (isInText: boolean) => [
  { key: isInText ? 'Tab' : 'Enter', text: 'Next value' },
  { key: 'M', text: 'Mark H / L' },
  { key: 'F9', text: 'Override calculated' },
  { key: 'Ctrl Enter', text: 'Submit this test' },
  BACK_KEY,
];

/** The tests of one patient, one below the next, worked from the keyboard. Typing is saved as it happens and never released. */
export function ResultEntry(props: ResultEntryProps) {
  const { api, labTestIds, timeZone, onClose, backOutside, readOnly = false, testNote, stack } = props;
  const { tests, problem, readAgain } = useEntryTests(api, labTestIds);
  const shown = stackTests(tests ?? [], stack.groupOf);
  const area = useRef<HTMLElement>(null);
  const sections = useRef(new Map<string, SectionHandle>());
  const { bringCursor, goOn } = useEntryCursor(area, stack.startAt, tests === null && problem === null);
  /** The tests submitted here, in their order. */
  const [submitted, setSubmitted] = useState<string[]>([]);
  const [complete, setComplete] = useState<ReadonlySet<string>>(new Set());
  const { busy: submitsAll, run: runAlone } = useSingleRun();
  const [notSent, setNotSent] = useState<string | null>(null);
  useRecordSave({ isRunning: submitsAll, isRefused: notSent !== null, words: 'Still submitting the complete tests.' });
  const [isInText, setInText] = useState(false);
  const sayRef = useRef<Say>(null);

  const { unsaved, leave, leaveByItself } = useLeaving(area, () => [...sections.current.values()].map(test => test.leave()));
  const goBack: GoBack = (go = onClose, again) => leave(again === undefined ? 'Escape' : `choose:${again}`, go);
  useImperativeHandle(backOutside, () => goBack);
  useScreenKeys(area, event => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    goBack();
  });

  const isNothingLeft =
    tests !== null && submitted.length > 0 && !submitsAll && !tests.some(({ view }) => TO_ENTER.has(view.state.stage));
  const finish = useEffectEvent(() => leaveByItself(() => stack.onNothingLeft(submitted)));
  // With what was read, so that no key comes between: it would be typed into no value, or into one that was handed in.
  useLayoutEffect(() => {
    if (!tests) return;
    // Not past a submitted value that is being changed, or was changed and can't be saved: then after the next submit.
    const isTyping = [...sections.current.values()].some(test => test.isTyping);
    if (isNothingLeft && !isTyping) finish().then(went => went || goOn());
    else goOn();
  }, [tests, isNothingLeft, goOn]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: Only a submission is announced, not each later change of the tests.
  useEffect(() => {
    const last = shown.find(({ view }) => view.labTestId === submitted.at(-1));
    const isLeft = shown.some(({ view }) => TO_ENTER.has(view.state.stage) && !submitted.includes(view.labTestId));
    // After the last one the invoice itself says so.
    if (last && isLeft) sayRef.current?.(`Submitted ${last.view.test.shortCode}.`);
  }, [submitted]);

  async function submitComplete() {
    setNotSent(null);
    const reasons: string[] = [];
    // The sections as they are now: what has begun is sent to its end, wherever the person has gone.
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
  const move: MoveCursor = (from, by, way) => {
    const fields = area.current ? stops(area.current, way) : [];
    const at = fields.indexOf(from);
    if (at < 0) return false;
    // The entry may have begun in a test that stands below others.
    const next = fields[at + by] ?? (way === 'enter' ? fields.slice(0, at).find(isToFill) : null);
    return focusStop(next);
  };

  return (
    <section
      ref={area}
      aria-label="Entry"
      onFocus={({ target }) => setInText(target instanceof HTMLTextAreaElement)}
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
            onClick={() => runAlone(() => delayLeavingUntilSaved(submitComplete()))}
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
            move={move}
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
      <SaidLine sayRef={sayRef} />
      <ActionMessage>
        {notSent && <Notice tone="problem">{notSent}</Notice>}
        {unsaved && (
          <Notice tone="problem">
            {unsaved.what.join(' ')} {unsaved.key === 'Escape' ? 'Press Esc again' : 'Choose that invoice again'} to leave without
            it.
          </Notice>
        )}
      </ActionMessage>
    </section>
  );
}

/** The same for every test on the screen, so that they line up; a text needs room. */
function tableFor(tests: readonly ReadTest[]): TestTable {
  const hasText = tests.some(({ view }) => view.test.parameters.some(({ resultType }) => resultType === 'text'));
  return {
    least: hasText ? 'min-w-160' : 'min-w-146',
    columns: [
      { heading: 'Parameter', width: 'w-56 @max-4xl:w-44 @max-3xl:w-28' },
      { heading: 'Result', width: hasText ? 'w-54 @max-4xl:w-40' : 'w-32 @max-4xl:w-26', end: true },
      { heading: 'Unit', width: 'w-24 @max-4xl:w-18' },
      { heading: 'Reference' },
      { heading: 'Flag', width: 'w-24' },
      { heading: 'Previous', width: 'w-28 @max-4xl:w-18' },
    ],
  };
}

import {
  ActionMessageArea,
  Button,
  CheckboxField,
  ChoiceMenu,
  ignoreTypingAfterNothingOpened,
  KeyBar,
  LOOKS_UP_MS,
  leadsAlong,
  letterOf,
  mainButton,
  Notice,
  TextField,
  useKeepDialogOpen,
} from '@orvane/ui-kit';
import type { KeyboardEvent, ReactNode } from 'react';
import { KeyCap } from '../../keys/key-cap.tsx';
import { usePanelFocus } from '../../keys/use-panel-focus.ts';
import { count } from '../../words/count.ts';
import { TEST_SPLIT } from '../entry-problems.ts';
import { shortAgeSex } from '../work-item/invoice-card.tsx';
import { PaneColumns, SideButtons, SideParts } from '../work-item/pane-columns.tsx';
import { RejectSampleDialog } from './reject-sample-dialog.tsx';
import { joinCodes } from './rejection.ts';
import { SampleCard, type SampleCardProps } from './sample-card.tsx';
import { TakenCard } from './taken-card.tsx';
import { TubeCap } from './tube-cap.tsx';
import { type Collecting, type CollectionProps, useCollection } from './use-collection.ts';

const NOTHING_WAITS = 'No test on this invoice is waiting for a sample.';

const samples = (number: number) => count(number, 'sample', 'samples');

export type CollectionPanelProps = Omit<CollectionProps, 'now'> & {
  now?: () => Date;
  /**
   * True if the panel fills a whole pane, with its controls in a separate bar (the side column). False if it is the body of a
   * dialog.
   */
  onBar?: boolean;
  /** Shown at the top of the pane: the link back to the invoice, and the patient's details. */
  head?: ReactNode;
  /** Content above the samples. */
  notes?: ReactNode;
  /** A counter. Each increase moves the focus to the panel. */
  focusAsk?: number;
};

const currentTime = () => new Date();

/**
 * The panel in which the user records that an invoice's samples were collected. Samples that are already collected can be
 * rejected in this panel.
 */
export function CollectionPanel({ onBar = false, head, notes, focusAsk = 1, now = currentTime, ...of }: CollectionPanelProps) {
  const work = useCollection({ ...of, now });
  useKeepDialogOpen(work.busy);
  const { line, staffId } = of;
  const samplesShown = [...work.waiting, ...work.taken].map(([name, tests]) => name + tests.length).join();
  const panel = usePanelFocus<HTMLElement>({ ask: focusAsk, change: `${work.busy} ${samplesShown}`, takesFreeFocus: true });

  function handleKey(event: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget } = event;
    // React also reports keys that are pressed in the reject dialog, because this panel renders it. Those keys are not for the
    // panel.
    if (!(target instanceof Element) || !currentTarget.contains(target) || event.defaultPrevented) return;
    if (event.ctrlKey || event.altKey || event.metaKey || target.closest('button, [role=menu], textarea')) return;
    if (key === ' ' && target === currentTarget) {
      // Space ticks a test, but at first the panel itself has the focus. So the first Space only moves the focus to the
      // checkboxes.
      event.preventDefault();
      currentTarget.querySelector<HTMLElement>('input[type=checkbox]')?.focus();
      return;
    }
    // Arrow keys open another patient, or do nothing in a dialog. But the user may have expected the next checkbox, and what is
    // typed next may be meant for that one.
    if (leadsAlong(event) && target.matches('[type=checkbox]')) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
    const isQuick = work.waiting.length === 1 && work.collector === staffId && !target.matches('input:not([type=checkbox])');
    if (work.waiting.length === 0 || !(key === 'Enter' || (letterOf(event) === 'c' && isQuick))) return;
    event.preventDefault();
    work.collect(event);
  }

  const Layout = onBar ? Pane : DialogBody;
  const { rejecting } = work;
  return (
    <section
      ref={panel}
      tabIndex={-1}
      aria-label={`Collect samples for ${line.dayNumber}`}
      onKeyDown={handleKey}
      className={onBar ? 'h-full outline-none' : 'outline-none'}
    >
      <Layout of={of} work={work} head={head} notes={notes} onChosen={() => panel.current?.focus({ preventScroll: true })} />
      {rejecting && (
        <RejectSampleDialog
          test={rejecting}
          others={work.sharing(rejecting)}
          busy={work.busy}
          problem={work.problem}
          onReject={(reason, detail) => work.reject(rejecting, reason, detail)}
          onCancel={work.stopRejecting}
        />
      )}
    </section>
  );
}

const takingTag = (isTaking: boolean): SampleCardProps['tag'] =>
  isTaking ? { text: 'To take', tone: 'soon' } : { text: 'Not now', tone: 'neutral' };

type LayoutProps = {
  of: Pick<CollectionPanelProps, 'line' | 'timeZone' | 'start'>;
  work: Collecting;
  head: ReactNode;
  notes: ReactNode;
  /** Called after the user has chosen who took the samples. The focus then returns to the panel. */
  onChosen: () => void;
};

function Pane({ of: { timeZone, start }, work, head, notes, onChosen }: LayoutProps) {
  const { waiting } = work;
  return (
    <PaneColumns
      sideLabel="Collection"
      room="slim"
      side={
        waiting.length > 0 && (
          <>
            <SideParts>
              <p className="font-semibold">
                {work.sampleCount === 0 ? 'No sample ticked' : `${samples(work.sampleCount)} to take`}
              </p>
              {waiting.map(([sample, tests]) => (
                <div key={sample} role="group" aria-label={sample}>
                  <h3 className="flex items-center gap-2 text-small font-semibold text-muted">
                    <TubeCap sampleType={sample} /> {sample}
                  </h3>
                  <TestTicks tests={tests} work={work} />
                </div>
              ))}
              <CollectorAndTime timeZone={timeZone} work={work} onChosen={onChosen} />
            </SideParts>
            <SideButtons>
              <Button
                aria-keyshortcuts="Enter"
                className={mainButton}
                disabled={work.busy || work.sampleCount === 0}
                onClick={work.collect}
              >
                Collect {samples(work.sampleCount)} <KeyCap>Enter</KeyCap>
              </Button>
            </SideButtons>
          </>
        )
      }
    >
      {head}
      {waiting.length === 0 && <p>{NOTHING_WAITS}</p>}
      {notes}
      <Cards>
        {waiting.map(([sample, tests]) => {
          const isTaking = tests.some(work.isTicked);
          return (
            <SampleCard key={sample} sample={sample} what="to take" tag={takingTag(isTaking)} dim={!isTaking} tests={tests}>
              <p className="font-semibold wrap-anywhere">{tests.map(({ shortCode }) => shortCode).join(' ')}</p>
            </SampleCard>
          );
        })}
        <TakenCards work={work} />
      </Cards>
      <Outcome work={work} start={start} />
      <KeyBar
        label="Collection keys"
        keys={[
          ...(waiting.length > 0
            ? [
                { key: 'Space', text: 'Tick or untick a test' },
                { key: 'Enter', text: 'Collect' },
              ]
            : []),
          { key: 'Esc', text: 'Back to the invoice' },
        ]}
      />
    </PaneColumns>
  );
}

function DialogBody({ of: { line, timeZone, start }, work, notes, onChosen }: LayoutProps) {
  const { waiting } = work;
  const tests = waiting.flatMap(([, some]) => some).length;
  return (
    <div className="@container flex flex-col gap-4">
      <header>
        <p className="flex flex-wrap items-baseline gap-x-2">
          <span className="font-title text-title font-bold wrap-anywhere">{line.patient.name}</span>
          <span className="font-semibold">{shortAgeSex(line.patient)}</span>
        </p>
        <p className="text-small text-muted">
          <span className="font-mono font-semibold">{line.dayNumber}</span> ·{' '}
          {tests === 0 ? 'every sample taken' : `${count(tests, 'test', 'tests')} to collect`}
        </p>
      </header>
      {tests === 0 && <p>{NOTHING_WAITS}</p>}
      {notes}
      <Cards>
        {waiting.map(([sample, some]) => (
          <SampleCard key={sample} sample={sample} what="to take" tag={takingTag(some.some(work.isTicked))} tests={some}>
            <TestTicks tests={some} work={work} />
          </SampleCard>
        ))}
        <TakenCards work={work} />
      </Cards>
      {tests > 0 && (
        <div role="group" aria-label="Collection" className="flex flex-wrap items-end gap-3">
          <CollectorAndTime timeZone={timeZone} work={work} onChosen={onChosen} />
          <Button variant="primary" aria-keyshortcuts="Enter" disabled={work.busy} onClick={work.collect} className="ml-auto">
            Collect
          </Button>
        </div>
      )}
      <Outcome work={work} start={start} />
    </div>
  );
}

const Cards = ({ children }: { children: ReactNode }) => <div className="grid gap-3 @lg:grid-cols-2">{children}</div>;

const TakenCards = ({ work }: { work: Collecting }) =>
  work.taken.map(([sample, tests]) => <TakenCard key={sample} sample={sample} tests={tests} work={work} />);

function TestTicks({ tests, work }: { tests: Collecting['waiting'][number][1]; work: Collecting }) {
  return (
    <div className="flex flex-wrap gap-x-4">
      {tests.map(test => (
        <CheckboxField
          key={test.labTestId}
          label={test.shortCode}
          checked={work.isTicked(test)}
          onChange={isOn => work.tick(test, isOn)}
          className="text-body font-semibold"
        />
      ))}
    </div>
  );
}

function CollectorAndTime({ timeZone, work, onChosen }: Pick<LayoutProps, 'work' | 'onChosen'> & { timeZone: string }) {
  return (
    <>
      <ChoiceMenu
        label="Collected by"
        value={work.collector}
        options={work.collectors}
        onChange={work.setCollector}
        onChosen={onChosen}
      />
      <TextField
        label={`Collected at (${timeZone})`}
        type="datetime-local"
        value={work.time}
        onChange={event => work.setTime(event.target.value)}
      />
      {work.hasNoStaffList && <Notice>This computer holds no staff list, so the sample is recorded as collected by you.</Notice>}
    </>
  );
}

/** Says why the samples of finished tests can't be rejected, and what to do instead. */
function FinishedTests({ work: { released, notDone } }: { work: Collecting }) {
  return (
    <>
      {released.length > 0 && <Notice>Released already: {joinCodes(released)}. “Revise” corrects a released result.</Notice>}
      {notDone.length > 0 && <Notice>Marked as not done: {joinCodes(notDone)}. “Reopen” brings a test back to work.</Notice>}
    </>
  );
}

/** Shows the panel's messages. While the dialog for rejecting a sample is open, errors are shown in that dialog instead. */
function Outcome({ work, start }: Pick<LayoutProps, 'work'> & Pick<CollectionPanelProps, 'start'>) {
  const { split, message, problem, rejecting } = work;
  return (
    <>
      {(start === 'reject' || work.waiting.length === 0) && <FinishedTests work={work} />}
      {split.map(({ labTestId, shortCode }) => (
        <Notice key={labTestId}>
          {shortCode}: {TEST_SPLIT}
        </Notice>
      ))}
      <ActionMessageArea>
        {message && (
          <p role="status" className="font-semibold">
            {message}
          </p>
        )}
        {problem && !rejecting && <Notice tone="problem">{problem}</Notice>}
      </ActionMessageArea>
    </>
  );
}

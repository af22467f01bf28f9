/*
 * Shows how far the first sync has come while nobody can log in yet. Everything is drawn from
 * `status`: its steps feed the progress bar and the list, and the first failed step changes the
 * title, the colour of the bar and the text at the bottom. The screen holds no copy of the sync's
 * state, only whether a retry is running. One of two sets of texts is chosen, for a new computer
 * or for one that returns after a long time.
 */
import type { FirstSyncStep, SyncStatus } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { Button, classes, Notice, Spinner } from '@orvane/ui-kit';
import { ApproveIcon } from '../look/action-icons.tsx';
import { useAttempt } from '../saving/use-attempt.ts';
import { refusedComputerText } from '../sync/sync-status-words.ts';
import { UpdateNotice } from '../sync/update-notice.tsx';
import { dateText } from '../words/date-texts.ts';
import { computerProblem } from '../words/refusal.ts';
import { CentredCard } from './centred-card.tsx';

/** The label of each step, and the singular and plural of what it counts. */
const STEPS: Record<FirstSyncStep['id'], { label: string; nouns?: [one: string, several: string] }> = {
  records: { label: 'The lab’s records', nouns: ['record', 'records'] },
  staff: { label: 'Staff and roles', nouns: ['person', 'people'] },
  tests: { label: 'Tests, prices and packages', nouns: ['test', 'tests'] },
  invoicing: { label: 'Channels, clients and payment modes', nouns: ['client', 'clients'] },
  reports: { label: 'Report setup and pictures' },
};

/**
 * Read only by screen readers, because the mark and the colour of a step say nothing to them. As a
 * `Record` over the states, it fails to compile if a new state gets no word.
 */
const STATE_WORD: Record<FirstSyncStep['state'], string> = {
  waiting: 'waiting',
  busy: 'under way',
  done: 'done',
  failed: 'stopped',
};

const STEP_LOOK: Record<FirstSyncStep['state'], string> = {
  waiting: 'text-muted',
  busy: 'font-bold',
  done: '',
  failed: 'font-bold text-warn',
};

/** The texts on a new computer, and on one that was set up before but hasn't synced for too long. */
const NEW = {
  title: 'Setting up this computer',
  stoppedTitle: 'Setting up stopped part way',
  // The date is unused here, but the parameter must stay, because `RETURNING` takes its type from
  // this object and needs the date.
  intro: (_lastSynced: string) => 'This computer is copying its lab from the server, once, before anyone logs in.',
  duration:
    'Only once per computer. A big lab can take a few minutes. After this the app opens from this computer’s own data, with no wait and no server needed.',
  afterFailure: '',
  ifUnreachable: '',
  beforeUpdate: 'this computer can be set up',
};
/**
 * `afterFailure` and `ifUnreachable` begin with a space because they are joined directly to the
 * sentence before them. Without it, the sentences would run together.
 */
const RETURNING: typeof NEW = {
  title: 'Syncing this computer',
  stoppedTitle: 'Syncing stopped part way',
  intro: lastSynced => `This computer last synced on ${lastSynced}. It must get all changes since then before anyone can log in.`,
  duration: 'This can take a few minutes. Work that was saved here is kept. Unsent work is sent now.',
  afterFailure: ' Work that was saved here is kept too.',
  ifUnreachable: ' If this computer’s date or time is wrong, correct it. Then you can log in.',
  beforeUpdate: 'anyone can log in',
};

const SLOW_STEP_MS = 8000;

const grouped = new Intl.NumberFormat('en-IN');

type FirstSyncScreenProps = {
  status: SyncStatus;
  /** Starts a sync now. Resolves when it has ended. */
  onTryAgain: () => Promise<unknown>;
  api?: Bridge;
};

export function FirstSyncScreen({ status, onTryAgain, api }: FirstSyncScreenProps) {
  // Without `firstSync` there are no steps, so the screen shows the texts for a new computer, an
  // empty list and "Step 0 of 0".
  const { steps = [], isReturning = false } = status.firstSync ?? {};
  const words = isReturning ? RETURNING : NEW;
  // If several steps have failed, the first in list order is the one that the message names.
  const failed = steps.find(({ state }) => state === 'failed');
  return (
    <CentredCard title={failed ? words.stoppedTitle : words.title}>
      <p className="text-muted">{words.intro(status.lastSyncedAt ? dateText(status.lastSyncedAt) : '')}</p>
      <Progress steps={steps} hasFailed={failed !== undefined} />
      <ol aria-label="Steps" className="grid gap-2.5 py-1">
        {steps.map(step => (
          <li key={step.id} className={classes('flex items-center gap-2.5', STEP_LOOK[step.state])}>
            <Mark state={step.state} />
            <span className="min-w-0 flex-1">
              {STEPS[step.id].label}
              <span className="sr-only">, {STATE_WORD[step.state]}</span>
            </span>
            <span className="font-mono text-small">{countText(step)}</span>
          </li>
        ))}
      </ol>
      {!failed && !isReturning && steps.some(isSlow) && (
        <Notice>
          Taking longer than usual. The server is answering slowly. What has come down is kept, and the copy carries on from here.
        </Notice>
      )}
      <Outcome status={status} words={words} failed={failed} onTryAgain={onTryAgain} api={api} />
    </CentredCard>
  );
}

/**
 * Compared with the clock at each render, so the notice appears with the first render after the
 * limit. A step busy since 10:00:00 isn't slow at 10:00:07 but is at 10:00:08. A step without a
 * start time is never slow.
 */
const isSlow = ({ busySince }: FirstSyncStep) => busySince !== null && Date.now() - Date.parse(busySince) >= SLOW_STEP_MS;

function Progress({ steps, hasFailed }: { steps: readonly FirstSyncStep[]; hasFailed: boolean }) {
  // The bar counts finished steps, not records, so a big step moves it no further than a small
  // one. With 2 of 5 done it stands at 40% and the text says "Step 3 of 5". A failed step isn't
  // done, so the text stays at that step. When all are done, `findIndex` returns -1 and the text
  // says "Step 5 of 5".
  const done = steps.filter(({ state }) => state === 'done').length;
  const percent = steps.length === 0 ? 0 : Math.round((done / steps.length) * 100);
  const current = steps.findIndex(({ state }) => state !== 'done');
  return (
    <div>
      <div
        role="progressbar"
        aria-label="Copying the lab to this computer"
        aria-valuenow={percent}
        aria-valuemin={0}
        aria-valuemax={100}
        className="h-2 overflow-hidden rounded-full bg-ground"
      >
        <div
          style={{ width: `${percent}%` }}
          className={classes(
            'h-full rounded-full transition-[width] duration-300 motion-reduce:transition-none',
            hasFailed ? 'bg-warn-fill' : 'bg-accent-fill',
          )}
        />
      </div>
      <p className="mt-1.5 font-mono text-small text-muted">
        Step {current < 0 ? steps.length : current + 1} of {steps.length}
      </p>
    </div>
  );
}

/**
 * Hidden from screen readers, which get the state as a word in the list. The ring next to the
 * spinner appears only for users who prefer reduced motion.
 */
function Mark({ state }: { state: FirstSyncStep['state'] }) {
  return (
    <span aria-hidden="true" className="grid size-4.5 shrink-0 place-items-center text-accent">
      {state === 'done' && <ApproveIcon />}
      {state === 'busy' && (
        <>
          <Spinner className="size-3.5" />
          <span className="size-3.5 rounded-full border-4 border-accent not-motion-reduce:hidden" />
        </>
      )}
      {state === 'failed' && (
        <span className="grid size-4.5 place-items-center rounded-tag bg-warn-fill text-tiny font-bold text-on-fill">!</span>
      )}
      {state === 'waiting' && <span className="size-3 rounded-full border-2 border-edge" />}
    </span>
  );
}

/**
 * Returns the number of copied records as a text with Indian digit groups, such as "1,25,000 records". Empty if the step isn't
 * finished or counts nothing.
 */
function countText({ id, state, count }: FirstSyncStep): string {
  const { nouns } = STEPS[id];
  // A finished step without a count stays blank instead of showing 0, which would look as if
  // nothing had been copied.
  if (state !== 'done' || count === null || !nouns) return '';
  // Only exactly 1 takes the singular: "1 person", but "0 people" and "2 people".
  return `${grouped.format(count)} ${nouns[count === 1 ? 0 : 1]}`;
}

type OutcomeProps = FirstSyncScreenProps & { words: typeof NEW; failed: FirstSyncStep | undefined };

/**
 * The order of the checks matters. A required update comes first, even if a step has failed, and
 * replaces the button to try again. Without a failure, only the expected duration is shown. The
 * rest handles a stopped sync.
 */
function Outcome({ status, words, failed, onTryAgain, api }: OutcomeProps) {
  const { upgradeRequired, online, lastError } = status;
  // Keeps the button busy until the sync that it started has ended. The reason for a failure is
  // read from `status`, not from this attempt.
  const { run, busy } = useAttempt();
  if (upgradeRequired) return <UpdateNotice before={words.beforeUpdate} api={api} />;
  if (!failed) return <p className="text-small text-muted">{words.duration}</p>;
  // Being offline now is enough, even if the last error was a different one.
  const isUnreachable = lastError === 'OFFLINE' || !online;
  // If this text exists, it replaces the general sentence below and also hides the explanation of
  // `lastError`, so that the user reads one reason and not two.
  const refused = refusedComputerText(status);
  // For a failed `tests` step while online, this gives "Tests, prices and packages didn’t come
  // down."
  const stopped = isUnreachable ? 'Couldn’t reach the server.' : `${STEPS[failed.id].label} didn’t come down.`;
  return (
    <div role="alert" className="grid gap-4">
      <p>
        <strong>{refused ?? stopped}</strong>{' '}
        <span className="text-muted">
          {lastError !== null && !refused && `${computerProblem(lastError) ?? `(${lastError})`} `}
          What has come down is kept on this computer; trying again picks up where it stopped.
          {words.afterFailure}
          {isUnreachable && words.ifUnreachable}
        </span>
      </p>
      <Button variant="primary" busy={busy} busyLabel="Trying…" onClick={() => run(onTryAgain)}>
        Try again
      </Button>
    </div>
  );
}

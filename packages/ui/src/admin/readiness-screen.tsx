/*
 * Shows the checklist of a lab's setup and lets users mark its steps or put the list away from
 * Home. The data comes from readReadiness through useAdminData. A press in Progress or Step goes
 * up to mark, which saves the change with saveMarks and then reloads, so the screen shows the
 * stored marks instead of working them out itself. While a save is busy, the buttons that change
 * marks are disabled.
 */
import type { LabReadiness } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, classes, isFocusLost, Loading, Notice, Page, Pill, Surface } from '@orvane/ui-kit';
import { useEffect, useId, useRef } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { LoadProblem } from '../records/load-problem.tsx';
import { useAdminData } from '../records/use-admin-data.ts';
import { useChange } from '../records/use-change.ts';
import { type Readiness, type ReadinessStep, readReadiness } from './readiness.ts';
import { ReadinessBar } from './readiness-bar.tsx';

/**
 * Changes which steps of the lab's setup are marked as done. Loads the current marks first, because other computers change them
 * too.
 */
export async function saveMarks(
  api: Pick<Bridge, 'getSettings' | 'saveSettings'>,
  change: (marks: LabReadiness) => LabReadiness,
): Promise<void> {
  const { offlineDays, lockMinutes, readiness } = await api.getSettings();
  // The change is applied to the marks just read, not to those on the screen. The other two
  // settings go back as they were read, because they are saved in the same request.
  await api.saveSettings({ offlineDays, lockMinutes, readiness: change(readiness) });
}

/**
 * Adds the step unless it is there already, so a step that another computer has marked meanwhile
 * isn't listed twice.
 */
const marked = (id: string) => (marks: LabReadiness) =>
  marks.done.includes(id) ? marks : { ...marks, done: [...marks.done, id] };
/**
 * Removes every copy of the step: ['tax-rate', 'logo', 'tax-rate'] without tax-rate becomes
 * ['logo'].
 */
const unmarked = (id: string) => (marks: LabReadiness) => ({ ...marks, done: marks.done.filter(one => one !== id) });
/**
 * Sets the value it is given instead of flipping the stored one, which another computer may have
 * changed since the screen loaded.
 */
const dismissed = (isDismissed: boolean) => (marks: LabReadiness) => ({ ...marks, dismissed: isDismissed });

type ReadinessScreenProps = { api: Bridge; loggedInOffline: boolean; shell: ShellLink };

/** The checklist of what a new lab usually sets up before its first patient. Patients can be registered before it is finished. */
export function ReadinessScreen({ api, loggedInOffline, shell }: ReadinessScreenProps) {
  const { data, problem, reload, noteFailure } = useAdminData(shell, loggedInOffline, () => readReadiness(api));
  const save = useChange(noteFailure);
  // A ref, because the element must outlast the renders during a save, and changing it needn't
  // cause another one.
  const pressed = useRef<HTMLElement>(null);
  // The pressed button is disabled while the checklist is saved, and so loses the focus. This effect restores the focus.
  useEffect(() => {
    // If the user has moved the focus elsewhere during the save, such as to an Open button, it
    // stays there. On the first render nothing has been pressed, so nothing takes the focus.
    if (!save.busy && isFocusLost()) pressed.current?.focus({ preventScroll: true });
  }, [save.busy]);

  function mark(change: (marks: LabReadiness) => LabReadiness) {
    // This must be read before the save starts, because disabling the button takes the focus from
    // it.
    pressed.current = document.activeElement instanceof HTMLElement ? document.activeElement : null;
    save.run(async () => {
      await saveMarks(api, change);
      // Reloading waits for the save, or it could read the marks from before it. If the save
      // fails, the reload is skipped.
      await reload();
    });
  }

  // This return stands below the hooks, because React needs them to run in the same order on every
  // render.
  if (loggedInOffline) {
    return (
      <Page title="Getting ready">
        <Notice tone="problem">
          The checklist reads the lab’s setup from the server. You logged in offline: log out and log in online.
        </Notice>
      </Page>
    );
  }
  return (
    <Page title="Getting ready">
      <div className="grid max-w-220 gap-3">
        <LoadProblem problem={problem} onRetry={reload} />
        {!data && !problem && <Loading from="server" onRetry={reload} />}
        {data && (
          <>
            <Progress
              readiness={data}
              problem={save.problem}
              busy={save.busy}
              onDismiss={isDismissed => mark(dismissed(isDismissed))}
            />
            <Surface as="section" tone="paper" aria-label="Steps">
              <ul className="divide-y">
                {data.steps.map(step => (
                  <Step
                    key={step.id}
                    step={step}
                    busy={save.busy}
                    onMark={isDone => mark(isDone ? marked(step.id) : unmarked(step.id))}
                    shell={shell}
                  />
                ))}
              </ul>
            </Surface>
          </>
        )}
      </div>
    </Page>
  );
}

type ProgressProps = {
  readiness: Readiness;
  /** The error message if the last change of the checklist couldn't be saved. */
  problem: string | null;
  busy: boolean;
  /**
   * Gets the state that the user wants, not the current one.
   */
  onDismiss: (isDismissed: boolean) => void;
};

function Progress({ readiness, problem, busy, onDismiss }: ProgressProps) {
  const { marks, required, doneCount, incomplete } = readiness;
  // The counts cover only the steps that could be read. If a request failed, 1 of 1 may be done
  // while another required step is missing, so the counts alone don't make a lab ready.
  const isReady = doneCount === required && !incomplete;
  return (
    <Surface as="section" tone="paper" aria-label="Getting this lab ready" className="grid gap-3 p-4">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h2 className="text-lead font-semibold">{isReady ? 'This lab is ready' : 'Getting this lab ready'}</h2>
        <Button size="sm" disabled={busy} onClick={() => onDismiss(!marks.dismissed)}>
          {marks.dismissed ? 'Show it on Home again' : 'Put it away from Home'}
        </Button>
      </div>
      <ReadinessBar done={doneCount} of={required} />
      <p className="text-small text-muted">
        Nothing waits on this list: patients can be taken at any time. It shows what a lab usually sets first.
      </p>
      {problem && <Notice tone="problem">{problem}</Notice>}
    </Surface>
  );
}

type StepProps = {
  step: ReadinessStep;
  busy: boolean;
  onMark: (isDone: boolean) => void;
  shell: Pick<ShellLink, 'canOpenEntry' | 'openEntry'>;
};

function Step({ step, busy, onMark, shell }: StepProps) {
  // A step that is done but not seen is done only by its mark. The marking button is therefore
  // left out for a seen step, which would stay done without its mark.
  const { title, state, done, seen, optional, markable, place } = step;
  // The buttons have the same texts in many steps, so this id links them to the step's title for
  // screen readers.
  const titleId = useId();
  return (
    <li className="flex flex-wrap items-center gap-3 px-4 py-3">
      <span
        aria-hidden="true"
        className={classes(
          'grid size-6 shrink-0 place-items-center rounded-full border text-small font-bold',
          done ? 'border-transparent bg-ok-tint text-ok' : 'border-edge',
        )}
      >
        {done && '✓'}
      </span>
      <div className="min-w-56 flex-1">
        <p className="flex flex-wrap items-center gap-2">
          <span id={titleId} className="font-semibold">
            {title}
          </span>
          {done && <span className="sr-only">, done</span>}
          {optional && <Pill>Optional</Pill>}
          {done && !seen && <Pill tone="info">Done as it is</Pill>}
        </p>
        <p className="text-small text-muted">{state}</p>
      </div>
      <div className="flex gap-2">
        {markable && !seen && (
          <Button size="sm" disabled={busy} aria-describedby={titleId} onClick={() => onMark(!done)}>
            {done ? 'Not done' : 'Done as it is'}
          </Button>
        )}
        {shell.canOpenEntry(place.group, place.entry) && (
          <Button size="sm" variant="soft" aria-describedby={titleId} onClick={() => shell.openEntry(place.group, place.entry)}>
            Open
          </Button>
        )}
      </div>
    </li>
  );
}

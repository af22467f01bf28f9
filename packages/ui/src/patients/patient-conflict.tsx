import type { ConflictChoice, PatientChangeItem } from '@orvane/application';
import { haveSameName, REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, Hint, isFocusLost, Notice, Surface, TextField } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { useAttempt } from '../saving/use-attempt.ts';
import { useDraft } from '../saving/use-draft.ts';
import { count } from '../words/count.ts';
import { codeOf } from '../words/refusal.ts';
import { formatWhenHere } from '../words/time-text.ts';
import { choiceProblem, KINDS, MESSAGES, NAMES_DIFFER } from './conflict-words.ts';
import { toExpected } from './patient-form.ts';
import { type CurrentVersion, useServerVersionOfPatient } from './use-server-version-of-patient.ts';
import { Versions } from './versions.tsx';

export const conflictElementId = (id: string): string => `conflict-${id}`;

type PatientConflictProps = {
  api: Pick<Bridge, 'conflictCurrent' | 'resolveConflict'>;
  /**
   * The refused change. Pass a new object each time the list of refused changes is reloaded. The server's version of the patient
   * is then reloaded too.
   */
  change: PatientChangeItem;
  canApplyMine: boolean;
  loggedInOffline: boolean;
  reportDraft: ShellLink['reportDraft'];
  onUnreadable: (words: string) => void;
  /** Called after the user has applied or discarded the change. The list of refused changes must then be reloaded. */
  onSettled: () => Promise<void>;
};

/** Shows one change that the server has refused. The user can apply the change anyway or discard it. */
export function PatientConflict({ api, change, canApplyMine, loggedInOffline, onUnreadable, ...props }: PatientConflictProps) {
  const { id, kind, waiting, syncing, isRegistration, laterChanges, reason: refusal } = change;
  const words = KINDS[kind];
  const { current, readCurrent } = useServerVersionOfPatient({
    api,
    changeId: id,
    reloadWhenChanged: change,
    onUnreadable,
  });
  const shown = shownVersion(current, change);
  const [reason, setReason] = useState('');
  const { busy, problem, run } = useAttempt(choiceProblem);
  useDraft(props.reportDraft, reason !== '');

  const neverSaved = current.known === 'never-saved';
  const unavailable = neverSaved && !isRegistration && !syncing;
  const removes = neverSaved && isRegistration;
  const mustStay = removes && change.hasInvoices;
  const held = busy || waiting || syncing || loggedInOffline || current.known === 'saved' || unavailable;

  // The pressed button is disabled while the choice is sent, so it loses the focus. If the choice is refused, the first button
  // gets the focus.
  const buttons = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (problem !== null && !busy && isFocusLost()) buttons.current?.querySelector<HTMLElement>('button:enabled')?.focus();
  }, [problem, busy]);

  const choose = (choice: ConflictChoice) =>
    run(async () => {
      try {
        // The version that the user saw, or null if the patient isn't on the server. If the server has another version by now,
        // the request fails, and nothing is overwritten.
        const expected = current.known === 'server' ? toExpected(current.state) : null;
        await api.resolveConflict(id, choice, expected, reason.trim() || undefined);
      } catch (error) {
        if (codeOf(error) === 'CONFLICT_CHANGED') await readCurrent();
        // Another user has already resolved this change, so nothing is left to do.
        if (codeOf(error) !== 'CONFLICT_NOT_FOUND') throw error;
      }
      setReason('');
      await props.onSettled();
    });

  return (
    <Surface
      as="section"
      tone="paper"
      id={conflictElementId(id)}
      tabIndex={-1}
      aria-label={`${words.region} for ${change.patientName}`}
      className="grid gap-3 p-4"
    >
      <div>
        <h4 className="font-title text-title font-bold wrap-anywhere">{shown?.name ?? change.patientName}</h4>
        <p className="text-small text-muted">
          {words.status} · {formatWhenHere(change.occurredAt)}
        </p>
        {refusal && <p className="text-small">{refusal}</p>}
      </div>
      <Versions change={change} current={current} shown={shown} />
      {canApplyMine && shown && !haveSameName(shown.name, change.mine.name) && (
        <p className="text-small font-semibold text-warn">{NAMES_DIFFER}</p>
      )}
      {syncing && <Notice>An earlier change to this patient is still being sent. This updates by itself.</Notice>}
      {unavailable && <Notice tone="problem">{MESSAGES.PATIENT_UNAVAILABLE}</Notice>}
      {removes && <p className="font-bold">{mustStay ? MESSAGES.PATIENT_HAS_INVOICES : removalText(laterChanges)}</p>}
      {waiting && <Notice>{MESSAGES.RESOLVE_EARLIER_FIRST}</Notice>}
      {!canApplyMine && <p className="text-small text-muted">{MESSAGES.NEEDS_PATIENTS_WRITE}</p>}
      <TextField
        label="Why (optional)"
        value={reason}
        maxLength={REASON_MAX}
        onChange={event => setReason(event.target.value)}
        className="max-w-160"
      />
      {problem && <Notice tone="problem">{problem}</Notice>}
      <div ref={buttons} className="flex flex-wrap items-center gap-2">
        <Button disabled={held || mustStay} onClick={() => choose('keep-current')}>
          {words.keep}
        </Button>
        {canApplyMine && (
          <Button variant="primary" disabled={held} onClick={() => choose('apply-mine')}>
            {words.apply}
          </Button>
        )}
        <Hint label="These choices">{words.hint}</Hint>
      </div>
    </Surface>
  );
}

function shownVersion(current: CurrentVersion, change: PatientChangeItem) {
  if (current.known === 'server') return current.state;
  return current.known === 'saved' ? change.current : null;
}

function removalText(laterChanges: number): string {
  const removal = 'Discarding removes this patient record from this computer';
  return laterChanges === 0 ? `${removal}.` : `${removal}, along with ${count(laterChanges, 'later change', 'later changes')}.`;
}

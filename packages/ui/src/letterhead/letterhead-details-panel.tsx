import type { LetterheadDetail, LetterheadSummary } from '@orvane/contracts';
import { Button, classes, Notice, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useDraft } from '../saving/use-draft.ts';
import { dateText } from '../words/date-texts.ts';
import { CheckRow, Note, PanelSection } from './editor/controls.tsx';
import { isInUse, NAME_MAX, RECEIPTS_NOTE, USE_NAME, USES, type Use, usesInWords } from './letterhead-list.ts';
import type { LetterheadChanges } from './use-letterhead-changes.ts';

type LetterheadPanelProps = {
  letterhead: LetterheadSummary;
  detail: LetterheadDetail | undefined;
  all: readonly LetterheadSummary[];
  canChange: boolean;
  changes: LetterheadChanges;
  onEdit: () => void;
  onDraft: ReportDraft;
};

/**
 * Shows a letterhead's name, draft and versions, the documents that are printed on it, and a button that hides the letterhead.
 */
export function LetterheadDetailsPanel({ letterhead, detail, all, canChange, changes, onEdit, onDraft }: LetterheadPanelProps) {
  const { id, name, hidden, hasDraft } = letterhead;
  const { busy, message, problem } = changes;
  return (
    <section aria-label="Letterhead details" className="grid grid-cols-1 gap-4">
      <NameField key={id} name={name} disabled={!canChange} onLeave={typed => changes.rename(id, typed)} onDraft={onDraft} />
      {hasDraft && <DraftWaiting detail={detail} onOpen={onEdit} />}
      <PanelSection title="Prints on">
        {USES.map(use => (
          <CheckRow
            key={use}
            label={USE_NAME[use]}
            note={noteOfUse(use, letterhead, all)}
            checked={letterhead.inUse[use]}
            disabled={letterhead.inUse[use] || hidden || letterhead.currentVersion === null || !canChange || busy}
            onChange={() => changes.switchOn(letterhead, use)}
          />
        ))}
        {message && (
          <p role="status" className="rounded-field bg-info-tint px-3 py-2 text-small text-info">
            {message}
          </p>
        )}
        <Note>{RECEIPTS_NOTE}</Note>
      </PanelSection>
      <PanelSection title="Versions">
        <Versions versions={detail?.versions ?? []} prints={isInUse(letterhead)} />
      </PanelSection>
      <div className="grid justify-items-start gap-2 border-t pt-3">
        <Button
          size="sm"
          disabled={!canChange || busy || (!hidden && isInUse(letterhead))}
          onClick={() => changes.hide(letterhead)}
        >
          {hidden ? 'Unhide' : 'Hide'}
        </Button>
        <Note>{hideNote(letterhead)}</Note>
        {problem && <Notice tone="problem">{problem}</Notice>}
      </div>
    </section>
  );
}

function noteOfUse(use: Use, { inUse, hidden, currentVersion }: LetterheadSummary, all: readonly LetterheadSummary[]): string {
  if (inUse[use]) return 'Always needs one: to stop, switch on another letterhead';
  if (hidden) return 'Unhide it first';
  if (currentVersion === null) return 'Use this in the designer first';
  return `Now: ${all.find(one => one.inUse[use])?.name ?? 'none'}`;
}

function hideNote({ hidden, inUse }: LetterheadSummary): string {
  if (hidden) return 'Hidden letterheads can be brought back at any time.';
  if (isInUse({ inUse })) return `In use, so it can’t be hidden. Switch ${usesInWords(inUse)} to another letterhead first.`;
  return 'Hiding keeps it; nothing is deleted.';
}

type NameFieldProps = {
  name: string;
  disabled: boolean;
  /** Called with the new name when the user leaves the field. Resolves once the name was saved or refused. */
  onLeave: (name: string) => Promise<void>;
  onDraft: ReportDraft;
};

/**
 * The field for the letterhead's name, which is saved when the user leaves the field. Text that is typed during the save isn't
 * lost.
 */
function NameField({ name, disabled, onLeave, onDraft }: NameFieldProps) {
  /** The typed name, or null while the field shows the saved one. */
  const [typed, setTyped] = useState<string | null>(null);
  /** The name that is being saved, or null. It doesn't count as unsaved text during the save. */
  const [sent, setSent] = useState<string | null>(null);
  // While a new name is being saved, the user may type the old name again to restore it. So the typed text is kept.
  if (typed === name && sent === null) setTyped(null);
  useDraft(onDraft, typed !== null && typed !== sent);
  async function save(wanted: string) {
    setSent(wanted);
    await onLeave(wanted);
    // If the name was refused, it counts as unsaved text again. `flushSync` renders at once, because `useDraft` reports unsaved
    // text only after a render. Otherwise the window could close without a warning.
    flushSync(() => setSent(last => (last === wanted ? null : last)));
  }
  function leave() {
    // The field can lose the focus again during a save. The typed name is then only sent if it has changed since.
    const last = sent ?? name;
    const wanted = typed?.trim() || last;
    setTyped(wanted);
    if (wanted !== last) save(wanted);
  }
  return (
    <TextField
      label="Name"
      maxLength={NAME_MAX}
      value={typed ?? name}
      disabled={disabled}
      onChange={event => setTyped(event.target.value)}
      onBlur={leave}
    />
  );
}

function DraftWaiting({ detail, onOpen }: { detail: LetterheadDetail | undefined; onOpen: () => void }) {
  const { draftSavedAt = null, draftSavedBy = null } = detail ?? {};
  const when = draftSavedAt ? ` · saved ${dateText(draftSavedAt)}${draftSavedBy ? ` by ${draftSavedBy}` : ''}` : '';
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-2 rounded-field bg-late-tint px-3 py-1 text-small text-late">
      Draft waiting{when}
      <Button variant="text" size="xs" onClick={onOpen}>
        Open draft
      </Button>
    </div>
  );
}

function Versions({ versions, prints }: { versions: LetterheadDetail['versions']; prints: boolean }) {
  if (versions.length === 0) return <Note>No version yet.</Note>;
  return (
    <ul aria-label="Versions" className="grid gap-2 text-small">
      {versions.map(({ number, savedAt, savedBy }, place) => (
        <li key={number} className="flex gap-3">
          <span className={classes('w-8 font-semibold', place === 0 && prints && 'text-ok')}>v{number}</span>
          <span>
            {dateText(savedAt)}
            <br />
            <span className="text-muted">{savedBy}</span>
          </span>
        </li>
      ))}
    </ul>
  );
}

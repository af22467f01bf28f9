import type { Bridge } from '@orvane/requests';
import {
  allowTypingAfterNothingOpened,
  Button,
  countPresses,
  ignoreTypingAfterNothingOpened,
  leadsAlong,
  Notice,
  READS_MS,
  SearchField,
  useIsPressSeen,
} from '@orvane/ui-kit';
import { type KeyboardEvent as ReactKeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { isCtrl } from '../keys/window-keys.ts';
import type { PickedPatient, ShellLink } from '../menu/shell-link.ts';
import { type Say, useAnnounceMatch } from '../reading/screen-reader-status.tsx';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useDraft } from '../saving/use-draft.ts';
import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { patientMatchLabel } from './match-row.tsx';
import { PatientDialog } from './patient-dialog.tsx';
import { EMPTY_PATIENT_FORM, type PatientForm } from './patient-form.ts';
import { headingText, PatientMatches } from './patient-matches.tsx';
import { searchText } from './search-text.ts';
import { TypedEarlierNotice } from './typed-earlier-notice.tsx';
import { explainSeveralMatches, isPhone, usePatientSearch } from './use-patient-search.ts';
import { useRegistration } from './use-registration.ts';

const SEARCH_PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to look up patients. Ask your administrator.',
};

/** Returns the form for a new patient. It already contains the phone number or name that was typed into the search. */
export function formFor(typed: string): PatientForm {
  const query = searchText(typed);
  return { ...EMPTY_PATIENT_FORM, ...(isPhone(query) ? { phone: query } : { name: query }) };
}

type PatientPickerProps = {
  api: Pick<Bridge, 'listPatients' | 'registerPatient'> & Partial<Pick<Bridge, 'listPatientInvoices'>>;
  /** `ShellLink.onSynced`. The search runs again after each sync, and after each change on this computer. */
  onSynced?: ShellLink['onSynced'] | undefined;
  canRegister: boolean;
  onPick: (patient: PickedPatient) => void;
  /** Reports whether the user is typing a new patient's details. */
  onDraft: ReportDraft;
  /** Called with the new patient's name as typed so far, or with null while it is empty. */
  onNewName?: (name: string | null) => void;
  /** Called with a search or registration that is still running. The invoice must not be saved before the promise settles. */
  onLookUp?: (lookUp: Promise<unknown>) => void;
  /** Tells a screen reader which patient the Enter key would choose. */
  say?: Say;
};

const silent = () => {};

/** Finds a patient by phone or name, or registers a new one. */
export function PatientPicker(props: PatientPickerProps) {
  const { api, onSynced, canRegister, onPick, onDraft, onNewName = silent, onLookUp = silent, say = silent } = props;
  const box = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState('');
  const [hasFocus, setHasFocus] = useState(false);
  useEffect(() => {
    // This search box may appear while the user is already typing in another box, which must keep the focus.
    if (!(document.activeElement instanceof HTMLInputElement)) box.current?.focus();
  }, []);
  const query = searchText(typed);
  const [round, setRound] = useState(0);
  const matches = usePatientSearch(api, query, round);
  /** How many times the found patients have changed without any action by the user. */
  const [changes, setChanges] = useState(0);
  const isSeen = useIsPressSeen(changes, query);
  const searchAgain = useEffectEvent(async () => {
    setRound(round => round + 1);
    if (!(await matches.searchAgain())) return;
    setChanges(changes => changes + 1);
    // Another one of several patients may be marked now, so the second Enter must not choose them.
    if (severalText) setFirstEnter(null);
  });
  useEffect(() => onSynced?.(() => searchAgain()), [onSynced]);
  const { rows, highlighted, chosenByEnter, refusal, firstSimilar, owedBy } = matches;
  const severalText = explainSeveralMatches(query, rows ?? []);
  useAnnounceMatch({
    query,
    matches,
    nameOf: patient => patientMatchLabel(patient, owedBy(patient)),
    hasFocus,
    say,
    none: headingText(query, rows ?? [], canRegister),
  });
  /**
   * The search text for which Enter chose nobody, and when the user pressed it first. If Enter is pressed again for the same
   * text, it chooses the highlighted one of several patients. If only similar names were found, it opens the form for a new
   * patient.
   */
  const [firstEnter, setFirstEnter] = useState<{ query: string; at: number } | null>(null);
  const hasChosenNobody = firstEnter?.query === query;
  /**
   * Handles an Enter that chose nobody. The user may believe that a patient was chosen, and type a test's code or an age next.
   */
  function noteNobodyChosen() {
    if (!hasChosenNobody) setFirstEnter({ query, at: performance.now() });
    ignoreTypingAfterNothingOpened(READS_MS);
  }

  const beginPick = useNewestRequest();
  const registration = useRegistration({
    api,
    query,
    foundNobody: rows?.length === 0,
    box,
    onSent: registered => onLookUp(pickWhenRegistered(registered)),
  });
  const { newcomer } = registration;
  useDraft(onDraft, registration.isDrafting);
  useEffect(() => onNewName(registration.name), [onNewName, registration.name]);
  const hasClosedForm = rows?.length === 0 && registration.isDrafting;
  /** Whether the user has searched for a patient, but still has to choose or register one. */
  const needsChoice = firstSimilar === 0 || severalText !== null || hasClosedForm || registration.problem !== null;
  useNextInvoiceKey(newcomer !== null, registration.cancel);

  const pick = ({ id, name, phone, sex, age }: PickedPatient) => onPick({ id, name, phone, sex, age });
  function register() {
    // If a patient is already being registered, no second form opens, because it could register the same patient twice.
    if (registration.isSending) return;
    // The Enter key may have started a search that is still running. Its result is ignored, so that no patient is chosen while
    // the form is open.
    beginPick();
    registration.open(formFor(typed));
  }
  async function pickWhenRegistered(registered: Promise<PickedPatient | null>) {
    const isNewest = beginPick();
    const patient = await registered;
    if (patient && isNewest()) pick(patient);
  }
  function pickBest() {
    const hasReadWhy = severalText && hasChosenNobody && performance.now() - firstEnter.at >= READS_MS;
    const best = rows?.[hasReadWhy ? highlighted : chosenByEnter];
    if (best) pick(best);
    else if (!rows) onLookUp(pickWhenFound());
    else if (rows.length > 0 && (severalText || !hasChosenNobody)) noteNobodyChosen();
    else if (canRegister) register();
  }
  async function pickWhenFound() {
    const isNewest = beginPick();
    const presses = countPresses();
    const hasGoneOn = () => countPresses() !== presses;
    // An error is ignored here, because its message is shown below the search box.
    const best = await matches.best().catch(() => null);
    if (!isNewest()) return;
    if (best) pick(best);
    else if (best === undefined && canRegister) registration.openLate(formFor(typed), hasGoneOn());
    else if (!hasGoneOn()) {
      box.current?.focus();
      noteNobodyChosen();
    }
  }

  function act(event: ReactKeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (leadsAlong(event) && query) {
      matches.move(event.key === 'ArrowDown' ? 1 : -1);
      allowTypingAfterNothingOpened();
    } else if (event.key === 'Escape' && typed) setTyped('');
    else if (event.key === 'Enter' && !event.ctrlKey && !event.metaKey) {
      // If the search found only similar names, the first Enter chooses nobody. The second Enter opens the form for a new
      // patient. Holding the key down doesn't count as a second press.
      // If the found patients have just changed, `isSeen` ignores Enter, which was meant for what was shown before.
      if (query && !(event.repeat && hasChosenNobody) && isSeen(event)) pickBest();
    } else return;
    event.preventDefault();
  }

  return (
    <>
      <div
        role="group"
        aria-label="Find a patient"
        onFocus={() => setHasFocus(true)}
        onBlur={event => setHasFocus(event.currentTarget.contains(event.relatedTarget))}
        className="relative"
      >
        <div className="flex flex-wrap items-center gap-2">
          <span aria-hidden="true" className="w-14 text-small font-semibold text-muted @max-3xl:hidden">
            Patient
          </span>
          <SearchField
            ref={box}
            size="md"
            label="Find or add a patient"
            placeholder="Phone number or name, then Enter"
            value={typed}
            onChange={event => {
              setTyped(event.target.value);
              setFirstEnter(null);
            }}
            onKeyDown={act}
            className="min-w-0 flex-1 basis-60 @max-3xl:placeholder:text-fine"
          />
          {canRegister && (
            <Button variant="text" size="sm" onClick={register}>
              <span>
                <span aria-hidden="true">+ </span>New patient
              </span>
            </Button>
          )}
        </div>
        {hasFocus && (
          // If the found patients have just changed, another button may have moved to where the user clicks. `isSeen` ignores the click.
          <div onClickCapture={event => isSeen(event)}>
            <PatientMatches query={query} matches={matches} canRegister={canRegister} onPick={pick} onRegister={register} />
          </div>
        )}
      </div>
      {refusal && <Notice tone="problem">{problemOf(refusal.error, SEARCH_PROBLEMS)}</Notice>}
      {needsChoice && !hasFocus && !newcomer && !registration.isSending && (
        <Notice tone="problem">{registration.problem ?? headingText(query, rows ?? [], canRegister)}</Notice>
      )}
      {newcomer && canRegister && (
        <PatientDialog
          open
          form={newcomer.form}
          problem={newcomer.problem}
          onChange={registration.change}
          onConfirm={registration.register}
          onCancel={() => {
            flushSync(registration.cancel);
            // Selects the search text, so that the next name replaces it.
            if (document.activeElement === box.current) box.current?.select();
            // When the dialog closes, the search box gets the focus during a render. React doesn't call `onFocus` then, so the
            // state is set here.
            setHasFocus(true);
          }}
        >
          {newcomer.isContinued && <TypedEarlierNotice emptiedBy="Clear form" />}
        </PatientDialog>
      )}
    </>
  );
}

/**
 * Ctrl+N starts the next invoice even while the form for a new patient is open. Otherwise, users who haven't noticed the form
 * would type the next patient's name into it.
 */
function useNextInvoiceKey(isFormOpen: boolean, leaveForm: () => void) {
  const hear = useEffectEvent((event: KeyboardEvent) => {
    // The list starts a new invoice on Ctrl+N, but not while a dialog is open. So the dialog must close first.
    if (isCtrl(event, 'N')) flushSync(leaveForm);
  });
  useEffect(() => {
    if (!isFormOpen) return;
    window.addEventListener('keydown', hear, true);
    return () => window.removeEventListener('keydown', hear, true);
  }, [isFormOpen]);
}

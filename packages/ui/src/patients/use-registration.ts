import type { Bridge, TypedPatient } from '@orvane/requests';
import { ignoreTypingUntilNoticeClosed, useLatest } from '@orvane/ui-kit';
import { type RefObject, useState } from 'react';
import { isDialogOpen } from '../keys/window-keys.ts';
import type { PickedPatient } from '../menu/shell-link.ts';
import { useRegisterSaves } from '../saving/running-saves.ts';
import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { EMPTY_PATIENT_FORM, type PatientForm, samePatientForm, validatePatientForm } from './patient-form.ts';
import { findPatientRegisteredSince, readPatientAgain } from './reload-patient.ts';

const PROBLEMS: RefusalWords = { FORBIDDEN: 'You don’t have permission to add patients. Ask your administrator.' };

type Newcomer = {
  /** The text that the user had searched for when the registration started. */
  query: string;
  /** Whether this search had found nobody. */
  foundNobody: boolean;
  form: PatientForm;
  problem: string | null;
  /** Whether the form was opened with an empty search box, but contains somebody typed earlier. */
  isContinued: boolean;
};

type RegistrationInput = {
  api: Pick<Bridge, 'registerPatient' | 'listPatients'>;
  /** The text in the search box. */
  query: string;
  /** Whether the search has found nobody. False while it is running. */
  foundNobody: boolean;
  box: RefObject<HTMLInputElement | null>;
  /**
   * Called when the form has closed and the patient is being registered. The promise returns the patient, or null if the
   * registration is refused.
   */
  onSent: (registration: Promise<PickedPatient | null>) => void;
};

/** Registers a new patient from a search. A half-typed form is kept, and appears again for the same search text. */
export function useRegistration({ api, query, foundNobody, box, onSent }: RegistrationInput) {
  const [open, setOpen] = useState<Newcomer | null>(null);
  /** The last closed form for each search text. */
  const [kept, setKept] = useState<ReadonlyMap<string, Newcomer>>(new Map());
  const [sending, setSending] = useState<PatientForm | null>(null);
  const latestQuery = useLatest(query);
  const follow = useRegisterSaves({ belongsTo: 'session' });

  function keep(newcomer: Newcomer) {
    const isEmpty = samePatientForm(newcomer.form, EMPTY_PATIENT_FORM);
    setKept(
      kept => new Map([...kept].filter(([text]) => text !== newcomer.query).concat(isEmpty ? [] : [[newcomer.query, newcomer]])),
    );
  }
  /**
   * Opens a form after a slow response. If the user is already typing something else, such as a test's code, it must not become the
   * patient's age. So typing is then ignored until the user closes a notice.
   */
  function showLate(newcomer: Newcomer, isTypingElsewhere: boolean) {
    // The user may have gone on to another invoice, dialog or search. Enter in the search box opens the form later.
    if (!box.current?.checkVisibility() || isDialogOpen() || latestQuery.current !== newcomer.query) return keep(newcomer);
    // When the form closes, the focus returns to the element that had it before. So the search box gets the focus before the form
    // opens.
    box.current.focus();
    setOpen(newcomer);
    if (isTypingElsewhere) ignoreTypingUntilNoticeClosed();
  }

  async function send(newcomer: Newcomer, entry: TypedPatient): Promise<PickedPatient | null> {
    const { query, foundNobody, form } = newcomer;
    const { name, sex, phone, age } = entry;
    setSending(form);
    try {
      // If the search had found somebody, the new patient may be a twin with the same details.
      const same = foundNobody ? await findPatientRegisteredSince(api, query, entry).catch(() => null) : null;
      if (same) return same;
      const { patientId: id } = await api.registerPatient(entry);
      // The age is stored as a date of birth, so its unit may change: 40 days become 1 month.
      const stored = await readPatientAgain(api, { id, name, phone }).catch(() => null);
      return { id, name, phone, sex, age: stored?.age ?? age };
    } catch (error) {
      showLate({ ...newcomer, problem: problemOf(error, PROBLEMS), isContinued: false }, true);
      return null;
    } finally {
      setSending(null);
    }
  }

  /**
   * Returns the form for a new patient. If the user has already begun a form for the same search text, that form is continued.
   * Otherwise, the form contains the name or phone number from the search.
   */
  const begin = (known: PatientForm): Newcomer => ({
    query,
    foundNobody,
    form: kept.get(query)?.form ?? known,
    isContinued: query === '' && kept.has(query),
    problem: kept.get(query)?.problem ?? null,
  });
  return {
    newcomer: open,
    /** Why the last registration for this search text was refused, or null. */
    problem: kept.get(query)?.problem ?? null,
    isSending: sending !== null,
    isDrafting: open !== null || sending !== null || kept.size > 0,
    /** The new patient's name as typed so far, or null. */
    name: (open?.form ?? sending ?? kept.get(query)?.form)?.name.trim() || null,
    open: (known: PatientForm) => setOpen(begin(known)),
    /** Opens the form for a new patient after a slow search that found nobody, unless the user has begun another search. */
    openLate(known: PatientForm, isTypingElsewhere: boolean) {
      if (latestQuery.current === query) showLate({ ...begin(known), foundNobody: true }, isTypingElsewhere);
    },
    change: (form: PatientForm) =>
      setOpen(open && { ...open, form, isContinued: open.isContinued && !samePatientForm(form, EMPTY_PATIENT_FORM) }),
    /** Closes the form but keeps its text. */
    cancel() {
      if (open) keep({ ...open, problem: null });
      setOpen(null);
    },
    register() {
      if (!open) return;
      const checked = validatePatientForm(open.form);
      if (checked.problem !== null) return setOpen({ ...open, problem: checked.problem });
      setOpen(null);
      onSent(follow(send(open, checked.entry)));
    },
  };
}

import type { Bridge, TypedPatient } from '@orvane/requests';
import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import type { useActivitySinceFormRequest } from '../keys/use-activity-since-form-request.ts';
import type { PickedPatient } from '../menu/shell-link.ts';
import { useRegisterSaves } from '../saving/running-saves.ts';
import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { EMPTY_PATIENT_FORM, type PatientForm, samePatientForm, validatePatientForm } from './patient-form.ts';
import { findPatientRegisteredSince, readPatientAgain } from './reload-patient.ts';

const PROBLEMS: RefusalWords = { FORBIDDEN: 'You don’t have permission to add patients. Ask your administrator.' };

const LOOK_AGAIN_MS = 200;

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
  handsSince: ReturnType<typeof useActivitySinceFormRequest>;
  /**
   * Called when the form has closed and the patient is being registered. The promise returns the patient, or null if the
   * registration is refused.
   */
  onSent: (registration: Promise<PickedPatient | null>) => void;
};

/** Registers a new patient from a search. A half-typed form is kept, and appears again for the same search text. */
export function useRegistration({ api, query, foundNobody, box, handsSince, onSent }: RegistrationInput) {
  const [open, setOpen] = useState<(Newcomer & { isUnasked: boolean }) | null>(null);
  /** A form that opens as soon as the user stops typing elsewhere, and the time when it was requested. */
  const [held, setHeld] = useState<(Newcomer & { askedAt: number }) | null>(null);
  const [kept, setKept] = useState<ReadonlyMap<string, PatientForm>>(new Map());
  const [sending, setSending] = useState<PatientForm | null>(null);
  const waiting = held?.query === query ? held : null;
  const follow = useRegisterSaves({ belongsTo: 'session' });

  function show(newcomer: Newcomer, isUnasked: boolean) {
    setHeld(null);
    setOpen({ ...newcomer, isUnasked });
  }
  function bringUp(newcomer: Newcomer, askedAt: number) {
    const hands = handsSince(askedAt);
    if (hands === 'busy') return setHeld({ ...newcomer, askedAt });
    // When the form closes, the focus returns to the element that had it before. So the search box gets the focus before the form
    // opens.
    box.current?.focus();
    show(newcomer, hands === 'resting' || newcomer.problem !== null);
  }
  const openWhenFree = useEffectEvent(({ askedAt, ...newcomer }: Newcomer & { askedAt: number }) => {
    if (handsSince(askedAt) !== 'busy') bringUp(newcomer, askedAt);
  });
  useEffect(() => {
    if (!waiting) return;
    const timer = setInterval(() => openWhenFree(waiting), LOOK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [waiting]);

  function keep(query: string, form: PatientForm) {
    const isEmpty = samePatientForm(form, EMPTY_PATIENT_FORM);
    setKept(kept => new Map([...kept].filter(([text]) => text !== query).concat(isEmpty ? [] : [[query, form]])));
  }

  async function send({ query, foundNobody, form }: Newcomer, entry: TypedPatient): Promise<PickedPatient | null> {
    const sentAt = performance.now();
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
      keep(query, form);
      bringUp({ query, foundNobody, form, problem: problemOf(error, PROBLEMS), isContinued: false }, sentAt);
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
    form: kept.get(query) ?? known,
    isContinued: query === '' && kept.has(query),
    problem: waiting?.problem ?? null,
  });
  return {
    newcomer: open,
    waiting,
    isSending: sending !== null,
    isDrafting: open !== null || sending !== null || kept.size > 0,
    /** The new patient's name as typed so far, or null. */
    name: (open?.form ?? waiting?.form ?? sending ?? kept.get(query))?.name.trim() || null,
    open: (known: PatientForm) => show(begin(known), false),
    /**
     * Opens the form for a new patient, after a search that started at `askedAt` found nobody. If the user is typing something
     * else by then, the form waits until they pause.
     */
    openBehind: (known: PatientForm, askedAt: number) => bringUp({ ...begin(known), foundNobody: true }, askedAt),
    /** Closes the form but keeps its text. The form opens again once the user returns to the same search. */
    putOff() {
      if (!open) return;
      keep(open.query, open.form);
      setOpen(null);
      setHeld({ ...open, askedAt: performance.now() });
    },
    change: (form: PatientForm) =>
      setOpen(open && { ...open, form, isContinued: open.isContinued && !samePatientForm(form, EMPTY_PATIENT_FORM) }),
    cancel() {
      if (open) keep(open.query, open.form);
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

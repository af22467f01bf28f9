import type { Bridge, TypedPatient } from '@orvane/requests';
import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import type { PickedPatient } from '../frame/shell-link.ts';
import type { useActivitySince } from '../keys/use-activity-since.ts';
import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { findAgain } from './find-again.ts';
import { EMPTY_PATIENT_FORM, type PatientForm, samePatientForm, validatePatientForm } from './patient-form.ts';

const PROBLEMS: RefusalWords = { FORBIDDEN: 'You don’t have permission to add patients. Ask your administrator.' };

const LOOK_AGAIN_MS = 200;

type Newcomer = {
  /** The search that they were registered from. */
  query: string;
  form: PatientForm;
  problem: string | null;
};

type RegistrationInput = {
  api: Pick<Bridge, 'registerPatient' | 'listPatients'>;
  /** What stands in the search box. */
  query: string;
  box: RefObject<HTMLInputElement | null>;
  handsSince: ReturnType<typeof useActivitySince>;
  /** Told of who is being registered, or null where that is refused. The form has closed, and the hands go on. */
  onSent: (registration: Promise<PickedPatient | null>) => void;
};

/** Someone new, registered from a search. A form given up half-typed is kept for the text that it was typed for. */
export function useRegistration({ api, query, box, handsSince, onSent }: RegistrationInput) {
  const [open, setOpen] = useState<(Newcomer & { isUnasked: boolean }) | null>(null);
  /** A form that would take keys that are meant for something else, and since when it was asked for. */
  const [held, setHeld] = useState<(Newcomer & { askedAt: number }) | null>(null);
  const [kept, setKept] = useState<ReadonlyMap<string, PatientForm>>(new Map());
  const [sending, setSending] = useState<PatientForm | null>(null);
  const waiting = held?.query === query ? held : null;

  function show(newcomer: Newcomer, isUnasked: boolean) {
    setHeld(null);
    setOpen({ ...newcomer, isUnasked });
  }
  function bringUp(newcomer: Newcomer, askedAt: number) {
    const hands = handsSince(askedAt);
    if (hands === 'busy') return setHeld({ ...newcomer, askedAt });
    // The hands went on from the box, and are back there once the form is given up.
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

  async function send(query: string, form: PatientForm, entry: TypedPatient): Promise<PickedPatient | null> {
    const sentAt = performance.now();
    const { name, sex, phone, age } = entry;
    setSending(form);
    try {
      const { patientId: id } = await api.registerPatient(entry);
      // Stored is a birth, which can give the age in another unit: 40 days are read back as 1 month.
      const stored = await findAgain(api, { id, name, phone }).catch(() => null);
      return { id, name, phone, sex, age: stored?.age ?? age };
    } catch (error) {
      keep(query, form);
      bringUp({ query, form, problem: problemOf(error, PROBLEMS) }, sentAt);
      return null;
    } finally {
      setSending(null);
    }
  }

  /** With what is known of them, unless a form was kept. */
  const begin = (known: PatientForm): Newcomer => ({
    query,
    form: kept.get(query) ?? known,
    problem: waiting?.problem ?? null,
  });
  return {
    newcomer: open,
    waiting,
    isSending: sending !== null,
    isDrafting: open !== null || sending !== null || kept.size > 0,
    /** As typed so far. */
    name: (open?.form ?? waiting?.form ?? sending ?? kept.get(query))?.name.trim() || null,
    open: (known: PatientForm) => show(begin(known), false),
    /** Asked for so long ago that the hands may have gone on: it then waits until they rest. */
    openBehind: (known: PatientForm, askedAt: number) => bringUp(begin(known), askedAt),
    /** Until the person is back here, with what was typed so far. */
    putOff() {
      if (!open) return;
      keep(open.query, open.form);
      setOpen(null);
      setHeld({ ...open, askedAt: performance.now() });
    },
    change: (form: PatientForm) => setOpen(open && { ...open, form }),
    cancel() {
      if (open) keep(open.query, open.form);
      setOpen(null);
    },
    register() {
      if (!open) return;
      const checked = validatePatientForm(open.form);
      if (checked.problem !== null) return setOpen({ ...open, problem: checked.problem });
      setOpen(null);
      onSent(send(open.query, open.form, checked.entry));
    },
  };
}

import { type RefObject, useEffect, useState } from 'react';
import type { Bridge, TypedPatient } from '../../../../src/shared/index.ts';
import type { PickedPatient } from '../frame/shell-link.ts';
import { problemOf } from '../words/problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { findAgain } from './find-again.ts';
import { EMPTY_PATIENT_FORM, type PatientForm, samePatientForm, validatePatientForm } from './patient-form.ts';

const PROBLEMS: RefusalWords = { FORBIDDEN: 'You don’t have permission to add patients. Ask your administrator.' };

const LOOK_AGAIN_MS = 200;

type Newcomer = {
  form: PatientForm;
  problem: string | null;
  /** Set while the form waits for hands that went on elsewhere; null once it is open. */
  askedAt: number | null;
};

type RegistrationInput = {
  api: Pick<Bridge, 'registerPatient' | 'listPatients'>;
  /** What stands in the search box. */
  query: string;
  box: RefObject<HTMLInputElement | null>;
  /** Whether a form asked for at that time can come up now, and take no key that was meant for something else. */
  handsRest: (askedAt: number) => boolean;
  /** Told of who is being registered, or null where that is refused. The form has closed, and the hands go on. */
  onSent: (registration: Promise<PickedPatient | null>) => void;
};

/** Someone new, registered from a search. A form given up half-typed is kept for the text that it was typed for. */
export function useRegistration({ api, query, box, handsRest, onSent }: RegistrationInput) {
  const [newcomer, setNewcomer] = useState<(Newcomer & { query: string }) | null>(null);
  const [kept, setKept] = useState<ReadonlyMap<string, PatientForm>>(new Map());
  const [isSending, setSending] = useState(false);

  function bringUp(query: string, { askedAt, ...form }: Newcomer) {
    const isFree = askedAt === null || handsRest(askedAt);
    // The hands went on from the box, and are back there once the form is given up.
    if (isFree && askedAt !== null) box.current?.focus();
    setNewcomer({ ...form, query, askedAt: isFree ? null : askedAt });
  }
  const waiting = newcomer?.query === query && newcomer.askedAt !== null ? newcomer : null;
  useEffect(() => {
    if (!waiting) return;
    const { askedAt } = waiting;
    const timer = setInterval(() => askedAt !== null && handsRest(askedAt) && bringUp(query, waiting), LOOK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [waiting]);

  function keep(query: string, form: PatientForm) {
    const isEmpty = samePatientForm(form, EMPTY_PATIENT_FORM);
    setKept(kept => new Map([...kept].filter(([text]) => text !== query).concat(isEmpty ? [] : [[query, form]])));
  }

  async function send(query: string, form: PatientForm, entry: TypedPatient): Promise<PickedPatient | null> {
    const sentAt = performance.now();
    const { name, sex, phone, age } = entry;
    setSending(true);
    try {
      const { patientId: id } = await api.registerPatient(entry);
      // Stored is a birth, which can give the age in another unit: 40 days are read back as 1 month.
      const stored = await findAgain(api, { id, name, phone }).catch(() => null);
      return { id, name, phone, sex, age: stored?.age ?? age };
    } catch (error) {
      keep(query, form);
      bringUp(query, { form, problem: problemOf(error, PROBLEMS), askedAt: sentAt });
      return null;
    } finally {
      setSending(false);
    }
  }

  const open = newcomer?.askedAt === null ? newcomer : null;
  return {
    form: open?.form ?? null,
    problem: open?.problem ?? null,
    waiting,
    isSending,
    isDrafting: open !== null || isSending || kept.size > 0,
    /** With what is known of them, unless a form was kept. With `askedAt`, once the hands that went on since then rest. */
    open(known: PatientForm, askedAt: number | null = null) {
      bringUp(query, { form: kept.get(query) ?? known, problem: waiting?.problem ?? null, askedAt });
    },
    /** Until the person is back here, with what was typed so far. */
    putOff() {
      if (!open) return;
      keep(open.query, open.form);
      setNewcomer({ ...open, askedAt: performance.now() });
    },
    change: (form: PatientForm) => setNewcomer(open && { ...open, form }),
    cancel() {
      if (open) keep(open.query, open.form);
      setNewcomer(null);
    },
    register() {
      if (!open) return;
      const checked = validatePatientForm(open.form);
      if (checked.problem !== null) return setNewcomer({ ...open, problem: checked.problem });
      setNewcomer(null);
      onSent(send(open.query, open.form, checked.entry));
    },
  };
}

import type { ListedPatient } from '@orvane/application';
import type { Bridge, TypedPatient } from '@orvane/requests';
import { useOwnRow } from '@orvane/ui-kit';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';
import { usePolled } from '../reading/use-polled.ts';
import { findAgain } from './find-again.ts';
import { openAfter, orderPatients, type PatientOrder } from './patient-list.tsx';

export const LIST_LIMIT = 200;

type Answer = { asked: string; patients: ListedPatient[] };

type PatientListProps = {
  api: Pick<Bridge, 'listPatients'>;
  shell: Pick<ShellLink, 'reportReadProblem'>;
  search: string;
  order: PatientOrder;
  pollMs: number;
  /** The open patient's details hold typing. */
  hasTyping: boolean;
  /** Whom a link asked for. */
  linkedId: string | undefined;
};

/**
 * For when the screen opens again: the whole list as it was read last, and who was open, whom that list may lack. A lock or logout
 * loads the page anew, and this with it.
 */
const last = new WeakMap<PatientListProps['api'], { list: Answer | null; open: ListedPatient | null }>();

export type PatientList = ReturnType<typeof usePatientList>;

/** The patients that match, read again and again, and the one of them who is open. */
export function usePatientList({ api, shell, search, order, pollMs, hasTyping, linkedId }: PatientListProps) {
  const asked = search.trim();
  const [held] = useState(() => (asked === '' && linkedId === undefined && last.get(api)) || { list: null, open: null });
  const newest = useRef(held.list);
  /** How many readings have begun, and which of them `newest` is from: one that has begun since may take its time. */
  const readings = useRef({ begun: 0, taken: 0 });
  async function read(): Promise<Answer | 'failed'> {
    const reading = ++readings.current.begun;
    const patients = await api.listPatients({ ...(asked && { search: asked }), limit: LIST_LIMIT }).catch(() => null);
    if (!patients) return 'failed';
    const answer = { asked, patients };
    // The same answer stays the same record, so that nothing is drawn again for it.
    if (JSON.stringify(newest.current) === JSON.stringify(answer) && newest.current) return newest.current;
    if (reading > readings.current.taken) {
      readings.current.taken = reading;
      newest.current = answer;
    }
    return answer;
  }
  const { value, refresh } = usePolled(read, pollMs, asked);
  const isFailing = value && value === 'failed';
  useEffect(() => {
    if (isFailing !== undefined) shell.reportReadProblem(isFailing);
  }, [isFailing, shell]);

  const [answer, setAnswer] = useState(held.list);
  const [open, setOpen] = useState(held.open);
  const own = useOwnRow();
  /** Whoever was open is not who was looked for: they show again once the search is emptied, or holds them. */
  const [foundNobody, setFoundNobody] = useState(false);
  const [missed, setMissed] = useState(false);
  if (value && value !== 'failed' && value !== answer && value.asked === asked) {
    const rows = orderPatients(value.patients, order);
    const linked = answer === null && linkedId !== undefined ? rows.find(({ id }) => id === linkedId) : undefined;
    if (answer === null && linkedId !== undefined) setMissed(!linked);
    setAnswer(value);
    // An emptied one looks for nobody: whoever it found stays open.
    const isNewSearch = asked !== '' && (foundNobody || asked !== answer?.asked);
    setFoundNobody(isNewSearch && rows.length === 0 && !hasTyping);
    const before = open ?? rows.find(({ id }) => id === own) ?? null;
    // One's own may be beyond the list's limit, and what is typed on for them must not reach whoever is its first.
    const isOwnUnlisted = before === null && own !== null && !isNewSearch;
    const after = isOwnUnlisted ? null : openAfter(before, { rows, newSearch: isNewSearch ? asked : null }, hasTyping);
    setOpen(linked ?? after);
  }
  useEffect(() => {
    const list = answer?.asked === '' ? answer : (last.get(api)?.list ?? null);
    last.set(api, { list, open });
  }, [api, answer, open]);
  const rows = useMemo(() => orderPatients(answer?.patients ?? [], order), [answer, order]);

  return {
    rows,
    /** The search that the rows answer; null before the first answer. */
    answered: answer?.asked ?? null,
    /** The typed search has neither been answered nor failed yet: whoever is open may be someone else than was looked for. */
    isSearching: asked !== '' && !isFailing && answer?.asked !== asked,
    open: foundNobody ? null : open,
    choose: (id: string) => setOpen(before => rows.find(row => row.id === id) ?? before),
    missed,
    forgetMissed: () => setMissed(false),
    /**
     * Reads someone again who was just stored. The list may lack them: it holds the first matches only, and a new name may
     * match no more.
     */
    async readStored(id: string, { phone, name }: Pick<TypedPatient, 'phone' | 'name'>): Promise<ListedPatient | null> {
      await refresh();
      const isThem = (patient: ListedPatient) => patient.id === id;
      const listed = newest.current?.patients.find(isThem);
      if (listed) return listed;
      return findAgain(api, { id, phone, name }).catch(() => null);
    },
    /** Opens a patient as just read. Where they were not found that is told, and the first row opens. */
    show(patient: ListedPatient | null) {
      setMissed(patient === null);
      if (patient) setFoundNobody(false);
      const [first] = orderPatients(newest.current?.patients ?? [], order);
      setOpen(before => patient ?? first ?? before);
    },
  };
}

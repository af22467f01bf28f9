import type { ListedPatient } from '@orvane/application';
import type { Bridge, TypedPatient } from '@orvane/requests';
import { useLastOpenRowId } from '@orvane/ui-kit';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { readPatientAgain } from '../../patients/reload-patient.ts';
import { usePolled } from '../../reading/use-polled.ts';
import { choosePatientToShow, orderPatients, type PatientOrder } from './patient-list.tsx';

export const LIST_LIMIT = 200;

type Answer = { asked: string; patients: ListedPatient[] };

type PatientListProps = {
  api: Pick<Bridge, 'listPatients'>;
  shell: Pick<ShellLink, 'reportReadProblem'>;
  search: string;
  order: PatientOrder;
  pollMs: number;
  /** Whether the open patient's details contain unsaved text. */
  hasTyping: boolean;
  /** The id of the patient to open, if the user followed a link to this patient. */
  linkedId: string | undefined;
};

/**
 * Stores the open patient and the last list that was loaded with an empty search box. Both are shown when the screen opens again.
 * Locking or logging out reloads the page, which clears both.
 */
const last = new WeakMap<PatientListProps['api'], { list: Answer | null; open: ListedPatient | null }>();

export type PatientList = ReturnType<typeof usePatientListAndOpenPatient>;

/** Reads the patients who match the search, and repeats this every few seconds. Also keeps track of which patient is open. */
export function usePatientListAndOpenPatient({ api, shell, search, order, pollMs, hasTyping, linkedId }: PatientListProps) {
  const asked = search.trim();
  const [held] = useState(() => (asked === '' && linkedId === undefined && last.get(api)) || { list: null, open: null });
  const newest = useRef(held.list);
  /**
   * `begun` counts the started requests. `taken` is the number of the request whose response is in `newest`. A response with a
   * lower number is older, so it doesn't replace `newest`.
   */
  const readings = useRef({ begun: 0, taken: 0 });
  async function read(): Promise<Answer | 'failed'> {
    const reading = ++readings.current.begun;
    const patients = await api.listPatients({ ...(asked && { search: asked }), limit: LIST_LIMIT }).catch(() => null);
    if (!patients) return 'failed';
    const answer = { asked, patients };
    // If the response is the same as before, the old object is returned, so that React doesn't render again.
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
  const own = useLastOpenRowId();
  /**
   * True if a new search has found no patients. The patient who was open is hidden until the search is emptied or finds someone.
   */
  const [foundNobody, setFoundNobody] = useState(false);
  const [missed, setMissed] = useState(false);
  if (value && value !== 'failed' && value !== answer && value.asked === asked) {
    const rows = orderPatients(value.patients, order);
    const linked = answer === null && linkedId !== undefined ? rows.find(({ id }) => id === linkedId) : undefined;
    if (answer === null && linkedId !== undefined) setMissed(!linked);
    setAnswer(value);
    // An empty search box isn't a new search, so the patient who was found stays open.
    const isNewSearch = asked !== '' && (foundNobody || asked !== answer?.asked);
    setFoundNobody(isNewSearch && rows.length === 0 && !hasTyping);
    const before = open ?? rows.find(({ id }) => id === own) ?? null;
    // If the patient whom the user had open isn't listed, no patient opens. If another patient opened instead, text could be
    // saved in the wrong patient's record.
    const isOwnUnlisted = before === null && own !== null && !isNewSearch;
    const after = isOwnUnlisted ? null : choosePatientToShow(before, { rows, newSearch: isNewSearch ? asked : null }, hasTyping);
    setOpen(linked ?? after);
  }
  useEffect(() => {
    const list = answer?.asked === '' ? answer : (last.get(api)?.list ?? null);
    last.set(api, { list, open });
  }, [api, answer, open]);
  const rows = useMemo(() => orderPatients(answer?.patients ?? [], order), [answer, order]);

  return {
    rows,
    /** The search text to which the rows belong, or null before the first response. */
    answered: answer?.asked ?? null,
    /**
     * True until the typed search has succeeded or failed. Until then, the open patient may not be the one the user is looking
     * for.
     */
    isSearching: asked !== '' && !isFailing && answer?.asked !== asked,
    open: foundNobody ? null : open,
    choose: (id: string) => setOpen(before => rows.find(row => row.id === id) ?? before),
    missed,
    forgetMissed: () => setMissed(false),
    /**
     * Reads a patient again after saving. The patient may not be in the list, because the number of rows is limited and the new
     * name may not match the search.
     */
    async readStored(id: string, { phone, name }: Pick<TypedPatient, 'phone' | 'name'>): Promise<ListedPatient | null> {
      await refresh();
      const isThem = (patient: ListedPatient) => patient.id === id;
      const listed = newest.current?.patients.find(isThem);
      if (listed) return listed;
      return readPatientAgain(api, { id, phone, name }).catch(() => null);
    },
    /** Opens the given patient. Null means that the patient wasn't found. A message then says so, and the first row opens. */
    show(patient: ListedPatient | null) {
      setMissed(patient === null);
      if (patient) setFoundNobody(false);
      const [first] = orderPatients(newest.current?.patients ?? [], order);
      setOpen(before => patient ?? first ?? before);
    },
  };
}

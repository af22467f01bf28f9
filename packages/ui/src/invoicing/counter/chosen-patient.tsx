import type { FoundItem } from '@orvane/application';
import { calendarDate, isOneOfNames } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, Notice } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useState } from 'react';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import type { PickedPatient } from '../../menu/shell-link.ts';
import { patientLine, sexLabel, shortAge } from '../../patients/patient-text.ts';
import { unpaidInvoicesQuery } from '../../patients/use-amount-owed-per-patient.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatDay } from '../../words/time-text.ts';
import { COUNTER_PROBLEMS } from '../invoicing-problems.ts';
import type { CounterHost } from './counter-host.ts';
import { lineKey } from './counter-lines.ts';
import { findLastVisit, findUnpaidInvoices, type Owed } from './earlier-invoices.ts';

/** How many earlier invoices to load. Some of these invoices may belong to other patients with the same phone number. */
const EARLIER_PATIENT_INVOICES = 20;

type ChosenPatientProps = {
  api: Pick<Bridge, 'listPatientInvoices' | 'findItems' | 'patientRecord'>;
  shell: CounterHost['shell'];
  patient: PickedPatient;
  timeZone: string;
  /**
   * The day since which this computer has all finished invoices. An older visit may not be the patient's last one. Null if none
   * are missing.
   */
  completeFrom: string | null;
  onChange: () => void;
  /** Called with the patient's new details if somebody has corrected them since the patient was chosen. */
  onCorrected: (patient: PickedPatient) => void;
  /** Called with the tests of the patient's last visit, without those that the lab no longer offers. */
  onRepeat: (items: readonly FoundItem[]) => void;
  /** Called when a lookup of tests starts. Saving must wait for the promise `lookUp`. */
  onLookUp: (lookUp: Promise<unknown>) => void;
};

/**
 * Shows the chosen patient, their last visit and their unpaid invoices. Use the patient's id as its `key`, since the state
 * belongs to one patient.
 */
export function ChosenPatient(props: ChosenPatientProps) {
  const { api, shell, patient, timeZone, completeFrom, onChange, onCorrected, onRepeat, onLookUp } = props;
  const { lastVisit, owed, hasOwed, reloadOwed } = useEarlierInvoices(api, patient);
  useReloadAfterSync({ api, shell, patient, onCorrected, reloadOwed });
  const { notice, isRepeating, repeatTests } = useRepeat(api, lastVisit, onRepeat);
  const { name, age, sex, phone } = patient;
  const shownAge = age.unit === 'years' ? age.value : shortAge(age);
  return (
    <div className="grid gap-1.5">
      <div role="group" aria-label="Patient chosen" className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <h4 aria-label={patientLine(patient)} className="min-w-0 font-title text-title font-bold wrap-anywhere">
          {name}
        </h4>
        <span className="text-muted">{joinWithDots(`${shownAge} ${sexLabel(sex).charAt(0)}`, phone?.trim())}</span>
        <Button size="xs" onClick={onChange} className="ml-auto">
          Change patient
        </Button>
      </div>
      {lastVisit && (
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-small">
          <span>
            {completeFrom && lastVisit.labBusinessDay < completeFrom ? 'Visit' : 'Last visit'}{' '}
            {dayOf(lastVisit.placedAt, timeZone)}:{' '}
            <span title={lastVisit.items.map(item => item.name).join(', ')} className="font-mono">
              {lastVisit.items.map(item => item.shortCode).join(', ')}
            </span>
          </span>
          <div role="group" aria-label="Repeat">
            <Button size="xs" disabled={isRepeating} onClick={() => onLookUp(repeatTests())}>
              Repeat these tests
            </Button>
          </div>
        </div>
      )}
      {owed && owed.paise > 0 && <OwedLine {...owed} timeZone={timeZone} />}
      {/* The line stays, so that the fields below don't move while the user types. */}
      {owed?.paise === 0 && hasOwed && <p className="text-small text-muted">Owes nothing now.</p>}
      {notice && <Notice tone={notice.tone}>{notice.text}</Notice>}
    </div>
  );
}

const dayOf = (instant: string, timeZone: string) => formatDay(calendarDate(instant, timeZone));

function OwedLine({ invoices, paise, timeZone }: Owed & { timeZone: string }) {
  const [first, ...others] = invoices;
  const owed = formatRupees(paise);
  return (
    <p className="text-small font-semibold text-warn">
      {first && others.length === 0 ? (
        <>
          Owes {owed} on <PatientInvoiceRef number={first.number} /> ({dayOf(first.placedAt, timeZone)}).
        </>
      ) : (
        `Owes ${owed} on ${invoices.length} earlier invoices.`
      )}{' '}
      Ask for it today?
    </p>
  );
}

/** Reads the patient and their unpaid invoices again after each sync, and after each change on this computer. */
function useReloadAfterSync({
  api,
  shell,
  patient: chosen,
  onCorrected,
  reloadOwed,
}: Pick<ChosenPatientProps, 'api' | 'shell' | 'patient' | 'onCorrected'> & { reloadOwed: () => void }) {
  const begin = useNewestRequest();
  const reload = useEffectEvent(async () => {
    const isNewest = begin();
    // If the patient can't be read, the known details stay.
    const record = await api.patientRecord(chosen.id).catch(() => null);
    if (!isNewest()) return;
    if (record?.patient) {
      const { id, name, phone, sex, age } = record.patient;
      const read: PickedPatient = { id, name, phone, sex, age };
      if (patientLine(read) !== patientLine(chosen)) onCorrected(read);
    }
    reloadOwed();
  });
  useEffect(() => shell?.onSynced(() => reload()), [shell]);
}

/**
 * Loads the patient's last visit and unpaid invoices. Each is null while loading and after an error. `hasOwed` says whether there
 * were any unpaid ones since the patient was chosen.
 */
function useEarlierInvoices(api: Pick<Bridge, 'listPatientInvoices'>, { id, name, phone }: PickedPatient) {
  const [round, setRound] = useState(0);
  const [hasOwed, setHasOwed] = useState(false);
  const search = phone?.trim() || name;
  const newest = useAnswer(id, () => api.listPatientInvoices({ search, limit: EARLIER_PATIENT_INVOICES }));
  const due = useAnswer(id, () => api.listPatientInvoices(unpaidInvoicesQuery(search)), round);
  const owed = due.answer && findUnpaidInvoices(id, due.answer);
  if (!hasOwed && owed && owed.paise > 0) setHasOwed(true);
  return {
    lastVisit: newest.answer && findLastVisit(id, newest.answer),
    owed,
    hasOwed,
    /**
     * Does nothing if a new debt would add a line above the box in which the user is typing. The next sync tries again, at most 30
     * seconds later.
     */
    reloadOwed() {
      const { activeElement: box } = document;
      const isTyping = box instanceof HTMLInputElement && box.value !== '';
      if (hasOwed || !isTyping) setRound(round => round + 1);
    },
  };
}

type RepeatNotice = { tone: 'info' | 'problem'; text: string };

/** Looks up the tests of the last visit again, to get today's prices and to leave out tests that are no longer sold. */
function useRepeat(
  api: Pick<Bridge, 'findItems'>,
  lastVisit: ReturnType<typeof findLastVisit>,
  onFound: (items: readonly FoundItem[]) => void,
) {
  const [notice, setNotice] = useState<RepeatNotice | null>(null);
  const [isRepeating, setRepeating] = useState(false);
  const begin = useNewestRequest();

  /** Adds the tests of the last visit. Returns false if some can't be added, because the user must see that before saving. */
  async function repeatTests(): Promise<boolean> {
    if (!lastVisit || isRepeating) return true;
    const { items } = lastVisit;
    const isWanted = begin();
    setRepeating(true);
    setNotice(null);
    try {
      const found = await Promise.all(items.map(item => findAgain(api, item)));
      // If the user has chosen another patient in the meantime, the tests are not added.
      if (!isWanted()) return true;
      const gone = items.filter((_, at) => !found[at]).map(({ name }) => name);
      if (gone.length > 0) setNotice({ tone: 'info', text: `Not offered now: ${gone.join(', ')}` });
      onFound(found.filter(item => item !== undefined));
      return gone.length === 0;
    } catch (error) {
      setNotice({ tone: 'problem', text: problemOf(error, COUNTER_PROBLEMS) });
      return false;
    } finally {
      setRepeating(false);
    }
  }
  return { notice, isRepeating, repeatTests };
}

type BilledItem = Pick<FoundItem, 'kind' | 'itemId' | 'shortCode' | 'name'>;

/**
 * Finds a billed test or package again. Since then, the lab may have given its code to another test. A test that was set up anew
 * counts as the same if it has the same code and name.
 */
async function findAgain(api: Pick<Bridge, 'findItems'>, billed: BilledItem): Promise<FoundItem | undefined> {
  const isSame = (item: FoundItem) => lineKey(item) === lineKey(billed);
  const isSetUpAnew = ({ kind, shortCode, name }: FoundItem) =>
    kind === billed.kind && isOneOfNames(shortCode, [billed.shortCode]) && isOneOfNames(name, [billed.name]);
  const found = await api.findItems(billed.shortCode);
  return found.find(isSame) ?? found.find(isSetUpAnew) ?? (await api.findItems(billed.name)).find(isSame);
}

// The made-up patients of the demo lab, and their visits of today and the last three days.
import type { PatientInvoiceDraft } from '@orvane/application';
import { demoId } from '../lab-server/src/demo/index.ts';
import type { Fate } from './front-desk.ts';

const person = (
  name: string,
  sex: 'male' | 'female',
  value: number,
  phone: string | null,
  unit: 'years' | 'months' = 'years',
) => ({
  name,
  sex,
  age: { value, unit },
  phone,
});

/** The made-up patients. No mobile number in India begins with a 5, so a report sent by mistake reaches nobody. */
export const PATIENTS = [
  person('Ammini Kuttanad', 'female', 67, '55500 00101'),
  person('Baiju Kainakary', 'male', 44, '55500 00102'),
  person('Celin Punnapra', 'female', 31, '55500 00103'),
  person('Dinu Chennithala', 'male', 9, '55500 00104'),
  person('Elsy Mankombu', 'female', 52, '55500 00105'),
  person('Fathima Purakkad', 'female', 27, '55500 00106'),
  person('Gopan Thakazhy', 'male', 71, null),
  person('Haritha Nedumudi', 'female', 36, '55500 00108'),
  person('Ittoop Champakulam', 'male', 58, '55500 00109'),
  person('Jaseena Ambalappuzha', 'female', 23, '55500 00110'),
  person('Kiran Pallathuruthy', 'male', 38, '55500 00111'),
  person('Baby of Celin Punnapra', 'male', 4, '55500 00103', 'months'),
  person('Madhavi Karumadi', 'female', 79, null),
  person('Noushad Thottappally', 'male', 49, '55500 00114'),
];

export interface Visit {
  /** The time of this visit, in minutes after the lab opens in the morning. */
  minute: number;
  name: string;
  /** The short codes of the tests and packages. */
  items: string[];
  fate: Fate;
  draft?: Partial<Omit<PatientInvoiceDraft, 'items' | 'patientId' | 'patientPayments'>>;
  /** How much of the amount due is paid; all of it if left out. */
  paid?: 'all' | 'half' | 'nothing';
  /** The username of the person who creates the invoice; "meera" if left out. */
  by?: string;
  /** Money that is refunded though the invoice isn't cancelled. */
  refund?: { amountPaise: number; reason: string };
  /** How long the laboratory works on the tests before the results are entered, in minutes. */
  benchMinutes?: number;
  /** The recorded reason why the invoice's first test was late. */
  lateReason?: string;
}

export const client = (name: string) => ({ draft: { clientId: demoId('client', name) } });
export const doctor = (name: string) => ({ draft: { patientInvoiceDoctorId: demoId('doctor', name) } });
export const off = (basisPoints: number, reasonCode: string) =>
  ({ draft: { discount: { kind: 'percent', basisPoints, reasonCode, note: null } } }) as const;

export const VISITS: (Visit & { daysBack: number })[] = [
  { daysBack: 3, minute: 5, name: 'Ammini Kuttanad', items: ['FULL'], fate: 'handed over', ...off(500, 'senior') },
  {
    daysBack: 3,
    minute: 20,
    name: 'Baiju Kainakary',
    items: ['LIPID', 'FBS'],
    fate: 'handed over',
    ...doctor('Dr Nila Karthikappally'),
  },
  { daysBack: 3, minute: 48, name: 'Dinu Chennithala', items: ['CBCC', 'CRP'], fate: 'revised', ...doctor('Dr Arun Mavelil') },
  { daysBack: 3, minute: 75, name: 'Elsy Mankombu', items: ['TFT', 'CA'], fate: 'ready', benchMinutes: 400 },
  { daysBack: 3, minute: 130, name: 'Gopan Thakazhy', items: ['PT', 'CREAT'], fate: 'handed over' },
  { daysBack: 2, minute: 3, name: 'Fathima Purakkad', items: ['ANC'], fate: 'handed over', ...doctor('Dr Sherin Ponnani') },
  {
    daysBack: 2,
    minute: 26,
    name: 'Ittoop Champakulam',
    items: ['FBS', 'HBA1C', 'UACR'],
    fate: 'handed over',
    ...doctor('Dr Hana Edakkad'),
  },
  {
    daysBack: 2,
    minute: 52,
    name: 'Haritha Nedumudi',
    items: ['CBC', 'FERR', 'IRON'],
    fate: 'submitted',
    lateReason: 'The cell counter was being cleaned',
    ...client('Vembanad Nursing Home'),
  },
  { daysBack: 2, minute: 90, name: 'Kiran Pallathuruthy', items: ['LFT'], fate: 'cancelled' },
  {
    daysBack: 2,
    minute: 141,
    name: 'Madhavi Karumadi',
    items: ['RFT', 'CA'],
    fate: 'handed over',
    ...client('Pampa Valley Hospital'),
  },
  { daysBack: 1, minute: 8, name: 'Ammini Kuttanad', items: ['IRON', 'FERR'], fate: 'ready', paid: 'half' },
  {
    daysBack: 1,
    minute: 21,
    name: 'Baby of Celin Punnapra',
    items: ['CBCI', 'BILI'],
    fate: 'handed over',
    ...doctor('Dr Arun Mavelil'),
  },
  {
    daysBack: 1,
    minute: 44,
    name: 'Noushad Thottappally',
    items: ['FEVER'],
    fate: 'handed over',
    refund: { amountPaise: 20_000, reason: 'The Widal kit had run out' },
  },
  { daysBack: 1, minute: 63, name: 'Jaseena Ambalappuzha', items: ['TSH', 'PRL'], fate: 'submitted', ...off(2000, 'doctor') },
  { daysBack: 1, minute: 420, name: 'Madhavi Karumadi', items: ['CBC'], fate: 'handed over', by: 'divya' },
  { daysBack: 1, minute: 95, name: 'Elsy Mankombu', items: ['URE', 'UCS'], fate: 'half entered' },
  { daysBack: 1, minute: 150, name: 'Baiju Kainakary', items: ['HBA1C'], fate: 'sample rejected' },
  { daysBack: 1, minute: 205, name: 'Gopan Thakazhy', items: ['DDIMER', 'PT'], fate: 'not done' },
  { daysBack: 1, minute: 240, name: 'Dinu Chennithala', items: ['CBCC'], fate: 'collected' },
  { daysBack: 0, minute: 4, name: 'Celin Punnapra', items: ['CBC', 'TFT'], fate: 'handed over' },
  { daysBack: 0, minute: 17, name: 'Ittoop Champakulam', items: ['FULL'], fate: 'submitted', ...off(2500, 'staff') },
  { daysBack: 0, minute: 33, name: 'Haritha Nedumudi', items: ['LFT', 'CBC'], fate: 'ready' },
  { daysBack: 0, minute: 50, name: 'Noushad Thottappally', items: ['VITD', 'B12'], fate: 'collected' },
  {
    daysBack: 0,
    minute: 71,
    name: 'Fathima Purakkad',
    items: ['GTT'],
    fate: 'waiting',
    ...client('Kayal Mother and Child Clinic'),
  },
  { daysBack: 0, minute: 88, name: 'Kiran Pallathuruthy', items: ['BASIC'], fate: 'waiting', paid: 'nothing' },
];

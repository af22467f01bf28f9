// The made-up patients of the demo lab, and their visits of today and the last two weeks.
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
  person('Omana Mararikulam', 'female', 63, '55500 00115'),
  person('Pradeep Haripad', 'male', 41, '55500 00116'),
  person('Reshma Cherthala', 'female', 29, '55500 00117'),
  person('Sasi Kayamkulam', 'male', 66, '55500 00118'),
  person('Thankamma Edathua', 'female', 74, null),
  person('Vijayan Arookutty', 'male', 55, '55500 00120'),
];

export interface Visit {
  /** Minutes after the lab opens in the morning. For today's visits, minutes after `begin` from `todaysTimes`. */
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

/** The visits of the last three working days. Nearly all of their work is finished. */
export const VISITS: (Visit & { workingDaysBack: 1 | 2 | 3 })[] = [
  { workingDaysBack: 3, minute: 5, name: 'Ammini Kuttanad', items: ['FULL'], fate: 'handed over', ...off(500, 'senior') },
  {
    workingDaysBack: 3,
    minute: 20,
    name: 'Baiju Kainakary',
    items: ['LIPID', 'FBS'],
    fate: 'handed over',
    ...doctor('Dr Nila Karthikappally'),
  },
  {
    workingDaysBack: 3,
    minute: 48,
    name: 'Dinu Chennithala',
    items: ['CBCC', 'CRP'],
    fate: 'revised',
    ...doctor('Dr Arun Mavelil'),
  },
  { workingDaysBack: 3, minute: 75, name: 'Elsy Mankombu', items: ['TFT', 'CA'], fate: 'ready', benchMinutes: 400 },
  { workingDaysBack: 3, minute: 130, name: 'Gopan Thakazhy', items: ['PT', 'CREAT'], fate: 'handed over' },
  {
    workingDaysBack: 2,
    minute: 3,
    name: 'Fathima Purakkad',
    items: ['ANC'],
    fate: 'handed over',
    ...doctor('Dr Sherin Ponnani'),
  },
  {
    workingDaysBack: 2,
    minute: 26,
    name: 'Ittoop Champakulam',
    items: ['FBS', 'HBA1C', 'UACR'],
    fate: 'handed over',
    ...doctor('Dr Hana Edakkad'),
  },
  {
    workingDaysBack: 2,
    minute: 52,
    name: 'Haritha Nedumudi',
    items: ['CBC', 'FERR', 'IRON'],
    fate: 'handed over',
    benchMinutes: 250,
    lateReason: 'The cell counter was being cleaned',
    ...client('Vembanad Nursing Home'),
  },
  { workingDaysBack: 2, minute: 90, name: 'Kiran Pallathuruthy', items: ['LFT'], fate: 'cancelled' },
  {
    workingDaysBack: 2,
    minute: 141,
    name: 'Madhavi Karumadi',
    items: ['RFT', 'CA'],
    fate: 'handed over',
    ...client('Pampa Valley Hospital'),
  },
  { workingDaysBack: 1, minute: 8, name: 'Ammini Kuttanad', items: ['IRON', 'FERR'], fate: 'ready', paid: 'half' },
  {
    workingDaysBack: 1,
    minute: 21,
    name: 'Baby of Celin Punnapra',
    items: ['CBCI', 'BILI'],
    fate: 'handed over',
    ...doctor('Dr Arun Mavelil'),
  },
  {
    workingDaysBack: 1,
    minute: 44,
    name: 'Noushad Thottappally',
    items: ['FEVER'],
    fate: 'handed over',
    refund: { amountPaise: 20_000, reason: 'The Widal kit had run out' },
  },
  { workingDaysBack: 1, minute: 63, name: 'Jaseena Ambalappuzha', items: ['TSH', 'PRL'], fate: 'ready', ...off(2000, 'doctor') },
  { workingDaysBack: 1, minute: 95, name: 'Thankamma Edathua', items: ['BCS'], fate: 'collected' },
  { workingDaysBack: 1, minute: 150, name: 'Baiju Kainakary', items: ['VITD', 'HBA1C'], fate: 'handed over' },
  { workingDaysBack: 1, minute: 205, name: 'Gopan Thakazhy', items: ['DDIMER'], fate: 'not done' },
  { workingDaysBack: 1, minute: 420, name: 'Madhavi Karumadi', items: ['CBC'], fate: 'handed over', by: 'divya' },
];

/**
 * The visits of the last 13 days, without the three working days in `VISITS`. Newest day first. All are finished. On a Sunday,
 * only the first patient comes.
 */
export const EARLIER_VISITS: [name: string, ...items: string[]][][] = [
  [
    ['Pradeep Haripad', 'VITD', 'B12', 'FERR'],
    ['Omana Mararikulam', 'DDIMER', 'IRON', 'LIPID'],
    ['Reshma Cherthala', 'FSHLH', 'PRL', 'TFT'],
  ],
  [
    ['Vijayan Arookutty', 'VITD', 'LFT'],
    ['Sasi Kayamkulam', 'VITD', 'B12', 'PSA'],
    ['Thankamma Edathua', 'IRON', 'FERR', 'B12'],
  ],
  [
    ['Jaseena Ambalappuzha', 'BHCG', 'TFT'],
    ['Kiran Pallathuruthy', 'DENGUE', 'CBC', 'LFT'],
    ['Gopan Thakazhy', 'VITD', 'B12', 'DDIMER'],
  ],
  [
    ['Omana Mararikulam', 'HBA1C', 'RFT', 'VITD'],
    ['Noushad Thottappally', 'B12', 'FERR', 'IRON'],
  ],
  [
    ['Celin Punnapra', 'FERR', 'IRON', 'VITD'],
    ['Pradeep Haripad', 'DENGUE', 'LFT'],
    ['Elsy Mankombu', 'VITD', 'B12', 'DDIMER'],
  ],
  [
    ['Reshma Cherthala', 'VITD', 'PRL'],
    ['Baiju Kainakary', 'DDIMER', 'FIB', 'PT'],
    ['Madhavi Karumadi', 'VITD', 'B12', 'RFT'],
  ],
  [
    ['Thankamma Edathua', 'B12', 'CBC', 'VITD'],
    ['Ittoop Champakulam', 'PSA', 'LIPID', 'DDIMER'],
    ['Haritha Nedumudi', 'FSHLH', 'VITD', 'FERR'],
  ],
  [
    ['Sasi Kayamkulam', 'VITD', 'LIPID'],
    ['Fathima Purakkad', 'FERR', 'TFT', 'IRON'],
    ['Vijayan Arookutty', 'VITD', 'B12'],
  ],
  [
    ['Kiran Pallathuruthy', 'LFT', 'DENGUE', 'B12'],
    ['Elsy Mankombu', 'DDIMER', 'IRON', 'VITD'],
  ],
  [
    ['Ammini Kuttanad', 'VITD', 'CA'],
    ['Jaseena Ambalappuzha', 'CORT', 'PRL', 'VITD'],
    ['Baiju Kainakary', 'PSA', 'B12', 'VITD'],
  ],
];

/** Today's visits. `fate` is the state that each has reached when the user starts the demo lab. */
export const TODAYS_VISITS: Visit[] = [
  { minute: 5, name: 'Celin Punnapra', items: ['CBC', 'TFT'], fate: 'handed over' },
  { minute: 24, name: 'Sasi Kayamkulam', items: ['PT', 'RFT'], fate: 'handed over', ...client('Pampa Valley Hospital') },
  { minute: 52, name: 'Omana Mararikulam', items: ['HBA1C', 'CREAT'], fate: 'handed over', ...doctor('Dr Hana Edakkad') },
  { minute: 81, name: 'Vijayan Arookutty', items: ['LIPID', 'LFT'], fate: 'revised' },
  { minute: 118, name: 'Reshma Cherthala', items: ['TSH', 'CBC'], fate: 'ready', ...doctor('Dr Sherin Ponnani') },
  { minute: 140, name: 'Madhavi Karumadi', items: ['RFT'], fate: 'ready', paid: 'half' },
  { minute: 151, name: 'Thankamma Edathua', items: ['PT'], fate: 'sample rejected' },
  { minute: 163, name: 'Dinu Chennithala', items: ['CBCC'], fate: 'collected' },
  { minute: 176, name: 'Ittoop Champakulam', items: ['FULL'], fate: 'submitted', ...off(2500, 'staff') },
  { minute: 190, name: 'Pradeep Haripad', items: ['CBC', 'CRP'], fate: 'sent back' },
  { minute: 204, name: 'Elsy Mankombu', items: ['URE', 'LFT'], fate: 'half entered' },
  { minute: 231, name: 'Noushad Thottappally', items: ['FERR'], fate: 'collected' },
  { minute: 252, name: 'Gopan Thakazhy', items: ['CBC', 'CREAT'], fate: 'collected', ...doctor('Dr Nila Karthikappally') },
  {
    minute: 271,
    name: 'Fathima Purakkad',
    items: ['GTTP'],
    fate: 'waiting',
    ...client('Kayal Mother and Child Clinic'),
  },
  { minute: 286, name: 'Kiran Pallathuruthy', items: ['BASIC'], fate: 'waiting', paid: 'nothing' },
];

/** The visit with the only test that is late now. It was ordered 5 hours before the start, and should take 4. */
export const VISIT_WITH_LATE_TEST: Visit = {
  minute: 0,
  name: 'Haritha Nedumudi',
  items: ['CBC'],
  fate: 'collected',
  ...doctor('Dr Nila Karthikappally'),
};

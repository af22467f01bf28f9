// Made-up people and invoices, the same on every visit.

const FIRST = ['Asha', 'Ravi', 'Meera', 'Joseph', 'Fathima', 'Anil', 'Deepa', 'Suresh', 'Lakshmi', 'George', 'Zara', 'Émile'];
const LAST = ['Nair', 'Menon', 'Pillai', 'Thomas', 'Rahman', 'Varma', 'Kurian', 'Iyer'];
const CLIENTS = ['Walk-in', 'City Clinic', 'St Mary’s Nursing Home', 'Lakeside Hospital'];

export type Invoice = {
  id: string;
  number: number;
  patient: string;
  client: string;
  day: string;
  billed: number;
  paid: number;
  /** Absent until a report is due. */
  hours: number | null;
};

/**
 * The index wraps around, so `at` may exceed the list but must be a whole number of at least 0. An
 * empty list gives undefined, which the cast hides.
 */
const pick = <Item>(list: readonly Item[], at: number) => list[at % list.length] as Item;

/**
 * Amounts are in paise. Of three invoices in a row, the first is unpaid, the second fully paid and
 * the third half paid, rounded to whole rupees: index 5 bills 222500 and has paid 111300.
 */
export function invoices(count: number): Invoice[] {
  return Array.from({ length: count }, (_, index) => {
    // Steps of ₹5 from 25000 to 224500 paise: index 1 gives 25000 + 319 × 500 = 184500.
    const billed = 25000 + ((index * 7919) % 400) * 500;
    return {
      id: `invoice-${index + 1}`,
      number: index + 1,
      patient: `${pick(FIRST, index * 5 + Math.floor(index / 12))} ${pick(LAST, index * 3 + Math.floor(index / 8))}`,
      client: pick(CLIENTS, (index * 7) % 11),
      day: `2026-11-${String((index % 28) + 1).padStart(2, '0')}`,
      billed,
      paid: index % 3 === 0 ? 0 : index % 3 === 1 ? billed : Math.round(billed / 200) * 100,
      hours: index % 4 === 3 ? null : (index * 13) % 48,
    };
  });
}

const RUPEES = new Intl.NumberFormat('en-IN', { style: 'currency', currency: 'INR' });
export const rupees = (paise: number) => RUPEES.format(paise / 100);

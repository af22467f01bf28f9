import type { PatientInvoiceDraft } from '@orvane/application';
import * as fc from 'fast-check';
import { SOLD } from '../../page/made-up-counter.ts';
import { type Call, one, PACE, type Recorded, type Typist, testByHeart } from '../../test/by-heart.ts';

/**
 * How each patient is found, and the test on the patient's new invoice. The first two patients share a phone, and so do the next
 * two.
 */
const PATIENTS = [
  { row: 'R1-001', number: '1', name: 'asha', phone: '9846012345', code: 'TSH' },
  { row: 'R1-002', number: '2', name: 'ravi', phone: '9846012345', code: 'FBS' },
  { row: 'R1-003', number: '3', name: 'devi', phone: '9847054321', code: 'LIPID' },
  { row: 'R1-004', number: '4', name: 'joseph', phone: '9847054321', code: 'HIST' },
  { row: 'R1-005', number: '5', name: 'zara', phone: '9400077777', code: 'URE' },
  { row: 'R1-006', number: '6', name: 'thomas', phone: '9400088888', code: 'BASIC' },
];

/** The buttons that are clicked without looking, and the keys that the user presses after the click. */
const BUTTONS = [
  { label: 'Take ₹', keys: ['Enter'] },
  { label: 'Refund ₹', keys: ['x', 'Enter'] },
  { label: 'Print report', keys: ['Enter', 'wait', 'y'] },
  { label: 'P Print report', keys: ['wait', 'y'] },
];

const WAYS = ['number', 'name', 'phone', 'new invoice by name', 'new invoice by phone', 'ArrowDown', 'ArrowUp'] as const;
/**
 * What follows a typed search. At "see-rows", the user looks at the list and means the first row found. At "see-record", the user
 * looks at the open record and means its patient.
 */
const AFTER_SEARCH = [
  'Enter',
  'Enter wait',
  'ArrowDown',
  'ArrowDown see-record',
  'see-rows ArrowDown',
  'see-rows ArrowDown Enter',
];
/** Goes to another patient, and clicks a button there. */
const ROUND = fc.record({ way: one(...WAYS), patient: one(...PATIENTS), search: one(...AFTER_SEARCH), button: fc.nat(1) });
const PHRASE = fc.record({
  ...PACE,
  list: one('Invoices', 'Invoices', 'Reports'),
  row: fc.integer({ min: 1, max: 4 }),
  rounds: fc.array(ROUND, { minLength: 1, maxLength: 3 }),
});
type Phrase = typeof PHRASE extends fc.Arbitrary<infer Value> ? Value : never;

async function type(user: Typist, { list, row, rounds }: Phrase): Promise<void> {
  const { scene } = user;
  await user.open(`front-desk/by-heart/${list}`, row);
  // The user learns where the buttons are. Later clicks go to the same places, whatever is there by then.
  const learned = await scene.getByRole('button').evaluateAll(
    (buttons, known) =>
      buttons.flatMap(button => {
        const { x, y, width, height } = button.getBoundingClientRect();
        const found = known.find(({ label }) => button.textContent.startsWith(label));
        return found ? { ...found, x: x + width / 2, y: y + height / 2 } : [];
      }),
    BUTTONS,
  );
  const served = new Set<string>();
  for (const { way, patient, search, button } of rounds) {
    const isArrow = way === 'ArrowDown' || way === 'ArrowUp';
    const rows = await user.listRows();
    await user.mean(isArrow ? rows[rows.indexOf(user.own) + (way === 'ArrowDown' ? 1 : -1)] : patient.row);
    // Nobody asks again for a report that was just handed over.
    if (user.looksUp || served.has(user.own)) return;
    if (isArrow) await user.press('Escape', way);
    else if (way === 'new invoice by name' || way === 'new invoice by phone') {
      const typed = way === 'new invoice by name' ? patient.name : patient.phone;
      await user.press('Control+n', ...typed, 'Enter', ...patient.code, 'Enter', 'Control+Enter');
    } else {
      await scene.getByRole('searchbox').first().click();
      await user.press('Control+a', ...patient[way]);
      for (const step of search.split(' ')) {
        if (step === 'Enter' || step === 'ArrowDown') await user.press(step);
        // Even late responses have arrived after this time.
        else await user.wait(4000);
        if (step === 'see-rows') await user.mean((await user.listRows()).find(row => row.startsWith('R1')));
        if (step === 'see-record') await user.mean(await user.openRow());
      }
    }
    const place = learned[button % learned.length];
    if (user.looksUp || !place) return;
    served.add(user.own);
    await scene.mouse.click(place.x, place.y);
    for (const key of place.keys) await (key === 'wait' ? user.wait(1000) : user.press(key));
    await user.wait(1000);
  }
}

function findRecorded(calls: readonly Call[]): Recorded[] {
  let meant = '';
  return calls.flatMap(({ name: what, args }) => {
    const [detail] = args;
    if (what === 'means') meant = String(detail);
    if (['takePatientPayment', 'givePatientRefund', 'printReport'].includes(what)) return { what, id: String(detail), meant };
    if (what === 'confirmPrinted') return { what, id: (detail as { confirmId: string }).confirmId, meant };
    if (what !== 'placePatientInvoice') return [];
    const { patientId: id, items } = detail as PatientInvoiceDraft;
    return items.map(({ itemId }) => {
      const code = SOLD.find(item => item.itemId === itemId)?.shortCode;
      return { what: `a new invoice with ${code}`, id, meant: PATIENTS.find(patient => patient.code === code)?.row };
    });
  });
}

testByHeart({
  title: 'typing and clicking without looking records nothing for another patient at the front desk',
  scene: 'front-desk/by-heart/Invoices',
  phrases: PHRASE,
  usual: 24,
  type,
  findRecorded,
});

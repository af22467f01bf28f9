import type { PatientInvoiceDraft, PlacedPatientInvoice } from '@orvane/application';
import { formatDayNumber } from '@orvane/domain';
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { InvoicesScreen } from '../../../src/front-desk/invoices-screen.tsx';
import { BOARD, busyDay, HALF_PAST_NOON } from '../../made-up-board.ts';
import { COUNTER_SETUP, findItems, findPatients, quote } from '../../made-up-counter.ts';
import { invoice, invoiceView, payment } from '../../made-up-invoice-view.ts';
import { dayPage, invoiceLine, listedInvoice } from '../../made-up-invoices.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const TRACKS = ['patient-invoices.track', 'patient-payments.manage', 'lab-test-samples.manage'];
const MAKES = ['patient-invoices.manage', 'patients.read', 'patients.write', 'patient-payments.manage'];

const answers: Scene['answers'] = {
  ...BOARD,
  invoicingSetup: COUNTER_SETUP,
  listPatients: findPatients,
  findItems,
  quotePatientInvoice: quote,
  placePatientInvoice: place,
  printPatientInvoice: { outcome: 'opened', opened: { confirmId: 'print' } },
  confirmPrinted: undefined,
  sendPatientInvoice: (_, phone) => ({ confirmId: 'chat', phone }),
  confirmSent: undefined,
  getPatientInvoice: moneyOf,
  takePatientPayment: takePayment,
  listPatientInvoices: ({ dueOnly, withRefundsDue, search = '' }) =>
    [
      listedInvoice(2, { balanceDuePaise: 35_050, discountStatus: 'pending' }),
      listedInvoice(4, { balanceDuePaise: 12_50_000, totalPaise: 12_50_000 }),
      listedInvoice(6, { clientPays: true }),
      listedInvoice(8, { cancelled: true, refundDuePaise: 25_000 }),
      listedInvoice(9),
    ].filter(
      ({ patientInvoice, patientName, state }) =>
        (!dueOnly || state.balanceDuePaise > 0 || (withRefundsDue && state.refundDuePaise > 0)) &&
        [patientName, formatDayNumber(patientInvoice.number)].join().toLowerCase().includes(search.toLowerCase()),
    ),
};

/** The payments made since the scene was opened, by invoice id. */
const paid = new Map<string, ReturnType<typeof payment>[]>();

function moneyOf(id: string) {
  return invoiceView(invoice({ id }), paid.get(id));
}

function takePayment(id: string, modeCode: string, paise: number) {
  const before = paid.get(id) ?? [];
  paid.set(id, [...before, payment(before.length + 1, paise / 100, modeCode, '12:30')]);
  return { patientPaymentId: 'payment', state: moneyOf(id).state };
}

/** Saves a new invoice as the next one of the day. */
function place(draft: PatientInvoiceDraft): PlacedPatientInvoice {
  const { totals, readyAt, discountStatus } = quote(draft);
  const { patientInvoiceId, number } = invoiceLine(12);
  return { patientInvoiceId, number, totals, balanceDuePaise: 0, readyAt, discountStatus };
}

const target = (number: number) => {
  const { patientInvoiceId: id, number: invoiceNumber } = invoiceLine(number);
  return { kind: 'patient-invoice' as const, id, number: invoiceNumber };
};

const sceneOf = (
  permissions: string[],
  change: Scene['answers'] = {},
  link?: ReturnType<typeof target>,
  now = HALF_PAST_NOON,
): Scene => ({
  whole: true,
  answers: { ...answers, ...change },
  shows: ({ api, shell }) => (
    <InvoicesScreen
      api={api}
      shell={shell}
      staffId={idOf(2)}
      permissions={permissions}
      now={now}
      summary={day => <span>Figures of {day}</span>}
      documents={api}
      openPatientInvoice={link}
    />
  ),
});

export const DayOfMaker = sceneOf([...MAKES, ...TRACKS]);
export const Day = sceneOf(TRACKS);
export const DayWithoutPayments = sceneOf(['patient-invoice-reports.print']);
/** The clock runs in this scene. In the others, the time stands still. */
export const DayGoesOn = sceneOf(TRACKS, {}, undefined, () => new Date());
export const DayEmpty = sceneOf(TRACKS, { workInvoiceList: dayPage([]), openWorkInvoices: [] });
export const MoneyOfCashier = sceneOf(['patient-payments.manage']);
export const MoneyOfMaker = sceneOf(MAKES);

const isReloaded = performance.getEntriesByType('navigation').some(entry => 'type' in entry && entry.type === 'reload');
/** The user may make invoices until the page is reloaded, as after a lock. After that, the user may only take payments. */
export const MoneyOfFormerMaker = sceneOf(isReloaded ? ['patient-payments.manage'] : MAKES);
export const Busy = sceneOf([...MAKES, ...TRACKS], { workInvoiceList: dayPage(busyDay(600)), openWorkInvoices: [] });
/** A link opens a saved invoice when a user who makes invoices first visits the page. */
export const MakerFollowsLink = sceneOf([...MAKES, ...TRACKS], {}, target(1));

/** A link opens an invoice that doesn't exist on this computer. */
export const FollowsLostLink = sceneOf(TRACKS, {}, target(77));

/** Three invoices to open: one handed over today, one unfinished since yesterday, and one that doesn't exist here. */
const LINKS = { today: target(1), yesterday: target(42), unknown: target(77) };

/** The invoices page with buttons that open invoices on it, as links on other pages do. */
export const Linked: Scene = {
  whole: true,
  answers: { ...answers, openWorkInvoices: [] },
  shows: function Linked({ api, shell }) {
    const [open, setOpen] = useState<ReturnType<typeof target>>();
    return (
      <div className="flex h-full flex-col">
        <div className="flex gap-2">
          {Object.entries(LINKS).map(([name, link]) => (
            <Button key={name} size="xs" onClick={() => setOpen({ ...link })}>
              {name}
            </Button>
          ))}
        </div>
        <div className="min-h-0 flex-1">
          <InvoicesScreen
            api={api}
            shell={shell}
            staffId={idOf(2)}
            permissions={TRACKS}
            now={HALF_PAST_NOON}
            openPatientInvoice={open}
          />
        </div>
      </div>
    );
  },
};

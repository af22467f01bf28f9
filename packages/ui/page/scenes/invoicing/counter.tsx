/*
 * Defines scenes for making a new invoice, with the form placed beside a list that holds the one
 * draft. The form reports a summary while the user fills it in, and the scene turns that summary
 * into the draft's label in the list. Once the form reports a saved invoice, the scene shows the
 * invoice's id in its place. The exported scenes change the starting patient, the permissions or
 * single answers of the fake server.
 */
import type { PatientInvoiceDraft, PlacedPatientInvoice } from '@orvane/application';
import { Mailbox, Page } from '@orvane/ui-kit';
import { useState } from 'react';
import { CounterScreen } from '../../../src/invoicing/counter/counter-screen.tsx';
import { draftLabels, EMPTY } from '../../../src/invoicing/counter/drafts.ts';
import type { PickedPatient } from '../../../src/menu/shell-link.ts';
import type { Answers } from '../../made-up-bridge.ts';
import { COUNTER_SETUP, earlierInvoice, findItems, findPatients, quote, SOLD } from '../../made-up-counter.ts';
import { idOf, listedPatient } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const ASHA: PickedPatient = {
  id: idOf(501),
  name: 'Asha Pillai',
  phone: '98470 12345',
  sex: 'female',
  age: { value: 34, unit: 'years' },
};

const answers: Answers = {
  invoicingSetup: COUNTER_SETUP,
  listPatients: findPatients,
  registerPatient: { patientId: idOf(599) },
  // Only `dueOnly` is looked at, so a search by anything else still gets invoices 1 to 3.
  listPatientInvoices: ({ dueOnly }) => [
    // This invoice is so old that only the search for unpaid invoices finds it.
    ...(dueOnly ? [earlierInvoice(4, { day: '2025-02-03', duePaise: 9000 })] : []),
    earlierInvoice(1, { codes: ['CBC', 'OLD', 'TSH'], duePaise: 35_000 }),
    earlierInvoice(2, { day: '2026-10-05', patientId: idOf(502) }),
    earlierInvoice(3, { day: '2026-10-06', cancelled: true, duePaise: 5000 }),
  ],
  findItems,
  quotePatientInvoice: quote,
  placePatientInvoice: place,
};

/**
 * The price comes from the same `quote` that answers `quotePatientInvoice`, so the placed invoice
 * agrees with the quoted one. As a function declaration it is hoisted, which lets `answers` above
 * refer to it.
 */
function place(draft: PatientInvoiceDraft): PlacedPatientInvoice {
  const { totals, readyAt, discountStatus } = quote(draft);
  // The balance is zero whatever the draft says about payment.
  return { patientInvoiceId: idOf(700), number: 'R1-081126-1200-007', totals, balanceDuePaise: 0, readyAt, discountStatus };
}

type Change = { answers?: Answers; patient?: PickedPatient; canPay?: boolean; canPrint?: boolean };

/** The form for a new invoice, next to the list of invoices. */
function counter({ answers: change = {}, patient, canPay = true, canPrint = true }: Change = {}): Scene {
  // A scene's own answers are spread after the shared ones and replace them key by key.
  return {
    whole: true,
    answers: { ...answers, ...change },
    shows({ api, shell, note }) {
      // These hooks need `shows` to run as part of a React render.
      const [summary, setSummary] = useState(EMPTY);
      const [savedId, setSavedId] = useState<string | null>(null);
      // `draftLabels` takes a list of drafts and returns their labels in order, so the only draft
      // has the first label. The default covers an empty result.
      const [name = ''] = draftLabels([{ id: 'draft-1', summary }]);
      return (
        <Page title="Invoices">
          <Mailbox
            label="Invoices"
            items={[{ id: 'draft-1', label: name, title: name, heading: 'Not saved' }]}
            selected="draft-1"
            onSelect={() => {}}
          >
            {savedId ? (
              <p>Invoice {savedId}</p>
            ) : (
              <CounterScreen
                api={api}
                shell={shell}
                canRegister
                canPay={canPay}
                canPrint={canPrint}
                startPatient={patient}
                onSummary={summary => {
                  note('summary', summary);
                  // This state update renders the list again with the new label, while the form
                  // stays mounted.
                  setSummary(summary);
                }}
                onSaved={(...saved) => {
                  // The spread records every argument of the callback. The first one is the
                  // invoice's id.
                  note('saved', ...saved);
                  // Setting the id removes the form from the tree, and with it whatever the form
                  // held.
                  setSavedId(saved[0]);
                }}
                onNotSaved={() => note('notSaved')}
              />
            )}
          </Mailbox>
        </Page>
      );
    },
  };
}

export const Counter = counter();
export const ForAsha = counter({ patient: ASHA });
/** A patient whose newer visits may have left this computer. */
export const ForAshaAfterRemoval = counter({
  patient: ASHA,
  answers: {
    completeFrom: '2026-11-01',
  },
});
export const WithoutPayments = counter({ patient: ASHA, canPay: false, canPrint: false });
export const WithoutCode = counter({ answers: { invoicingSetup: { ...COUNTER_SETUP, invoiceCode: 'r1' } } });
/**
 * The answer is present and says null, which differs from a setup with missing fields.
 */
export const WithoutSetup = counter({ answers: { invoicingSetup: null } });
export const LongNames = counter({
  patient: { ...ASHA, name: 'Venkatanarasimharajuvaripeta Subrahmanyan Lakshminarayanan Pillai' },
  answers: {
    // The number of items is one higher than the maximum that a search shows.
    findItems: [...SOLD],
  },
});
/**
 * Both patients have the same name, and the second has no phone. The list is fixed, so the search
 * text does not narrow it.
 */
export const Namesakes = counter({
  answers: { listPatients: [listedPatient(511, 'Deepa Nair'), listedPatient(512, 'Deepa Nair', { phone: null })] },
});

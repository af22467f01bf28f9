/*
 * Draws InvoiceCard from one default line with a single collected test, and each scene changes
 * only the fields it is about. The clock stands at 18:25, so a report due at 18:00 is 25 minutes
 * late.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import { Button } from '@orvane/ui-kit';
import { InvoiceCard, type InvoiceCardProps } from '../../../src/laboratory/work-item/invoice-card.tsx';
import { at, invoiceLine, lineTest } from '../../made-up-invoices.ts';
import type { Scene } from '../../scene.ts';

const shown = (change: Partial<WorkInvoiceLine>, props: Partial<InvoiceCardProps> = {}): Scene => ({
  shows: () => (
    <InvoiceCard
      line={invoiceLine(7, { tests: [lineTest('TSH', 'collected')], ...change })}
      timeZone="Asia/Kolkata"
      now={new Date(at('18:25'))}
      {...props}
    />
  ),
});

const LONG = 'Thekkekuttukaranveettil Muhammed Abdurahiman Kunjalikutty';
/**
 * Scenes that change the patient spread this default first, which keeps the fields they don't
 * mention.
 */
const patient = invoiceLine(7).patient;

export const Late = shown({ readyAt: at('18:00'), priority: 'stat' });
export const Cancelled = shown({ cancelled: true, patient: { ...patient, name: 'Patient not on this computer', held: false } });
/**
 * Long names in three places test the width. The age differs between patient, 4 months, and
 * patientNow, 35 years.
 */
export const Corrected = shown({
  patient: { ...patient, name: LONG, age: { value: 4, unit: 'months' } },
  patientInvoiceDoctorName: LONG,
  clientName: 'Kayal Mother and Child Clinic, Thrissur',
  patientNow: { sex: 'male', age: { value: 35, unit: 'years' } },
  priority: 'urgent',
});
/**
 * This report is late too, but the scene passes its own due text as a fact and leaves out the
 * billed line.
 */
export const InSteps = shown(
  { readyAt: at('18:00') },
  { billedLine: false, facts: [{ label: 'Report due', value: 'today, 6:00 pm' }], actions: <Button size="sm">Take ₹350</Button> },
);

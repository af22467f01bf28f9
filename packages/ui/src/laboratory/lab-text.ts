// Texts for the laboratory's screens, such as "Waiting for sample". Every state has a text, so that no meaning depends on colour
// alone.
import type { Mark } from '@orvane/contracts';
import type { LabTestStage, PatientInvoiceStatus, Sex, Turnaround } from '@orvane/domain';
import { minutesText, wholeMinutes } from '../words/minutes-text.ts';

const STAGES: Record<LabTestStage, string> = {
  waiting: 'Waiting for sample',
  collected: 'Collected',
  'in-progress': 'In progress',
  submitted: 'Submitted',
  released: 'Released',
  'not-done': 'Not done',
};
export const stageText = (stage: LabTestStage): string => STAGES[stage];

const ORDER_STAGES: Record<PatientInvoiceStatus, string> = {
  'awaiting-collection': 'Waiting for sample',
  'in-the-lab': 'In the lab',
  'partly-ready': 'Partly ready',
  ready: 'Ready',
  'handed-over': 'Handed over',
  'partly-handed-over': 'Partly handed over',
  cancelled: 'Cancelled',
};
/** The label for the stage that an invoice has reached in the lab, such as "Partly ready". */
export const orderStageText = (status: PatientInvoiceStatus): string => ORDER_STAGES[status];

const MARKS: Record<Mark, string> = {
  high: 'High',
  low: 'Low',
  abnormal: 'Abnormal',
  'no-check': 'No check ran',
  normal: '',
};
export const markText = (mark: Mark | null | undefined): string => (mark ? MARKS[mark] : '');

/**
 * Says how much time is left to finish a test, as in "On track, 2 h left", or how late it is. Empty if the test has no target
 * time, or if its sample hasn't been collected yet.
 */
export function sloText({ status, minutesLeft }: { status: Turnaround['status']; minutesLeft: number | null }): string {
  if (status === 'none') return '';
  const span = minutesLeft === null ? null : minutesText(minutesLeft);
  if (status === 'breached') return span ? `Late by ${span}` : 'Late';
  const state = status === 'on-track' ? 'On track' : 'At risk';
  return span ? `${state}, ${span} left` : state;
}

const HOUR = 60;
const DAY = 24 * HOUR;

/** Formats a delay as "35 min late", "1 h 35 min late" or "2 days late". */
export function lateText(minutes: number): string {
  const whole = wholeMinutes(minutes);
  if (whole < HOUR) return `${whole} min late`;
  if (whole < DAY) return `${Math.floor(whole / HOUR)} h ${whole % HOUR} min late`;
  const days = Math.floor(whole / DAY);
  return `${days} ${days === 1 ? 'day' : 'days'} late`;
}

/** How late something is, as a short text for a badge: "1h late". */
export function lateShort(minutes: number): string {
  const whole = wholeMinutes(minutes);
  if (whole < HOUR) return `${whole}m late`;
  return whole < DAY ? `${Math.floor(whole / HOUR)}h late` : `${Math.floor(whole / DAY)}d late`;
}

const RANGES_OF: [Sex, RegExp][] = [
  ['male', /^(male|men)\b/i],
  ['female', /^(female|women)\b/i],
];

/** If the text lists one range for each sex, returns only the patient's range. Returns any other text unchanged. */
export function referenceFor(text: string, sex: Sex | null): string {
  if (sex !== 'male' && sex !== 'female') return text;
  const parts = text
    .split(/[,;\r\n]/)
    .map(part => part.trim())
    .filter(part => part !== '');
  const sexes = parts.map(part => RANGES_OF.find(([, begins]) => begins.test(part))?.[0]);
  if (parts.length < 2 || sexes.includes(undefined)) return text;
  return parts.filter((_, index) => sexes[index] === sex).join(', ') || text;
}

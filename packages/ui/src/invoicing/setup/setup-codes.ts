// Payment modes and discount reasons are known by a code, which is typed once and then stands on every invoice that has it.
import { CASH_MODE } from '@orvane/domain';
import { needName } from './setup-columns.tsx';

type Coded = { code: string };

/** The first thing that stops a save. A new row under a saved code would take that row's place on every old invoice. */
export function checkCoded(draft: Coded & { name: string }, saved: Coded | null, rows: readonly Coded[]): string | null {
  const code = draft.code.trim().toLowerCase();
  if (code === '') return 'Enter a short code, such as UPI.';
  const isTaken = saved === null && rows.some(row => row.code.toLowerCase() === code);
  return needName(draft) ?? (isTaken ? 'That code is already in the list. Edit its row instead.' : null);
}

const newCode = (typed: string) => typed.trim().toUpperCase();

/** A saved row goes back under its code as stored. */
export const reasonCode = (typed: string, saved: Coded | null): string => saved?.code ?? newCode(typed);

/** Only the one code of cash moves the drawer. */
export function modeCode(typed: string, saved: Coded | null): string {
  if (saved) return saved.code;
  return typed.trim().toLowerCase() === CASH_MODE ? CASH_MODE : newCode(typed);
}

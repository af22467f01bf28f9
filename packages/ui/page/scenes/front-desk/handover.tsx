/*
 * Shows the handover screen over the made-up board, with the clock fixed at half past noon. Each
 * scene can replace single answers or the permissions. Printing and sending answer with fixed ids,
 * so both can be confirmed without a printer or a chat.
 */
import type { Permission } from '@orvane/domain';
import { HandoverScreen } from '../../../src/front-desk/handover-screen.tsx';
import { BOARD, HALF_PAST_NOON } from '../../made-up-board.ts';
import { dayPage } from '../../made-up-invoices.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const sceneOf = (
  change: Scene['answers'] = {},
  permissions: readonly Permission[] = ['patient-invoice-reports.print'],
): Scene => ({
  whole: true,
  answers: {
    ...BOARD,
    printReport: { outcome: 'opened', opened: { confirmId: 'print' } },
    confirmPrinted: undefined,
    // Returns the phone that the screen passed in, so the number shown is the one chosen.
    sendReport: (_, __, phone) => ({ confirmId: 'chat', phone }),
    ...change,
  },
  shows: ({ api, shell }) => (
    <HandoverScreen api={api} shell={shell} staffId={idOf(2)} permissions={permissions} now={HALF_PAST_NOON} />
  ),
});

export const Reports = sceneOf();
/** The user may also search for invoices at the top of the window. */
export const Receptionist = sceneOf({}, ['patient-invoice-reports.print', 'patient-invoices.manage']);
export const Empty = sceneOf({ workInvoiceList: dayPage([]), openWorkInvoices: [] });

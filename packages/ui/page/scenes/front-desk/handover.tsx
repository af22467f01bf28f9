import { HandoverScreen } from '../../../src/front-desk/handover-screen.tsx';
import { BOARD, HALF_PAST_NOON } from '../../made-up-board.ts';
import { dayPage } from '../../made-up-invoices.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const sceneOf = (change: Scene['answers'] = {}): Scene => ({
  whole: true,
  answers: {
    ...BOARD,
    printReport: { outcome: 'opened', opened: { confirmId: 'print' } },
    confirmPrinted: undefined,
    sendReport: (_, __, phone) => ({ confirmId: 'chat', phone }),
    ...change,
  },
  shows: ({ api, shell }) => (
    <HandoverScreen
      api={api}
      shell={shell}
      staffId={idOf(2)}
      permissions={['patient-invoice-reports.print']}
      now={HALF_PAST_NOON}
    />
  ),
});

export const Reports = sceneOf();
export const Empty = sceneOf({ workInvoiceList: dayPage([]), openWorkInvoices: [] });

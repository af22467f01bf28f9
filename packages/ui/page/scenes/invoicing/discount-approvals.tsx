import type { DiscountRequest } from '@orvane/contracts';
import { ApprovalsScreen } from '../../../src/invoicing/discount-approvals/approvals-screen.tsx';
import { at } from '../../made-up-invoices.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const NAMES = ['Asha Pillai', 'Thekkekuttukaranveettil Muhammed Abdurahiman Kunjalikutty', 'Ravi Menon'];

const request = (number: number, placedAt: string, change: Partial<DiscountRequest> = {}): DiscountRequest => ({
  patientInvoiceId: idOf(number),
  number: `R1-081126-0900-00${number}`,
  patientName: NAMES[number - 1] ?? `Patient ${number}`,
  items: ['Complete blood count', 'Thyroid stimulating hormone'],
  grossPaise: 60_000,
  discountPaise: 12_000,
  requestedBy: 'Meera Nair',
  reasonName: 'Senior citizen',
  note: null,
  placedAt,
  ...change,
});

const NOON = () => new Date(at('12:00'));

function waiting(requests: DiscountRequest[], loggedInOffline = false): Scene {
  let left = requests;
  return {
    whole: true,
    answers: {
      listDiscountRequests: () => left,
      decideDiscount: id => {
        left = left.filter(({ patientInvoiceId }) => patientInvoiceId !== id);
      },
    },
    shows: ({ api, shell }) => <ApprovalsScreen api={api} shell={shell} loggedInOffline={loggedInOffline} now={NOON} />,
  };
}

export const Three = waiting([
  request(3, at('11:54')),
  request(1, at('16:00', '2026-10-31'), { reasonName: null }),
  request(2, at('09:10'), { note: 'Regular patient, asked for by Dr Nila', discountPaise: 1_234_550, grossPaise: 12_345_500 }),
]);
export const Empty = waiting([]);
export const LoggedInOffline = waiting([], true);

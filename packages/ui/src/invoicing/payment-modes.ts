// The payment modes that are offered for payments and refunds.
import type { InvoicingSetup } from '@orvane/contracts';

type Modes = Pick<InvoicingSetup, 'paymentModes'>;

export const visibleModes = ({ paymentModes }: Modes): InvoicingSetup['paymentModes'] =>
  paymentModes.filter(mode => !mode.hidden);

/** The code of the payment mode for a new payment: cash, or else the first mode that isn't hidden. Empty if there is none. */
export function defaultMode(setup: Modes): string {
  const modes = visibleModes(setup);
  return (modes.find(({ code }) => code.toLowerCase() === 'cash') ?? modes[0])?.code ?? '';
}

/** The name of a payment mode, even if it is hidden now. If the lab has deleted the mode, its code is returned. */
export const modeName = ({ paymentModes }: Modes, code: string): string =>
  paymentModes.find(mode => mode.code === code)?.name ?? code;

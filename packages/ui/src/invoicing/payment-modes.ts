// The ways of paying that the counter offers, wherever a payment or refund is typed.
import type { InvoicingSetup } from '@orvane/contracts';

type Modes = Pick<InvoicingSetup, 'paymentModes'>;

export const visibleModes = ({ paymentModes }: Modes): InvoicingSetup['paymentModes'] =>
  paymentModes.filter(mode => !mode.hidden);

/** The code that a new payment starts with: cash, else the first mode; empty where the lab offers none. */
export function defaultMode(setup: Modes): string {
  const modes = visibleModes(setup);
  return (modes.find(({ code }) => code.toLowerCase() === 'cash') ?? modes[0])?.code ?? '';
}

/** A payment stays readable when its mode was hidden or dropped since. */
export const modeName = ({ paymentModes }: Modes, code: string): string =>
  paymentModes.find(mode => mode.code === code)?.name ?? code;

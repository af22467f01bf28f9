import type { InvoicingSetup } from '@orvane/contracts';
import { Button, SetPill, ValueField } from '@orvane/ui-kit';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { formatRupees } from '../../words/money-text.ts';
import { modeName, visibleModes } from '../payment-modes.ts';
import { REPLACED_BY_TYPING_PROPS } from '../replaced-by-typing.ts';
import { amountOf, hasMode, type PaymentLine, sumPayments } from './payment-lines.ts';
import { Row } from './totals-row.tsx';

type PaymentRowProps = {
  setup: Pick<InvoicingSetup, 'paymentModes'>;
  payments: readonly PaymentLine[];
  totalPaise: number;
  onChange: (payments: readonly PaymentLine[]) => void;
  onSplit: () => void;
  onUnsplit: () => void;
};

/**
 * Shows what the patient pays now. A single payment can be edited here. Several payments are only listed, and the user edits them
 * in a dialog.
 */
export function PaymentRow({ setup, payments, totalPaise, onChange, onSplit, onUnsplit }: PaymentRowProps) {
  const [first] = payments;
  const isSplit = payments.length > 1;
  const paying = sumPayments(payments);
  const modes = visibleModes(setup);
  if (!first) return null;
  return (
    <div role="group" aria-label="Payment" data-part="payment" className="grid gap-2">
      <span className="text-small font-semibold text-muted">Paid by</span>
      {isSplit ? (
        <SetPill
          label="Split"
          value={payments
            .filter(({ amount }) => amount.trim() !== '')
            .map(line => `${formatRupees(amountOf(line))} ${modeName(setup, line.modeCode)}`)
            .join(' + ')}
          onOpen={onSplit}
          onClear={() => {
            onUnsplit();
            onChange([{ ...first, amount: '', amountEdited: false }]);
          }}
        />
      ) : (
        <>
          <ModeButtons modes={modes} pressed={first.modeCode} onPress={modeCode => onChange([{ ...first, modeCode }])} />
          {hasMode(first) && (
            <div className="grid grid-cols-[minmax(0,1fr)_8rem] items-center gap-2">
              <span aria-hidden="true">Amount received</span>
              <AmountReceived payment={first} onType={amount => onChange([{ ...first, amount, amountEdited: true }])} />
            </div>
          )}
          <div>
            <Button variant="text" size="xs" disabled={modes.length === 0} onClick={onSplit}>
              Split the payment
            </Button>
          </div>
        </>
      )}
      {isSplit && <Row label="Paying now" value={formatRupees(paying)} />}
      <Row label="Balance due" value={formatRupees(Math.max(0, totalPaise - paying))} />
    </div>
  );
}

type AmountReceivedProps = { payment: PaymentLine; onType: (amount: string) => void };

function AmountReceived({ payment: { amount, amountEdited }, onType }: AmountReceivedProps) {
  const box = useRef<HTMLInputElement>(null);
  // Until the user types an amount, the box shows the total. If the total changes, the text is selected again, so that typed
  // digits replace it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useLayoutEffect(() => {
    if (!amountEdited && document.activeElement === box.current) box.current?.select();
  }, [amount, amountEdited]);
  return (
    <ValueField
      ref={box}
      label="Amount received"
      inputMode="decimal"
      value={amount}
      {...REPLACED_BY_TYPING_PROPS}
      onChange={event => onType(event.target.value)}
    />
  );
}

type ModeButtonsProps = { modes: InvoicingSetup['paymentModes']; pressed: string; onPress: (code: string) => void };

/** The buttons for the payment modes. Tab reaches only the chosen one; the arrow keys choose another. */
function ModeButtons({ modes, pressed, onPress }: ModeButtonsProps) {
  const at = modes.findIndex(({ code }) => code === pressed);
  function move({ key, currentTarget }: KeyboardEvent) {
    const to = at + ({ ArrowRight: 1, ArrowLeft: -1 }[key] ?? 0);
    const next = modes[to];
    if (!next || to === at) return;
    onPress(next.code);
    currentTarget.querySelectorAll('button')[to]?.focus();
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: The element handles the arrow keys of its buttons.
    <div onKeyDown={move} className="flex flex-wrap gap-1.5">
      {modes.map(({ code, name }, index) => (
        <Button
          key={code}
          size="sm"
          variant={index === at ? 'soft' : 'default'}
          aria-pressed={index === at}
          tabIndex={index === Math.max(at, 0) ? 0 : -1}
          onClick={() => onPress(code)}
        >
          {name}
        </Button>
      ))}
    </div>
  );
}

import type { PricedDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { Button, isFocusLost, keyHint, Notice, SetPill } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { formatPercent, formatRupees } from '../../words/money-text.ts';
import { type DiscountDraft, discountText, NO_DISCOUNT, rupeesText } from './discount.ts';
import { DiscountDialog } from './discount-dialog.tsx';
import type { PaymentLine } from './payment-lines.ts';
import { PaymentRow } from './payment-row.tsx';
import { ServiceChargeDialog } from './service-charge-dialog.tsx';
import { SplitDialog } from './split-dialog.tsx';
import { orDash, Row } from './totals-row.tsx';

type MoneyPanelProps = {
  setup: InvoicingSetup;
  quote: PricedDraft | null;
  quoteProblem: string | null;
  /** The client who pays this invoice, or null if the patient pays. */
  clientName: string | null;
  canPay: boolean;
  /** A text shown instead of the payment fields until the invoice has a patient and a test. */
  idle: string | null;
  discountLimitBp: number | null;
  discount: DiscountDraft;
  onDiscount: (discount: DiscountDraft) => void;
  /** Each increase of this number opens the discount dialog. */
  discountAsked: number;
  /** The typed service charge. An empty text means the usual charge of the invoice's channel, such as "Walk-in". */
  serviceCharge: string;
  onServiceCharge: (serviceCharge: string) => void;
  serviceChargeDefaultPaise: number;
  /** The payments with their current amounts; at least one. */
  patientPayments: readonly PaymentLine[];
  onPatientPayments: (payments: readonly PaymentLine[]) => void;
};

/** Identifies a row of the money panel, and the dialog that this row opens. */
type Part = 'discount' | 'service-charge' | 'payment';

/** The money of a new invoice: total, discount, service charge and payment. */
export function MoneyPanel(props: MoneyPanelProps) {
  const { setup, quote, quoteProblem, clientName, canPay, idle, discountLimitBp, discountAsked } = props;
  const { discount, onDiscount, serviceCharge, onServiceCharge, patientPayments, onPatientPayments } = props;
  const [open, setOpen] = useState<Part | null>(null);
  const { panel, goBackTo } = useFocusOfRow(open);
  function close() {
    if (open) goBackTo(open);
    setOpen(null);
  }

  const clientPays = clientName !== null;
  // Opens the discount dialog during rendering. An effect could open it too late, after the user's next key press.
  const [heard, setHeard] = useState(0);
  if (discountAsked !== heard) {
    setHeard(discountAsked);
    if (discountAsked > 0 && !clientPays) setOpen('discount');
  }

  const totals = quote?.totals ?? { grossPaise: 0, discountPaise: 0, taxPaise: 0, totalPaise: 0 };
  const chargePaise = quote?.serviceChargePaise ?? 0;
  const isPending = quote?.discountStatus === 'pending';
  const hasDiscount = discount.value.trim() !== '';
  const hasCharge = serviceCharge.trim() !== '';
  return (
    <section ref={panel} aria-label="Money" className="grid gap-3">
      <h3 className="sr-only">Payment</h3>
      <div role="group" aria-label="Totals" className="grid gap-1">
        <Row label="Gross" value={orDash(totals.grossPaise)} />
        {!clientPays && (
          <Row
            part="discount"
            label={hasDiscount ? null : isPending ? 'Discount (waiting)' : 'Discount'}
            value={totals.discountPaise > 0 ? `−${formatRupees(totals.discountPaise)}` : null}
          >
            {hasDiscount ? (
              <>
                <SetPill
                  label="Discount"
                  value={discountText(discount, setup)}
                  onOpen={() => setOpen('discount')}
                  onClear={() => {
                    goBackTo('discount');
                    onDiscount(NO_DISCOUNT);
                  }}
                />
                {isPending && <span className="text-small text-warn">waiting</span>}
              </>
            ) : (
              <Button
                variant="text"
                size="xs"
                aria-label={keyHint('Add discount', 'Alt+D')}
                aria-keyshortcuts="Alt+D"
                onClick={() => setOpen('discount')}
              >
                + {keyHint('Add', 'Alt+D')}
              </Button>
            )}
          </Row>
        )}
        <Row part="service-charge" label={hasCharge ? null : 'Service charge'} value={orDash(chargePaise)}>
          {hasCharge ? (
            <SetPill
              label="Service charge"
              value={rupeesText(serviceCharge)}
              onOpen={() => setOpen('service-charge')}
              onClear={() => {
                goBackTo('service-charge');
                onServiceCharge('');
              }}
            />
          ) : (
            <Button
              variant="text"
              size="xs"
              aria-label={chargePaise > 0 ? 'Edit service charge' : 'Add service charge'}
              onClick={() => setOpen('service-charge')}
            >
              {chargePaise > 0 ? 'Edit' : '+ Add'}
            </Button>
          )}
        </Row>
        <Row label={quote?.taxRateBp ? `Tax (${formatPercent(quote.taxRateBp)})` : 'Tax'} value={orDash(totals.taxPaise)} />
        <Row label="Total" value={formatRupees(totals.totalPaise)} size="large" muted={totals.totalPaise === 0} />
      </div>
      {idle ? (
        <p className="py-2 text-center text-muted">{idle}</p>
      ) : clientPays ? (
        <Notice>
          This invoice goes on {clientName}’s account. Nothing is taken at the counter and no discount is given here.
        </Notice>
      ) : canPay ? (
        <PaymentRow
          setup={setup}
          payments={patientPayments}
          totalPaise={totals.totalPaise}
          onChange={onPatientPayments}
          onSplit={() => setOpen('payment')}
          onUnsplit={() => goBackTo('payment')}
        />
      ) : (
        <Notice>
          You don’t have permission to take payments. The invoice saves with its balance due, for a cashier to collect.
        </Notice>
      )}
      {quoteProblem && <Notice tone="problem">{quoteProblem}</Notice>}
      {isPending && (
        <Notice tone="problem">
          Waiting for approval: the discount is above your limit
          {discountLimitBp !== null && ` of ${formatPercent(discountLimitBp)}`}. The invoice saves now and the admin decides;
          until then the total is provisional.
        </Notice>
      )}
      {open === 'discount' && <DiscountDialog setup={setup} discount={discount} onApply={onDiscount} onClose={close} />}
      {open === 'service-charge' && (
        <ServiceChargeDialog
          serviceCharge={serviceCharge}
          defaultPaise={props.serviceChargeDefaultPaise}
          onApply={onServiceCharge}
          onClose={close}
        />
      )}
      {open === 'payment' && (
        <SplitDialog
          setup={setup}
          payments={patientPayments}
          totalPaise={quote && totals.totalPaise}
          onApply={onPatientPayments}
          onClose={close}
        />
      )}
    </section>
  );
}

/**
 * Returns the focus to the row whose dialog was closed. When a value is set or cleared, the row's button is replaced, and the
 * focus is lost with the old button.
 */
function useFocusOfRow(open: Part | null) {
  const panel = useRef<HTMLElement>(null);
  const noted = useRef<Part | null>(null);
  useEffect(() => {
    if (open || !noted.current) return;
    if (isFocusLost()) {
      panel.current?.querySelector<HTMLElement>(`[data-part="${noted.current}"] button`)?.focus();
    }
    noted.current = null;
  });
  return {
    panel,
    goBackTo: (part: Part) => {
      noted.current = part;
    },
  };
}

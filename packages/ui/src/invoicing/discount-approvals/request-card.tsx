/*
 * Shows one requested discount and passes clicks on its two buttons to the caller. It keeps no
 * state: the caller decides what a click does and when both buttons are disabled.
 */
import type { DiscountRequest } from '@orvane/contracts';
import { Button, MainActions, Surface } from '@orvane/ui-kit';
import type { MouseEventHandler } from 'react';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { formatRupees } from '../../words/money-text.ts';
import { askedAt, shareOf } from './request-texts.ts';

type RequestCardProps = {
  request: DiscountRequest;
  timeZone: string;
  /** True while changes are disabled or a decision is being sent. */
  disabled: boolean;
  /**
   * Receives the click event, because the screen checks with it whether the user can have seen
   * this request before allowing it. Refusing needs no event, since it only opens a question.
   */
  onAllow: MouseEventHandler;
  onRefuse: () => void;
};

/** The details of a requested discount, with buttons to allow or refuse it. */
export function RequestCard({ request, timeZone, disabled, onAllow, onRefuse }: RequestCardProps) {
  // `reasonName` and `note` may be missing: the card then shows "No reason given" and leaves out
  // the quoted note.
  const { number, patientName, items, grossPaise, discountPaise, requestedBy, reasonName, note } = request;
  // Used in both the heading and the "Allow" button, so the amount being allowed is the amount
  // shown.
  const discount = formatRupees(discountPaise);
  return (
    <Surface as="section" tone="paper" aria-label="Request" className="grid gap-3 p-4">
      <h2 className="wrap-anywhere">
        <span data-record="" className="font-title text-title font-bold">
          {requestedBy} asks {discount} off
        </span>{' '}
        <span className="ml-1 text-muted">
          {shareOf(request)}
          <PatientInvoiceRef number={number} /> ({formatRupees(grossPaise)}) · {patientName}
        </span>
      </h2>
      <p className="wrap-anywhere">
        <strong>{reasonName ?? 'No reason given'}</strong>
        {note && ` · “${note}”`}
      </p>
      <p className="text-small text-muted">
        Asked at {askedAt(request, timeZone)}
        {timeZone === 'UTC' && ' UTC'}
      </p>
      <p className="wrap-anywhere">Tests: {items.join(', ')}</p>
      <MainActions layout="row">
        <Button variant="danger" disabled={disabled} onClick={onRefuse}>
          Refuse
        </Button>
        <Button variant="primary" disabled={disabled} onClick={onAllow}>
          Allow {discount}
        </Button>
      </MainActions>
    </Surface>
  );
}

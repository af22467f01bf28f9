import type { ReactNode } from 'react';

/** A list of labelled values that can't be edited. */
export function Facts({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <dl aria-label={label} className="grid gap-x-6 gap-y-3 sm:grid-cols-2">
      {children}
    </dl>
  );
}

/** One labelled value. Nothing is drawn if the value is missing, but 0 is shown. */
export function Fact({ label, value }: { label: string; value: ReactNode }) {
  if (value === null || value === undefined || value === false || value === '') return null;
  return (
    <div className="min-w-0">
      <dt className="text-small font-semibold text-muted">{label}</dt>
      <dd className="wrap-anywhere whitespace-pre-line">{value}</dd>
    </div>
  );
}

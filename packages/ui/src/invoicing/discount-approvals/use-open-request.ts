import type { DiscountRequest } from '@orvane/contracts';
import { usePressSeen } from '@orvane/ui-kit';
import { useState } from 'react';

/** Which request is open: the same one as long as it waits, then the one that took its place. */
export function useOpenRequest(requests: readonly DiscountRequest[]) {
  const [last, setLast] = useState({ id: '', at: 0, choices: 0 });
  const found = requests.findIndex(({ patientInvoiceId }) => patientInvoiceId === last.id);
  const at = found < 0 ? Math.min(last.at, requests.length - 1) : found;
  const request = requests[at];
  if (request && (at !== last.at || request.patientInvoiceId !== last.id)) setLast({ ...last, id: request.patientInvoiceId, at });
  return {
    request,
    choose: (id: string) => setLast({ id, at, choices: last.choices + 1 }),
    isSeen: usePressSeen(request?.patientInvoiceId, last.choices),
  };
}

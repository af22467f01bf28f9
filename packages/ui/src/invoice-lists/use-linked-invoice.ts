import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useFocusRequest } from '../keys/use-focus-request.ts';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import type { OpenRow } from './use-open-row.ts';

/**
 * The invoice to which a link leads. Create a new object for each click, but keep it between renders, because each object starts
 * a search.
 */
export type LinkedInvoice = {
  isOn: (line: WorkInvoiceLine) => boolean;
  /**
   * Returns the day on which the invoice was made, in the lab's time zone. Returns null if this computer doesn't have the
   * invoice.
   */
  findDay: () => Promise<string | null>;
};

type Search = {
  link: LinkedInvoice | null;
  page: WorkInvoicePage | null;
  row: OpenRow;
  /** The day that the user has chosen, or null for today. */
  day: string | null;
  /** Called before the invoice opens. Makes its row visible, for example by unfolding its group. */
  unhide: (line: WorkInvoiceLine) => void;
  /** Called if the linked invoice belongs to another day than the one shown. `day` is the invoice's day, or null for today. */
  onDay: (day: string | null) => void;
  /** Called if the linked invoice belongs to the day shown but isn't in the loaded list, because it was added later. */
  readAgain: () => void;
};

type Sought = { link: LinkedInvoice | null; end: 'found' | 'missing' | { refusal: unknown }; place: string };

/**
 * Opens the invoice to which a link leads. If the list on the screen doesn't contain the invoice, the list of the invoice's day
 * is loaded.
 */
export function useLinkedInvoice({ link, page, row, day, unhide, onDay, readAgain }: Search) {
  // The message about a missing invoice disappears when the user opens a row or chooses another day.
  const place = `${row.openings} ${day}`;
  const [sought, setSought] = useState<Sought>({ link: null, end: 'found', place });
  const lookedUp = useRef<{ link: LinkedInvoice; day: string | null } | null>(null);
  const begin = useNewestRequest();
  const { requestFocus, endFocusRequest } = useFocusRequest();
  // biome-ignore lint/correctness/useExhaustiveDependencies: Each click on a link is a new request.
  useLayoutEffect(() => requestFocus(), [link, requestFocus]);
  const isWaiting = link !== null && sought.link !== link;

  const settle = useEffectEvent((link: LinkedInvoice, end: Sought['end']) => setSought({ link, end, place }));
  const open = useEffectEvent((line: WorkInvoiceLine) => {
    const { patientInvoiceId: id } = line;
    const takesFocus = endFocusRequest();
    unhide(line);
    row.moveTo(id, () => row.open(id, takesFocus));
  });
  const showDay = useEffectEvent((day: string, { labBusinessDay, today }: WorkInvoicePage) => {
    if (day === labBusinessDay) readAgain();
    else onDay(day === today ? null : day);
  });
  useEffect(() => {
    if (!isWaiting || !page) return;
    const end = (end: Sought['end']) => settle(link, end);
    const line = page.lines.find(link.isOn);
    if (line) {
      end('found');
      open(line);
      return;
    }
    const isLookedUp = lookedUp.current?.link === link;
    if (isLookedUp) {
      if (page.labBusinessDay === lookedUp.current?.day) end('missing');
      return;
    }
    const search = { link, day: null as string | null };
    lookedUp.current = search;
    const isNewest = begin();
    link.findDay().then(
      day => {
        if (!isNewest()) return;
        if (day === null) return end('missing');
        search.day = day;
        showDay(day, page);
      },
      refusal => isNewest() && end({ refusal }),
    );
  }, [link, isWaiting, page, begin]);

  const end = sought.link === link && link !== null && sought.place === place ? sought.end : null;
  return {
    isWaiting,
    /** True if this computer doesn't have the linked invoice. */
    isMissing: end === 'missing',
    refusal: end !== null && typeof end === 'object' ? end.refusal : null,
    /**
     * True while a link to an invoice is being followed, or if that invoice couldn't be opened. The list then hides the open
     * invoice and opens no other one by itself, because the user could mistake it for the linked one.
     */
    isUnopened: isWaiting || (end !== null && end !== 'found'),
  };
}

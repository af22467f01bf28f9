import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTypesElsewhere } from '../../keys/is-typing.ts';
import { useNewest } from '../../reading/use-newest.ts';

/** An invoice that a link asks for. It stays the same object while it is looked for, and is a new one each time it is asked. */
export type LinkedInvoice = {
  isOn: (line: WorkInvoiceLine) => boolean;
  /** Null when this computer does not hold it. */
  findDay: () => Promise<string | null>;
};

type Search = {
  link: LinkedInvoice | null;
  page: WorkInvoicePage | null;
  /** What is open and which day shows. Whoever chooses anything else has done with a link that led nowhere. */
  place: string;
  /** It takes the keyboard unless the person has gone on to type elsewhere. */
  onFound: (line: WorkInvoiceLine, takesFocus: boolean) => void;
  /** The invoice is on another day than the one shown. Null is today. */
  onDay: (day: string | null) => void;
  /** It is on the day shown, and came there after the last reading. */
  readAgain: () => void;
};

type Sought = { link: LinkedInvoice | null; end: 'found' | 'missing' | { refusal: unknown }; place: string };

/** Looks for a linked invoice among the lines that show, and then on its own day. */
export function useLinkedInvoice({ link, page, place, onFound, onDay, readAgain }: Search) {
  const [sought, setSought] = useState<Sought>({ link: null, end: 'found', place });
  const lookedUp = useRef<{ link: LinkedInvoice; day: string | null } | null>(null);
  const begin = useNewest();
  const typesElsewhere = useTypesElsewhere(link);
  const isWaiting = link !== null && sought.link !== link;

  const settle = useEffectEvent((link: LinkedInvoice, end: Sought['end']) => setSought({ link, end, place }));
  const open = useEffectEvent(onFound);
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
      open(line, !typesElsewhere());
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
  }, [link, isWaiting, page, begin, typesElsewhere]);

  const end = sought.link === link && link !== null && sought.place === place ? sought.end : null;
  return {
    isWaiting,
    /** It is nowhere on this computer. */
    isMissing: end === 'missing',
    refusal: end !== null && typeof end === 'object' ? end.refusal : null,
    /** Nothing opens by itself: it would stand there as what the link leads to. */
    keepsPane: isWaiting || (end !== null && end !== 'found'),
  };
}

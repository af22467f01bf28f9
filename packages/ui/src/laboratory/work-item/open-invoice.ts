import type { WorkInvoiceLine } from '@orvane/application';
import type { ReactNode } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import type { TestViews } from './test-views.ts';
import type { WorkInHand } from './use-work-item.ts';
import type { WorkItemPowers } from './work-item-powers.ts';

/** An open invoice, as each of its views and steps is handed it. */
export type OpenInvoice = {
  api: Bridge;
  line: WorkInvoiceLine;
  /** The lab's. */
  timeZone: string;
  now: () => Date;
  powers: WorkItemPowers;
  work: WorkInHand;
  views: TestViews;
  /** After a change that a part of the invoice made. */
  onPartChanged: () => void;
  /** What was done last, what was refused, and what would be lost. */
  notices: ReactNode;
};

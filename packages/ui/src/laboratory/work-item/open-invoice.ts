import type { PatientHistory, WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import type { ReactNode } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';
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
  /** Who is logged in. */
  staffId: string;
  powers: WorkItemPowers;
  work: WorkInHand;
  views: TestViews;
  readTestsAgain: () => void;
  /** After every change made here: the list reads itself again and hands down the new line. */
  onChanged: () => void;
  onLeaveToList: () => void;
  shell: ShellLink;
  /** The patient's earlier visits; null until they are read. */
  history: PatientHistory | null;
  /** What leaving would lose, once it was stopped for that. */
  stopped: ReactNode;
};

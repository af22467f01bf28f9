import type { PatientHistory, WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import type { ReactNode } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import type { TestViews } from './test-views.ts';
import type { WorkInHand } from './use-work-item.ts';
import type { WorkItemPowers } from './work-item-powers.ts';

/** The data and functions that all parts of an open invoice's page share. */
export type OpenInvoice = {
  api: Bridge;
  line: WorkInvoiceLine;
  /** The lab's time zone. */
  timeZone: string;
  now: () => Date;
  /** The id of the user who is logged in. */
  staffId: string;
  powers: WorkItemPowers;
  work: WorkInHand;
  views: TestViews;
  readTestsAgain: () => void;
  /** Call this after every change to the invoice. The list then loads the invoice again, and `line` gets the new data. */
  onChanged: () => void;
  onLeaveToList: () => void;
  shell: ShellLink;
  /** The patient's earlier visits; null until they are read. */
  history: PatientHistory | null;
  /** The messages shown after the user couldn't leave the invoice, for example about unsaved changes. */
  stopped: ReactNode;
};

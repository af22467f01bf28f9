import type { Bridge } from '@orvane/requests';
import type { ShellLink } from '../../frame/shell-link.ts';
import type { DayRange } from '../report-days.ts';

/** What the reports screen hands to every report. */
export interface ReportProps {
  api: Bridge;
  /** The days that all reports share; null while they can't be read. */
  range: DayRange | null;
  timeZone: string;
  loggedInOffline: boolean;
  shell: ShellLink;
}

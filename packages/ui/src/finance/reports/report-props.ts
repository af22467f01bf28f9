import type { Bridge } from '@orvane/requests';
import type { ShellLink } from '../../menu/shell-link.ts';
import type { DayRange } from '../report-days.ts';

/** The properties that every report gets from the reports page. */
export interface ReportProps {
  api: Bridge;
  /** The selected days, shared by all reports. Null while an invalid range is entered. */
  range: DayRange | null;
  timeZone: string;
  loggedInOffline: boolean;
  shell: ShellLink;
}

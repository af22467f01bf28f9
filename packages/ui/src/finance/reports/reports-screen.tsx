import { Loading, Page } from '@orvane/ui-kit';
import { useLabTimeZone } from '../../reading/lab-time-zone.ts';
import { Reports, type ReportsProps } from './reports.tsx';

/** The page with the lab's finance reports. It waits for the lab's time zone, which decides when each day begins. */
export function ReportsScreen(props: Omit<ReportsProps, 'timeZone'>) {
  const timeZone = useLabTimeZone(props.api);
  if (timeZone !== null) return <Reports {...props} timeZone={timeZone} />;
  return (
    <Page title="Reports">
      <Loading from="computer" />
    </Page>
  );
}

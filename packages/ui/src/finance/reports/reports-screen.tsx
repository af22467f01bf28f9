import { Loading, Page } from '@orvane/ui-kit';
import { useLabTimeZone } from '../../words/lab-time-zone.ts';
import { Reports, type ReportsProps } from './reports.tsx';

/** The lab's finance reports; their days are the lab's, so the screen waits for its time zone. */
export function ReportsScreen(props: Omit<ReportsProps, 'timeZone'>) {
  const timeZone = useLabTimeZone(props.api);
  if (timeZone !== null) return <Reports {...props} timeZone={timeZone} />;
  return (
    <Page title="Reports">
      <Loading from="computer" />
    </Page>
  );
}

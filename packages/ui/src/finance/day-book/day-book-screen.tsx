import { Loading, Page } from '@orvane/ui-kit';
import { useLabTimeZone } from '../../reading/lab-time-zone.ts';
import { DayBook, type DayBookProps } from './day-book.tsx';

type DayBookScreenProps = Omit<DayBookProps, 'timeZone'> & { api: Parameters<typeof useLabTimeZone>[0] };

/** The day book page. It waits for the lab's time zone, which decides where each day begins. */
export function DayBookScreen(props: DayBookScreenProps) {
  const timeZone = useLabTimeZone(props.api);
  if (timeZone !== null) return <DayBook {...props} timeZone={timeZone} />;
  return (
    <Page title="Day book">
      <Loading from="computer" />
    </Page>
  );
}

/*
 * Tells the lab which app version its computers need, how many are behind, and which features were
 * switched on and when. It works only from the list it is given and sends no requests.
 */
import type { LabComputerList } from '@orvane/contracts';
import { Hint, Section, SectionCards } from '@orvane/ui-kit';
import { shortDateText } from '../../words/date-texts.ts';
import { needsUpdate } from './lab-computers.ts';

const UPDATES_HINT =
  'New parts of the app are switched on for your lab by support once all its computers are updated. There is nothing to do here but keep the computers updated.';

/** Shows which version the lab's computers need, and which new features are turned on. Nothing can be changed here. */
export function AppUpdates({ data, timeZone }: { data: LabComputerList; timeZone: string }) {
  // The response may leave out `features`. The default treats that like an empty list, so the
  // length checks and `map` need no further test.
  const { labComputers, minAppVersion, features = [] } = data;
  // Uses the same `needsUpdate` rule as the “Update needed” pill in the table, so this count
  // agrees with the marked rows.
  const behind = labComputers.filter(computer => needsUpdate(computer, minAppVersion)).length;
  if (!minAppVersion && features.length === 0) return null;
  return (
    <SectionCards>
      <Section title="App updates" hint={<Hint label="app updates">{UPDATES_HINT}</Hint>}>
        {minAppVersion && (
          <p>
            Every computer needs version {minAppVersion} or newer.
            {behind > 0 && (
              <span className="text-late">
                {behind === 1
                  ? ' 1 computer needs updating: it stops syncing until then.'
                  : ` ${behind} computers need updating: they stop syncing until then.`}
              </span>
            )}
          </p>
        )}
        {features.length > 0 && (
          <p>
            New in this lab:{' '}
            {features.map(({ label, switchedOnAt }) => `${label}, since ${shortDateText(switchedOnAt, timeZone)}`).join('; ')}.
          </p>
        )}
      </Section>
    </SectionCards>
  );
}

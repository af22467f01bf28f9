/*
 * Displays the small read-only marks: pills, money amounts, count badges, facts, figure tiles and
 * status lamps. There is no state; each specimen is a fixed set of values picked to show ordinary
 * and borderline cases side by side.
 */
import { Amount, CountBadge, Fact, Facts, Pill, type PillTone, StatTile, StatusLamp } from '../../src/index.ts';
import { rupees } from '../lab-data.ts';
import { Specimen } from '../specimen.tsx';

/**
 * The type checks that each entry is a valid tone, but not that the list is complete, so a tone
 * added to PillTone must be added here by hand.
 */
const TONES: PillTone[] = ['late', 'critical', 'soon', 'ok', 'info', 'neutral'];

/**
 * Values were chosen for their edges, so keep them when editing. Amounts cover positive, negative
 * and zero, with and without signed, and struck at 100 and at 0. Badges go from 99 to 100, where a
 * third digit appears. Facts set an empty string and null beside the number 0, which is falsy too
 * but is a real count.
 */
export function Marks() {
  return (
    <>
      <Specimen name="Pills">
        {TONES.map(tone => (
          <Pill key={tone} tone={tone}>
            {tone}
          </Pill>
        ))}
      </Specimen>
      <Specimen name="Amounts" className="grid w-48 justify-items-end gap-1 rounded-sheet border bg-paper p-3">
        <Amount paise={12345600} format={rupees} />
        <Amount paise={-25000} format={rupees} />
        <Amount paise={25000} format={rupees} signed />
        <Amount paise={-25000} format={rupees} signed />
        <Amount paise={0} format={rupees} signed />
        <Amount paise={100} format={rupees} signed struck />
        <Amount paise={0} format={rupees} signed struck />
      </Specimen>
      <Specimen name="Count badges">
        {[1, 12, 99, 100].map(count => (
          <CountBadge key={count} count={count} />
        ))}
      </Specimen>
      <Specimen name="Facts" className="max-w-xl rounded-sheet border bg-paper p-4">
        <Facts label="Client">
          <Fact label="Phone" value="98470 12345" />
          <Fact label="Address" value={'12 Marine Drive\nKochi 682031'} />
          <Fact label="Email" value="" />
          <Fact label="Tax number" value={null} />
          <Fact label="Open invoices" value={0} />
        </Facts>
      </Specimen>
      <Specimen name="Figures" className="grid grid-cols-4 gap-3">
        <StatTile label="Samples to collect" value={12} detail="3 of them late" tone="late" onOpen={() => {}} />
        <StatTile label="Collected today" value="₹48,250.00" tone="ok" detail="" onOpen={() => {}} />
        <StatTile label="Refused" value={2} tone="warn" />
        <StatTile label="Reports ready" value={118} detail="since this morning" />
      </Specimen>
      <Specimen name="Lamps">
        {(['idle', 'ok', 'warn'] as const).map(tone => (
          <span key={tone} className="inline-flex items-center gap-2">
            <StatusLamp tone={tone} />
            <StatusLamp tone={tone} size="sm" /> {tone}
          </span>
        ))}
      </Specimen>
    </>
  );
}

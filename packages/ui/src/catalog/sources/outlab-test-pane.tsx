/*
 * Renders the detail view of one test as a summary card and a table of the outside labs in
 * `sources`, with the caller's `children` below. Amounts arrive in paise and pass through
 * `formatRupees` or `signed` on the way to the screen. An unknown price, cost, day or profit is
 * null and gets its own text or a dash, so it can't be mistaken for zero. The table keeps the
 * order of `sources` and doesn't sort by profit.
 */
import { classes, DetailPane, Pill, RecordCard, Section, SectionCards, Table, Td, Th } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { formatRupees } from '../../words/money-text.ts';
import { formatDay } from '../../words/time-text.ts';
import { type OutlabTest, profitOf, signed } from './outlab-tests.ts';

/** Shows one test, and the outside labs that can run it. */
export function OpenTest({ test, children }: { test: OutlabTest; children: ReactNode }) {
  // A null `pricePaise` also makes each profit in the table null, because `profitOf` needs both
  // the price and the cost.
  const { testName, shortCode, pricePaise, sources } = test;
  return (
    <DetailPane
      title={testName}
      card={
        <RecordCard
          label="Outlab test card"
          title={testName}
          aside={shortCode}
          line={pricePaise === null ? 'No price set' : `The lab charges ${formatRupees(pricePaise)}`}
          facts={[
            { label: 'Outlabs', value: sources.length },
            { label: 'Runs at', value: sources.find(({ isDefault }) => isDefault)?.outlab ?? 'Not by default' },
          ]}
        />
      }
    >
      <SectionCards>
        <Section title="Outlabs that run it">
          <Table aria-label="Outlabs that run it">
            <thead>
              <tr>
                <Th className="text-start">Outlab</Th>
                <Th className="text-end">They charge</Th>
                <Th className="text-start">Since</Th>
                <Th className="text-end">We keep</Th>
              </tr>
            </thead>
            <tbody>
              {sources.map(source => {
                const profit = profitOf(test, source);
                // Null is ruled out first, so a row with an unknown profit isn't marked. Breaking
                // even isn't a loss either. With a price of 40,000 paise and a cost of 45,000, the
                // profit is -5,000, so the row is tinted and shows −₹50.
                const loses = profit !== null && profit < 0;
                return (
                  <tr key={source.vendorId} className={classes(loses && 'bg-warn-tint')}>
                    <Td>
                      <span className="flex flex-wrap items-baseline gap-x-2">
                        <span className="wrap-anywhere">{source.outlab}</span>
                        {source.isDefault && <Pill tone="info">Default</Pill>}
                      </span>
                    </Td>
                    <Td end nowrap className="font-mono tabular-nums">
                      {source.costPaise === null ? '—' : formatRupees(source.costPaise)}
                    </Td>
                    <Td nowrap>{source.fromDay === null ? '—' : formatDay(source.fromDay)}</Td>
                    <Td end nowrap className={classes('font-mono tabular-nums', loses && 'font-semibold text-warn')}>
                      {profit === null ? '—' : signed(profit)}
                    </Td>
                  </tr>
                );
              })}
            </tbody>
          </Table>
          <p className="mt-2 text-small text-muted">A test costs the rate in force on its invoice’s day.</p>
        </Section>
      </SectionCards>
      {children}
    </DetailPane>
  );
}

// Home counts today's cash counts that differ, at all counters; here each leads to its drawer.
import type { CashLedger, CashMismatch } from '@orvane/contracts';
import { Button, Notice } from '@orvane/ui-kit';
import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { verdict } from './ledger-text.ts';

export type MismatchReads = Pick<Bridge, 'cashMismatches'>;

type Props = {
  api: MismatchReads;
  today: string;
  counters: CashLedger['counters'];
  /** A change reads them again. */
  version: number;
  onOpen: (drawer: string) => void;
};

export function TodayMismatches({ api, today, counters, version, onOpen }: Props) {
  const [mismatches, setMismatches] = useState<readonly CashMismatch[]>([]);
  useEffect(() => {
    let isAsked = true;
    // Without a connection the ledger beside them says so.
    api.cashMismatches({ from: today, to: today }).then(
      read => isAsked && setMismatches(read),
      () => isAsked && setMismatches([]),
    );
    return () => {
      isAsked = false;
    };
  }, [api, today, version]);
  if (mismatches.length === 0) return null;
  return (
    <Notice>
      <span className="flex flex-wrap items-center gap-x-3">
        Today’s counts that differ:
        {mismatches.map(({ id, labComputerInvoiceCode: code, countedPaise, expectedPaise }) => {
          const counter = counters.find(one => one.code === code);
          const words = `Drawer ${code}, ${verdict(countedPaise - expectedPaise)}`;
          return counter ? (
            <Button key={id} variant="text" size="xs" onClick={() => onOpen(counter.id)}>
              {words}
            </Button>
          ) : (
            <span key={id}>{words}</span>
          );
        })}
      </span>
    </Notice>
  );
}

import type { FinanceContext } from '../store/index.ts';
import { countCash, drawerLedgerHere, drawerNow, isCounterComputer, removeCash } from './cash-drawer.ts';
import { correctEntry, entriesForDay, recordEntry } from './day-book.ts';
import type { FinanceDeps } from './office-rules.ts';
import { statementHere, statementLab } from './statements.ts';
import { recordVendorInvoice, setVendorOpeningBalance } from './vendor-charges.ts';
import { voidEntry } from './voids.ts';

/** All use cases for the lab's finances and its cash drawers, with `deps` already passed in. */
export function financeUseCases(deps: FinanceDeps) {
  const bound =
    <Input extends unknown[], Answer>(useCase: (deps: FinanceDeps, ctx: FinanceContext, ...input: Input) => Answer) =>
    (ctx: FinanceContext, ...input: Input): Answer =>
      useCase(deps, ctx, ...input);
  return {
    recordEntry: bound(recordEntry),
    voidEntry: bound(voidEntry),
    correctEntry: bound(correctEntry),
    entriesForDay: bound(entriesForDay),
    drawerNow: bound(drawerNow),
    drawerLedgerHere: bound(drawerLedgerHere),
    isCounterComputer: bound(isCounterComputer),
    countCash: bound(countCash),
    removeCash: bound(removeCash),
    recordVendorInvoice: bound(recordVendorInvoice),
    setVendorOpeningBalance: bound(setVendorOpeningBalance),
    statementHere: bound(statementHere),
    statementLab: bound(statementLab),
  };
}

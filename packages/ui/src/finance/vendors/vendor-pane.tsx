import type { SavedVendorCategory, VendorBalance } from '@orvane/contracts';
import { DetailPane, PillTabs, RowMenu } from '@orvane/ui-kit';
import type { Bridge } from '../../../../../src/shared/index.ts';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useFocusWithin } from '../../keys/use-focus-within.ts';
import type { DayRange } from '../report-days.ts';
import type { VendorLine } from './ledger-rows.ts';
import { VendorOutlabStatementView } from './outlab-statement.tsx';
import { VendorOutlabTestsPanel } from './outlab-tests.tsx';
import { VendorCard } from './vendor-card.tsx';
import { VendorForm, type VendorFormProps } from './vendor-form.tsx';
import { VendorLedger, type VendorLedgerProps } from './vendor-ledger.tsx';
import { isOutlab } from './vendor-list.ts';

export const VENDOR_TABS = ['Ledger', 'Statement', 'Outlab tests', 'Details'] as const;
export type VendorTabName = (typeof VENDOR_TABS)[number];

function tabsFor(vendor: VendorBalance, seesCosts: boolean): VendorTabName[] {
  const isShown = { Ledger: true, Statement: isOutlab(vendor) && seesCosts, 'Outlab tests': isOutlab(vendor), Details: true };
  return VENDOR_TABS.filter(tab => isShown[tab]);
}

type VendorPaneProps = {
  api: Bridge;
  shell: ShellLink;
  vendor: VendorBalance;
  vendorCategories: readonly SavedVendorCategory[];
  /** With changes off, none of these holds. */
  may: { record: boolean; open: boolean; edit: boolean };
  /** The person may set opening balances, once changes are on. */
  offersOpening: boolean;
  seesCosts: boolean;
  /** The view last chosen, which this vendor may not have. */
  tab: VendorTabName;
  onTab: (tab: VendorTabName) => void;
  hasTyping: boolean;
  /** Another number begins the details anew. */
  formRound: number;
  form: Pick<VendorFormProps, 'onSaved' | 'onDraft' | 'onFailure'>;
  ledger: Pick<VendorLedgerProps, 'range' | 'picker' | 'today' | 'version'>;
  timeZone: string;
  /** The days that its statement was asked to open on. */
  statementDays: DayRange | undefined;
  onOpenStatement: (from: string, to: string) => void;
  onOpening: () => void;
  onVoid: (line: VendorLine) => void;
  onRetire: (retired: boolean) => void;
  /** Someone began to work here. */
  onTouch: () => void;
};

/** The open vendor. It serves one vendor: give it the vendor's id as its key. */
export function VendorPane(props: VendorPaneProps) {
  const { api, shell, vendor, may, seesCosts, ledger, timeZone, statementDays, hasTyping, onRetire } = props;
  const { name, retired = false } = vendor;
  const tabs = tabsFor(vendor, seesCosts);
  const tab = tabs.includes(props.tab) ? props.tab : 'Ledger';
  const kept = useFocusWithin(tab);
  const items = [
    ...(props.offersOpening ? [{ label: 'Opening balance', disabled: !may.open || retired, onSelect: props.onOpening }] : []),
    ...(may.edit
      ? [
          retired
            ? { label: 'Restore', onSelect: () => onRetire(false) }
            : { label: 'Retire', danger: true, onSelect: () => onRetire(true) },
        ]
      : []),
  ];
  return (
    <div {...kept} className="h-full" onPointerDownCapture={props.onTouch} onKeyDownCapture={props.onTouch}>
      <DetailPane
        title={name}
        card={<VendorCard vendor={vendor} actions={items.length > 0 && <RowMenu label={`More for ${name}`} items={items} />} />}
      >
        <div className="flex flex-1 flex-col gap-4">
          <PillTabs
            label="Vendor views"
            look="underline"
            tabs={tabs}
            active={tab}
            onChange={props.onTab}
            marked={hasTyping ? ['Details'] : []}
          />
          {tab === 'Ledger' && (
            <VendorLedger
              {...ledger}
              api={api}
              vendor={vendor}
              canRecord={may.record}
              canOpen={may.open}
              onVoid={props.onVoid}
              onReadProblem={shell.reportReadProblem}
              onOpenStatement={tabs.includes('Statement') ? props.onOpenStatement : undefined}
            />
          )}
          {tab === 'Statement' && (
            <VendorOutlabStatementView
              key={statementDays && `${statementDays.from} ${statementDays.to}`}
              api={api}
              outlab={vendor}
              today={ledger.today}
              timeZone={timeZone}
              start={statementDays}
              shell={shell}
            />
          )}
          {tab === 'Outlab tests' && <VendorOutlabTestsPanel api={api} vendor={vendor} onReadProblem={shell.reportReadProblem} />}
          {tab === 'Details' && (
            <VendorForm
              key={props.formRound}
              {...props.form}
              api={api}
              row={vendor}
              categories={props.vendorCategories}
              canChange={may.edit}
              onCancel={() => {}}
            />
          )}
        </div>
      </DetailPane>
    </div>
  );
}

import type { VendorBalance } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { DetailPane, PillTabs, RowMenu } from '@orvane/ui-kit';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import type { DayRange } from '../report-days.ts';
import type { VendorLine } from './ledger-rows.ts';
import { VendorOutlabStatementView } from './outlab-statement.tsx';
import { VendorOutlabTestsPanel } from './outlab-tests.tsx';
import { RetiredOutlabWarning } from './retired-outlab-warning.tsx';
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
  /** The open vendor, or null for a new one. */
  vendor: VendorBalance | null;
  form: Omit<VendorFormProps, 'row'>;
  /** Changing this number resets the details form. */
  formRound: number;
  hasTyping: boolean;
  /** Whether the user may record invoices and set opening balances. Both are false while changes are disabled. */
  may: { record: boolean; open: boolean };
  /** Whether the user has the right to set opening balances, even if changes are disabled at the moment. */
  offersOpening: boolean;
  seesCosts: boolean;
  /** The tab that was selected last. If the open vendor doesn't have this tab, the ledger is shown. */
  tab: VendorTabName;
  onTab: (tab: VendorTabName) => void;
  ledger: Pick<VendorLedgerProps, 'range' | 'picker' | 'today' | 'version' | 'onBehind'>;
  timeZone: string;
  /** The period for which the user opened the statement. */
  statementDays: DayRange | undefined;
  onOpenStatement: (from: string, to: string) => void;
  onOpening: (vendor: VendorBalance) => void;
  onVoid: (vendor: VendorBalance, line: VendorLine) => void;
  onSwitch: (active: boolean) => void;
  /** Called when the user clicks or presses a key in the pane of a saved vendor. */
  onTouch: () => void;
};

/**
 * The open vendor with its tabs, or the form for a new vendor. Use a different React key for each vendor, so that the state
 * resets.
 */
export function VendorPane(props: VendorPaneProps) {
  const { vendor, form } = props;
  const tabs = vendor ? tabsFor(vendor, props.seesCosts) : [];
  const tab = tabs.includes(props.tab) ? props.tab : 'Ledger';
  const kept = useFocusKeepingProps(tab);
  const heading = vendor
    ? { title: vendor.name, card: <VendorCard vendor={vendor} actions={<VendorMenu {...props} vendor={vendor} />} /> }
    : { title: 'New vendor', facts: 'Not saved yet' };
  const onTouch = vendor ? props.onTouch : undefined;
  return (
    <div {...kept} className="h-full" onPointerDownCapture={onTouch} onKeyDownCapture={onTouch}>
      <DetailPane {...heading}>
        <div className="flex flex-1 flex-col gap-4">
          {vendor && (
            <PillTabs
              label="Vendor views"
              look="underline"
              tabs={tabs}
              active={tab}
              onChange={props.onTab}
              marked={props.hasTyping ? ['Details'] : []}
            />
          )}
          {vendor?.retired && isOutlab(vendor) && tab !== 'Details' && (
            <RetiredOutlabWarning api={props.api} outlabId={vendor.id} />
          )}
          {vendor && <Account {...props} vendor={vendor} tabs={tabs} tab={tab} />}
          {(!vendor || tab === 'Details') && <VendorForm key={props.formRound} {...form} row={vendor} />}
        </div>
      </DetailPane>
    </div>
  );
}

type OpenVendorProps = VendorPaneProps & { vendor: VendorBalance };

function VendorMenu({ vendor, form, may, offersOpening, onOpening, onSwitch }: OpenVendorProps) {
  const { name, retired = false } = vendor;
  const items = [
    ...(offersOpening ? [{ label: 'Opening balance', disabled: !may.open || retired, onSelect: () => onOpening(vendor) }] : []),
    ...(form.canChange
      ? [
          retired
            ? { label: 'Restore', onSelect: () => onSwitch(true) }
            : { label: 'Retire', danger: true, onSelect: () => onSwitch(false) },
        ]
      : []),
  ];
  return items.length > 0 && <RowMenu label={`More for ${name}`} items={items} />;
}

function Account({ api, shell, vendor, may, tabs, tab, ...props }: OpenVendorProps & { tabs: VendorTabName[] }) {
  const { ledger, timeZone, statementDays } = props;
  switch (tab) {
    case 'Ledger':
      return (
        <VendorLedger
          {...ledger}
          api={api}
          vendor={vendor}
          canRecord={may.record}
          canOpen={may.open}
          onVoid={line => props.onVoid(vendor, line)}
          onReadProblem={shell.reportReadProblem}
          onOpenStatement={tabs.includes('Statement') ? props.onOpenStatement : undefined}
        />
      );
    case 'Statement':
      return (
        <VendorOutlabStatementView
          key={statementDays && `${statementDays.from} ${statementDays.to}`}
          api={api}
          outlab={vendor}
          today={ledger.today}
          timeZone={timeZone}
          start={statementDays}
          shell={shell}
        />
      );
    case 'Outlab tests':
      return <VendorOutlabTestsPanel api={api} vendor={vendor} onReadProblem={shell.reportReadProblem} />;
    case 'Details':
      return null;
  }
}

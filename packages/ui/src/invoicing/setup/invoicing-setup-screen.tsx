/*
 * Shows one page of the invoicing setup, chosen by `part`. A single read of the setup feeds every
 * panel on the page, and the panels get their rows through `rowsOf`, which picks one list out of
 * that setup. A save in a panel calls `reload`, so the other panels get the new data too. Doctors
 * take a separate path, because their page is a list with a form and not a set of panels.
 */
import type { InvoicingSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Page } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { ReadState } from '../../records/read-state.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { CategoriesPanel } from './categories-panel.tsx';
import { ChannelsList } from './channels-list.tsx';
import { InvoiceDiscountReasonsList, PaymentModesList } from './coded-lists.tsx';
import { DoctorsPart } from './doctors-part.tsx';
import { ListPanel, type PanelTitle } from './list-panel.tsx';
import type { ListSettings, PanelSettings } from './setup-columns.tsx';
import { SETUP_PROBLEMS } from './setup-problems.ts';
import { TagsList } from './tags-list.tsx';
import { TaxRate } from './tax-rate.tsx';
import { VendorCategoriesPanel } from './vendor-categories-panel.tsx';

const PART_TITLE = {
  channels: 'Channels',
  doctors: 'Doctors',
  charges: 'Charges and payment',
  'expense-categories': 'Expense categories',
  'income-categories': 'Income categories',
  'vendor-categories': 'Vendor categories',
};

/**
 * Derived from the titles, so a new part needs a title first. The type of `PARTS` then demands an
 * entry for its panels as well.
 */
export type InvoicingSetupPart = keyof typeof PART_TITLE;

/** The lists on each page of the setup. The page for doctors is missing, because it has a different layout. */
const PARTS: Record<Exclude<InvoicingSetupPart, 'doctors'>, readonly PanelTitle[]> = {
  channels: ['Channels'],
  charges: ['Payment modes', 'Tax rate', 'Discount reasons', 'Tags'],
  'expense-categories': ['Expense categories'],
  'income-categories': ['Income categories'],
  'vendor-categories': ['Vendor categories'],
};

type PanelLinks = PanelSettings & { api: Bridge };
/**
 * Generic in the row, so each panel gets rows of the type that its own `pick` returns.
 */
type RowsOf = <Row>(pick: (setup: InvoicingSetup) => readonly Row[]) => Pick<ListSettings<Row>, 'rows' | 'readRows'>;

/**
 * The tax rate is a single value, so its panel gets the whole setup in place of rows, and no
 * `onDraft`. The panels for expense and income categories get the same rows and differ in `kind`.
 */
const PANELS: Record<PanelTitle, (list: PanelLinks, rowsOf: RowsOf, setup: InvoicingSetup) => ReactNode> = {
  Channels: (list, rowsOf) => <ChannelsList {...list} {...rowsOf(setup => setup.patientInvoiceChannels)} />,
  'Payment modes': (list, rowsOf) => <PaymentModesList {...list} {...rowsOf(setup => setup.paymentModes)} />,
  'Tax rate': ({ onDraft: _, ...list }, __, setup) => <TaxRate {...list} setup={setup} />,
  'Discount reasons': (list, rowsOf) => (
    <InvoiceDiscountReasonsList {...list} {...rowsOf(setup => setup.patientInvoiceDiscountReasons)} />
  ),
  Tags: (list, rowsOf) => <TagsList {...list} {...rowsOf(setup => setup.tags)} />,
  'Expense categories': (list, rowsOf) => <CategoriesPanel {...list} kind="expense" {...rowsOf(entryCategories)} />,
  'Income categories': (list, rowsOf) => <CategoriesPanel {...list} kind="income" {...rowsOf(entryCategories)} />,
  'Vendor categories': (list, rowsOf, setup) => (
    <VendorCategoriesPanel
      {...list}
      {...rowsOf(({ vendorCategories = [] }) => vendorCategories)}
      voucherEntryCategories={entryCategories(setup)}
    />
  ),
};

/**
 * May stand below `PANELS`, because the functions there run only when a page is rendered. A setup
 * without these categories counts as having none.
 */
const entryCategories = ({ voucherEntryCategories = [] }: InvoicingSetup) => voucherEntryCategories;

export type InvoicingSetupScreenProps = {
  api: Bridge;
  part: InvoicingSetupPart;
  loggedInOffline: boolean;
  shell: ShellLink;
  /** Null if the user may not see the history of changes to doctors. */
  audit?: Pick<Bridge, 'listAudit'> | null;
};

/** One page of the invoicing setup, such as channels or payment modes. The data is stored on the lab's server. */
export function InvoicingSetupScreen({ api, part, loggedInOffline, shell, audit = null }: InvoicingSetupScreenProps) {
  // The method is passed without its object, so it can't rely on `this`. The hook runs before the
  // branch for doctors, since React needs the same hooks on every render.
  const read = useAdminData(shell, loggedInOffline, api.getInvoicingSetup, SETUP_PROBLEMS);
  const { data, canChange, reload, noteFailure } = read;
  const title = PART_TITLE[part];
  if (part === 'doctors') {
    return (
      <Page title={title}>
        <ServerList read={read} loggedInOffline={loggedInOffline} what={title}>
          <DoctorsPart api={api} read={read} shell={shell} seesHistory={audit !== null} />
        </ServerList>
      </Page>
    );
  }
  // The branch above has returned for doctors, so TypeScript accepts `part` as a key of `PARTS`.
  const titles = PARTS[part];
  // Shared by all panels of the page. A failure noted by one panel can therefore turn off changes
  // in the others through `canChange`.
  const list = { api, canChange, onSaved: reload, onFailure: noteFailure, onDraft: shell.reportDraft };
  const rowsOf: RowsOf = pick => ({
    rows: data ? pick(data) : [],
    // Asks the server again and leaves the data on the page as it is. Lists use it before saving,
    // for example to find a code that another computer has just added.
    readRows: async () => pick(await api.getInvoicingSetup()),
  });
  // The panels depend on `data` alone, so they can stay on the page below a message about a failed
  // read.
  return (
    <Page title={title}>
      <div className="grid gap-3">
        <ReadState read={read} loggedInOffline={loggedInOffline} what={title} />
        {data && (
          <div className={titles.length > 1 ? 'gap-3 xl:columns-2' : 'max-w-240'}>
            {titles.map(panel => (
              <ListPanel key={panel} title={panel}>
                {PANELS[panel](list, rowsOf, data)}
              </ListPanel>
            ))}
          </div>
        )}
      </div>
    </Page>
  );
}

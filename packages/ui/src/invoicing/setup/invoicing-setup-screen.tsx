import type { InvoicingSetup } from '@orvane/contracts';
import { Page } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import type { ShellLink } from '../../common/shell-link.ts';
import { ChangesOff } from '../../records/changes-off.tsx';
import { LoadProblem } from '../../records/load-problem.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { CategoriesPanel } from './categories-panel.tsx';
import { ChannelsList } from './channels-list.tsx';

import { InvoiceDiscountReasonsList, PaymentModesList } from './coded-lists.tsx';
import { DoctorsPart } from './doctors-part.tsx';
import { ListPanel, type PanelTitle } from './list-panel.tsx';

import type { ListSettings } from './setup-columns.tsx';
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

export type InvoicingSetupPart = keyof typeof PART_TITLE;

/** The doctors fill their page with a list of their own. */
const PARTS: Record<Exclude<InvoicingSetupPart, 'doctors'>, readonly PanelTitle[]> = {
  channels: ['Channels'],
  charges: ['Payment modes', 'Tax rate', 'Discount reasons', 'Tags'],
  'expense-categories': ['Expense categories'],
  'income-categories': ['Income categories'],
  'vendor-categories': ['Vendor categories'],
};

type PanelLinks = ListSettings & { api: Bridge };

const PANELS: Record<PanelTitle, (setup: InvoicingSetup, list: PanelLinks) => ReactNode> = {
  Channels: (setup, list) => <ChannelsList {...list} rows={setup.patientInvoiceChannels} />,
  'Payment modes': (setup, list) => <PaymentModesList {...list} rows={setup.paymentModes} />,
  'Tax rate': (setup, { onDraft: _, ...list }) => <TaxRate {...list} setup={setup} />,
  'Discount reasons': (setup, list) => <InvoiceDiscountReasonsList {...list} rows={setup.patientInvoiceDiscountReasons} />,
  Tags: (setup, list) => <TagsList {...list} rows={setup.tags} />,
  'Expense categories': (setup, list) => <CategoriesPanel {...list} kind="expense" rows={setup.voucherEntryCategories ?? []} />,
  'Income categories': (setup, list) => <CategoriesPanel {...list} kind="income" rows={setup.voucherEntryCategories ?? []} />,
  'Vendor categories': (setup, list) => (
    <VendorCategoriesPanel
      {...list}
      rows={setup.vendorCategories ?? []}
      voucherEntryCategories={setup.voucherEntryCategories ?? []}
    />
  ),
};

export type InvoicingSetupScreenProps = {
  api: Bridge;
  part: InvoicingSetupPart;
  loggedInOffline: boolean;
  shell: ShellLink;
  /** Reads who changed a doctor, for people who may see it. */
  audit?: Pick<Bridge, 'listAudit'> | null;
};

/** One part of what invoices and money entries draw on, as the lab's server holds it. */
export function InvoicingSetupScreen({ api, part, loggedInOffline, shell, audit = null }: InvoicingSetupScreenProps) {
  const read = useAdminData(shell, loggedInOffline, api.getInvoicingSetup, SETUP_PROBLEMS);
  const { data, problem, canChange, changesOff, reload, noteFailure } = read;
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
  const titles = PARTS[part];
  const list = { api, canChange, onSaved: reload, onFailure: noteFailure, onDraft: shell.reportDraft };
  return (
    <Page title={title}>
      <div className="grid gap-3">
        <ChangesOff cause={changesOff} what={title} onRetry={reload} />
        <LoadProblem problem={problem} onRetry={reload} />
        {data && (
          <div className={titles.length > 1 ? 'gap-3 xl:columns-2' : 'max-w-240'}>
            {titles.map(panel => (
              <ListPanel key={panel} title={panel}>
                {PANELS[panel](data, list)}
              </ListPanel>
            ))}
          </div>
        )}
      </div>
    </Page>
  );
}

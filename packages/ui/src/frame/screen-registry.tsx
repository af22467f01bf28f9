// Creates every page of the application with its props.
import type { SessionState, SessionUser } from '@orvane/contracts';
import { hasPermission, type Permission, seesTestCosts } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import type { ReactNode } from 'react';
import { CounterSummary } from '../front-desk/counter-summary.tsx';
import type { InvoicingSetupPart } from '../invoicing/setup/invoicing-setup-screen.tsx';
import type { WorklistView } from '../laboratory/worklist/worklist-views.ts';
import { isAway, shownWhere } from '../menu/away.ts';
import { makesInvoices, type ScreenId } from '../menu/screen-table.ts';
import type { CounterLink, OpenTarget, ShellLink } from '../menu/shell-link.ts';
import { lazyScreen } from './lazy-screen.tsx';

/**
 * Renders a page, and opens `target` on it if given. Call it as a function, not as a component: it is created again whenever the
 * session changes, and a new component would reset the open page.
 */
export type DrawScreen = (shell: ShellLink | CounterLink, target?: OpenTarget) => ReactNode;

export type Screens = Readonly<Partial<Record<ScreenId, DrawScreen>>>;

/** The logged-in user, and the lab that they are working at. */
export interface Session {
  api: Bridge;
  user: SessionUser;
  /**
   * Whether the user was offline when they logged in or unlocked the computer. This value stays the same if the server later ends
   * an online login. If it changed, some pages would close and lose unsaved text.
   */
  loggedInOffline: boolean;
  state: SessionState;
  manualRelease: boolean;
  readSessionAgain: () => Promise<unknown>;
}

/** Returns the session together with values and functions that many pages need. */
function workOf(session: Session) {
  const { api, user, state, readSessionAgain } = session;
  const { staffId, permissions } = user;
  const may = (permission: Permission) => hasPermission(permissions, permission);
  return {
    ...session,
    staffId,
    permissions,
    may,
    away: isAway(state),
    isOn: (feature: string) => state.labFeatures.includes(feature),
    seesCosts: seesTestCosts(permissions),
    /** The API for a record's history, or null if the user may not see it. */
    audit: may('audit-log.view') ? api : null,
    /**
     * Called after the company has created a lab. Selecting the current lab again makes the server return the new list of labs.
     */
    async onLabsChanged() {
      if (state.actingLabId) await api.pickLab(state.actingLabId).catch(() => {});
      await readSessionAgain();
    },
  };
}

// The code of each page below is loaded from a separate file. The pages are grouped as in the menu.

// Menu group: Home
const HomeScreen = lazyScreen(async () => (await import('../overview/home-screen.tsx')).HomeScreen);
const FlagsScreen = lazyScreen(async () => (await import('../flags/flags-screen.tsx')).FlagsScreen);

// Menu group: Front desk
const InvoicesScreen = lazyScreen(async () => (await import('../front-desk/invoices-screen.tsx')).InvoicesScreen);
const HandoverScreen = lazyScreen(async () => (await import('../front-desk/handover-screen.tsx')).HandoverScreen);
const PatientsScreen = lazyScreen(async () => (await import('../front-desk/patients/patients-screen.tsx')).PatientsScreen);

// Menu group: Bench
const WorklistScreen = lazyScreen(async () => (await import('../laboratory/worklist/worklist-screen.tsx')).WorklistScreen);
const ByRunScreen = lazyScreen(async () => (await import('../laboratory/runs/by-run-screen.tsx')).ByRunScreen);

// Menu group: Approve
const LabApprovalsScreen = lazyScreen(
  async () => (await import('../laboratory/approvals/approvals-screen.tsx')).LabApprovalsScreen,
);
const ApprovalsScreen = lazyScreen(
  async () => (await import('../invoicing/discount-approvals/approvals-screen.tsx')).ApprovalsScreen,
);

// Menu group: Finance
const DayBookScreen = lazyScreen(async () => (await import('../finance/day-book/day-book-screen.tsx')).DayBookScreen);
const VendorsScreen = lazyScreen(async () => (await import('../finance/vendors/vendors-screen.tsx')).VendorsScreen);
const ClientsScreen = lazyScreen(async () => (await import('../invoicing/clients/clients-screen.tsx')).ClientsScreen);
const CashDrawerCountScreen = lazyScreen(
  async () => (await import('../finance/cash/cash-drawer-count-screen.tsx')).CashDrawerCountScreen,
);
const ReportsScreen = lazyScreen(async () => (await import('../finance/reports/reports-screen.tsx')).ReportsScreen);

// Menu group: Setup
const EquipmentScreen = lazyScreen(async () => (await import('../catalog/sources/equipment-screen.tsx')).EquipmentScreen);
const OutlabRatesScreen = lazyScreen(async () => (await import('../catalog/sources/outlab-rates-screen.tsx')).OutlabRatesScreen);
const PackagesScreen = lazyScreen(async () => (await import('../catalog/packages/packages-screen.tsx')).PackagesScreen);
const TestsScreen = lazyScreen(async () => (await import('../catalog/tests/tests-screen.tsx')).TestsScreen);
const InvoicingSetupScreen = lazyScreen(
  async () => (await import('../invoicing/setup/invoicing-setup-screen.tsx')).InvoicingSetupScreen,
);
const LetterheadsScreen = lazyScreen(async () => (await import('../letterhead/letterheads-screen.tsx')).LetterheadsScreen);
const ReportLetterheadScreen = lazyScreen(
  async () => (await import('../letterhead/plain/letterhead-screen.tsx')).ReportLetterheadScreen,
);
const PatientInvoiceReportSignatoriesScreen = lazyScreen(
  async () => (await import('../laboratory/signatories/signatories-screen.tsx')).PatientInvoiceReportSignatoriesScreen,
);
const StaffScreen = lazyScreen(async () => (await import('../admin/staff/staff-screen.tsx')).StaffScreen);
const StaffRolesScreen = lazyScreen(async () => (await import('../admin/roles/staff-roles-screen.tsx')).StaffRolesScreen);
const WhoCanScreen = lazyScreen(async () => (await import('../admin/roles/who-can-screen.tsx')).WhoCanScreen);
const LabComputersScreen = lazyScreen(
  async () => (await import('../admin/computers/lab-computers-screen.tsx')).LabComputersScreen,
);
const SettingsScreen = lazyScreen(async () => (await import('../admin/settings/settings-screen.tsx')).SettingsScreen);
const CompanyScreen = lazyScreen(async () => (await import('../admin/company/company-screen.tsx')).CompanyScreen);
const AuditScreen = lazyScreen(async () => (await import('../audit/audit-screen.tsx')).AuditScreen);
const ReadinessScreen = lazyScreen(async () => (await import('../admin/readiness-screen.tsx')).ReadinessScreen);

/** Creates the pages, most of them without checking permissions. The menu decides which pages the user may open. */
export function createScreens(session: Session): Screens {
  const at = workOf(session);
  /** Props for pages whose records come from the server. */
  const server = { api: at.api, loggedInOffline: at.loggedInOffline };
  const worklist = (shell: ShellLink, view: WorklistView, openTestId?: string) => (
    <WorklistScreen
      key={view}
      api={at.api}
      permissions={at.permissions}
      staffId={at.staffId}
      shell={shell}
      view={view}
      openTestId={openTestId}
    />
  );
  const invoicingSetup = (shell: ShellLink, part: InvoicingSetupPart) => (
    <InvoicingSetupScreen key={part} {...server} part={part} shell={shell} audit={part === 'doctors' ? at.audit : null} />
  );
  const screens = {
    // Menu group: Home
    home: shell => (
      <HomeScreen {...server} permissions={at.permissions} staffId={at.staffId} manualRelease={at.manualRelease} shell={shell} />
    ),
    flags: shell => (
      <FlagsScreen
        {...server}
        away={at.away}
        permissions={at.permissions}
        canApplyMine={at.may('patients.write')}
        shell={shell}
      />
    ),
    // Menu group: Front desk
    invoices: (shell, target) => (
      <InvoicesScreen
        api={at.api}
        permissions={at.permissions}
        staffId={at.staffId}
        shell={shell}
        openPatientInvoice={target?.kind === 'patient-invoice' ? target : undefined}
        documents={at.may('patient-invoice-reports.print') || at.may('patient-invoices.manage') ? at.api : undefined}
        summary={
          at.may('cash-drawers.count') || at.may('finance-reports.view')
            ? day => <CounterSummary api={at.api} shell={shell} day={day} labWide={at.may('finance-reports.view')} />
            : undefined
        }
      />
    ),
    'report-handover': shell => <HandoverScreen api={at.api} permissions={at.permissions} staffId={at.staffId} shell={shell} />,
    patients: (shell, target) => (
      <PatientsScreen
        api={at.api}
        permissions={at.permissions}
        canWrite={at.may('patients.write')}
        canInvoice={makesInvoices(at.permissions)}
        work={{ api: at.api, staffId: at.staffId }}
        shell={shell}
        startsNew={target?.kind === 'new-patient'}
        {...(target?.kind === 'patient' && { openPatientId: target.id, openPatientName: target.name })}
      />
    ),
    // Menu group: Bench
    worklist: (shell, target) => worklist(shell, 'enter', target?.kind === 'test' ? target.labTestId : undefined),
    'to-collect': shell => worklist(shell, 'collect'),
    revised: shell => worklist(shell, 'revised'),
    'by-run': shell => <ByRunScreen api={at.api} permissions={at.permissions} shell={shell} />,
    // Menu group: Approve
    approvals: shell => <LabApprovalsScreen api={at.api} permissions={at.permissions} shell={shell} />,
    'discount-approvals': shell => <ApprovalsScreen {...server} shell={shell} />,
    // Menu group: Finance
    'day-book': (shell, target) => (
      <DayBookScreen
        {...server}
        canRecord={at.may('voucher-entries.manage')}
        seesSales={at.may('finance-reports.view') && at.seesCosts}
        away={at.away}
        shell={shell}
        openDay={target?.kind === 'voucher-entries' ? target.day : undefined}
        canCloseMonth={at.may('finance-months.close')}
      />
    ),
    vendors: shell => (
      <VendorsScreen
        {...server}
        // A vendor's invoices and opening balance are recorded in this computer's own lab. So they can't be recorded if the user
        // has switched to another lab.
        canRecord={at.may('voucher-entries.manage') && !at.away}
        canOpen={at.may('voucher-entries.manage') && at.may('lab-settings.manage') && !at.away}
        canEdit={at.may('voucher-entries.manage')}
        seesCosts={at.seesCosts}
        shell={shell}
      />
    ),
    'cash-count': shell => (
      <CashDrawerCountScreen
        {...server}
        canCount={at.may('cash-drawers.count')}
        canRemove={at.may('cash-drawers.remove')}
        canSeeStatement={at.may('cash-drawers.count') || at.may('finance-reports.view')}
        shell={shell}
        viewerId={at.staffId}
      />
    ),
    clients: shell => <ClientsScreen {...server} canSetOpening={at.may('lab-settings.manage')} away={at.away} shell={shell} />,
    reports: (shell, target) => (
      <ReportsScreen
        {...server}
        salesView={at.may('finance-reports.view')}
        costsView={at.seesCosts}
        clientsView={at.may('clients.manage')}
        shell={shell}
        collectionDay={target?.kind === 'collection' ? target.day : undefined}
      />
    ),
    // Menu group: Setup
    tests: (shell, target) => (
      <TestsScreen
        {...server}
        shell={shell}
        seesCosts={at.seesCosts}
        makesVendors={at.may('lab-settings.manage')}
        canEditTests={at.may('catalog-tests.manage')}
        canEditRules={at.may('catalog-test-reference-rules.edit')}
        ruleConditions={at.isOn('rule-conditions')}
        audit={at.audit}
        open={target?.kind === 'catalog-test' ? target : undefined}
      />
    ),
    packages: shell => <PackagesScreen {...server} shell={shell} seesCosts={at.seesCosts} audit={at.audit} />,
    equipment: shell => (
      <EquipmentScreen
        {...server}
        shell={shell}
        seesCosts={at.seesCosts}
        makesVendors={at.may('lab-settings.manage')}
        canEditTests={at.may('catalog-tests.manage')}
        audit={at.audit}
      />
    ),
    'outlab-rates': () => <OutlabRatesScreen {...server} />,
    // Labs with the letterhead designer don't need the simple letterhead page.
    letterhead: shell =>
      at.isOn('letterhead-designer') ? (
        <LetterheadsScreen {...server} shell={shell} />
      ) : (
        <ReportLetterheadScreen {...server} shell={shell} />
      ),
    signatories: shell => <PatientInvoiceReportSignatoriesScreen {...server} shell={shell} />,
    'invoice-setup': shell => invoicingSetup(shell, 'channels'),
    doctors: shell => invoicingSetup(shell, 'doctors'),
    charges: shell => invoicingSetup(shell, 'charges'),
    'expense-categories': shell => invoicingSetup(shell, 'expense-categories'),
    'income-categories': shell => invoicingSetup(shell, 'income-categories'),
    'vendor-categories': shell => invoicingSetup(shell, 'vendor-categories'),
    staff: shell => (
      <StaffScreen
        {...server}
        shell={shell}
        selfId={at.staffId}
        companyAdmin={at.state.companyAdmin === true}
        seesHistory={at.may('audit-log.view')}
      />
    ),
    roles: shell => (
      <StaffRolesScreen {...server} shell={shell} heldPermissions={at.permissions} seesHistory={at.may('audit-log.view')} />
    ),
    'who-can': shell => <WhoCanScreen {...server} shell={shell} />,
    computers: shell => <LabComputersScreen {...server} shell={shell} actingLabId={at.state.actingLabId} />,
    ...(at.state.companyAdmin && {
      labs: shell => (
        <CompanyScreen
          {...server}
          shell={shell}
          homeLabId={at.state.homeLabId ?? null}
          actingLabId={at.state.actingLabId}
          onLabsChanged={at.onLabsChanged}
        />
      ),
    }),
    'audit-log': shell => <AuditScreen {...server} shell={shell} />,
    readiness: shell => <ReadinessScreen {...server} shell={shell} />,
    settings: shell => <SettingsScreen api={at.api} part="all" loggedInOffline={at.loggedInOffline} shell={shell} />,
  } satisfies Record<Exclude<ScreenId, 'labs'>, DrawScreen> & Screens;
  return shownWhere<DrawScreen>(at.away, screens);
}

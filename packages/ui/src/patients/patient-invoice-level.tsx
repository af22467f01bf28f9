/*
 * Shows one invoice below the patient it was opened from, with a crumb that leads back up. While
 * billing data is missing it shows a loading shape. After that it hands the setup and limits to
 * the invoice detail, or shows a notice if there is no setup. The user's permissions are turned
 * here into what the detail may offer: paying, cancelling and documents.
 */
import { hasAnyPermission, hasPermission, PERMISSION_SETS } from '@orvane/domain';
import { DetailCrumb, Loading, Notice } from '@orvane/ui-kit';
import type { Bridge } from '../../../../src/shared/index.ts';
import type { ShellLink } from '../access/shell-link.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../invoicing/invoicing-problems.ts';
import { PatientInvoiceDetail } from '../invoicing/money-page/patient-invoice-detail.tsx';
import type { Billing } from '../invoicing/use-billing.ts';

type PatientInvoiceLevelProps = {
  api: Bridge;
  permissions: readonly string[];
  shell: ShellLink;
  patientName: string;
  patientInvoiceId: string;
  /**
   * Null leads to the loading shape, while a billing without `setup` leads to the notice, so the
   * two must stay distinct.
   */
  billing: Billing | null;
  /**
   * Serves both the crumb and the detail's `onBack`.
   */
  onUp: () => void;
};

/** An invoice opened from a patient's visits, one level below the patient. */
export function PatientInvoiceLevel(props: PatientInvoiceLevelProps) {
  const { api, permissions, shell, patientName, patientInvoiceId, billing, onUp } = props;
  // This must come before `billing` is taken apart, which would throw on null. A hook added below
  // this return would run in some renders only, which React forbids.
  if (!billing) return <Loading from="computer" shape="record" />;
  const { setup, limits } = billing;
  return (
    <div className="flex h-full flex-col gap-3">
      <DetailCrumb up={{ label: patientName, onUp }} here="Invoice" escape />
      {setup ? (
        <div className="min-h-0 flex-1">
          <PatientInvoiceDetail
            api={api}
            patientInvoiceId={patientInvoiceId}
            title="Patients"
            setup={setup}
            settings={limits}
            canPay={hasPermission(permissions, 'patient-payments.manage')}
            canCancel={hasPermission(permissions, 'patient-invoices.manage')}
            backArrow={false}
            onBack={onUp}
            shell={shell}
            documents={hasAnyPermission(permissions, PERMISSION_SETS.patientInvoicePrinters) ? api : undefined}
          />
        </div>
      ) : (
        <Notice tone="problem">{PATIENT_INVOICE_PROBLEMS.NO_INVOICING_SETUP}</Notice>
      )}
    </div>
  );
}

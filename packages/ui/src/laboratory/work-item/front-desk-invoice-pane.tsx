import { Button, Dialog, isFocusLost, KeyBar } from '@orvane/ui-kit';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { PatientInvoiceDetail } from '../../invoicing/money-page/patient-invoice-detail.tsx';
import { PaymentShortcutWhileLoading } from '../../invoicing/money-page/payment-shortcut-while-loading.tsx';
import { CollectionPanel } from '../samples/collection-panel.tsx';
import { DeskInvoice } from './desk-invoice.tsx';
import { NewSampleNeededNotices } from './new-sample-needed-notices.tsx';
import { WorkMessages } from './notices.tsx';
import type { OpenInvoice } from './open-invoice.ts';
import { canGiveReport } from './print-or-send-report-step.tsx';
import { type Paying, usePatientInvoicePatientPayment } from './use-invoice-payment.ts';

type DeskViewProps = {
  invoice: OpenInvoice;
  title: string;
  /**
   * The parent passes a new number above 0 to move the focus to the payments. Their shortcut keys then work, and Tab reaches
   * their buttons.
   */
  focusAsk: number;
};

/** The front desk's view of a saved invoice: its payments, samples and reports. */
export function FrontDeskInvoicePane({ invoice, title, focusAsk }: DeskViewProps) {
  const { api, line, timeZone, now, staffId, powers, work } = invoice;
  const paying = usePatientInvoicePatientPayment(api, powers.readsMoneySetup, work.setProblem);
  const [paysFirst, payFirst] = useState(false);
  const collectButton = useRef<Element>(null);
  const paymentAsks = useLeaveCollectButton(invoice, collectButton);
  return (
    <>
      <DeskInvoice
        api={api}
        line={line}
        timeZone={timeZone}
        now={now()}
        notices={<WorkMessages invoice={invoice} />}
        actions={
          canGiveReport(invoice) && (
            <>
              <Button size="sm" onClick={() => work.openStepBy('Print report', { kind: 'report', start: 'print' })}>
                Print report
              </Button>
              <Button size="sm" onClick={() => work.openStepBy('Send report', { kind: 'report', start: 'whatsapp' })}>
                Send report
              </Button>
            </>
          )
        }
        canCollect={powers.collects}
        collecting={work.collecting}
        onCollect={chosenTestIds => {
          collectButton.current = document.activeElement;
          work.openStep({ kind: 'collect', chosenTestIds });
        }}
        onPayments={powers.opensMoney ? work.openMoney : undefined}
        money={
          paying &&
          paying !== 'reading' && (
            <DeskMoney invoice={invoice} paying={paying} paysFirst={paysFirst} title={title} focusAsk={focusAsk + paymentAsks} />
          )
        }
        paymentShortcut={
          paying === 'reading' &&
          powers.takesPayments && <PaymentShortcutWhileLoading isAsked={paysFirst} onAsk={() => payFirst(true)} />
        }
      />
      <KeyBar label="Pane keys" keys={PANE_KEYS} />
      <Dialog open={work.step?.kind === 'collect'} title="Collect samples" width="lg" onClose={work.up}>
        <CollectionPanel
          api={api}
          line={line}
          timeZone={timeZone}
          staffId={staffId}
          now={now}
          mine={work.mine}
          chosenTestIds={work.step?.kind === 'collect' ? work.step.chosenTestIds : undefined}
          onCollected={work.collected}
          onChanged={work.uncollected}
          onRefused={work.readAgain}
          notes={<NewSampleNeededNotices invoice={invoice} />}
        />
      </Dialog>
    </>
  );
}

/**
 * Moves the focus away from the button that opened the dialog for samples, if a sample was collected, rejected or undone there. The
 * next Enter mustn't lead to the missing samples. For users who can see payments, the returned number increases, and the caller
 * adds it to `focusAsk` to focus the payments. For all other users, the list gets the focus.
 */
function useLeaveCollectButton({ powers, work, onLeaveToList }: OpenInvoice, collectButton: RefObject<Element | null>): number {
  const [asks, setAsks] = useState(0);
  const taken = useRef(work.mine);
  const isOpen = work.step?.kind === 'collect';
  // biome-ignore lint/correctness/useExhaustiveDependencies: The focus only moves when the dialog closes.
  useEffect(() => {
    if (isOpen || taken.current === work.mine) return;
    taken.current = work.mine;
    if (!isFocusLost() && document.activeElement !== collectButton.current) return;
    if (powers.readsMoneySetup) setAsks(count => count + 1);
    else onLeaveToList();
  }, [isOpen]);
  return asks;
}

const PANE_KEYS = [{ key: 'Esc', text: 'To the list' }];

function DeskMoney({ invoice, paying, ...opened }: DeskViewProps & { paying: Paying; paysFirst: boolean }) {
  const { api, line, powers, work, shell, onChanged, onLeaveToList } = invoice;
  return (
    <PatientInvoiceDetail
      layout="column"
      api={api}
      patientInvoiceId={line.patientInvoiceId}
      {...opened}
      setup={paying.setup}
      settings={paying.settings}
      {...powers.money}
      onBack={onLeaveToList}
      documents={powers.documents ? api : undefined}
      onDraft={work.leave.setDraft}
      shell={{
        reportDraft: shell.reportDraft,
        onSynced: shell.onSynced,
        statusChanged() {
          shell.statusChanged();
          onChanged();
        },
      }}
    />
  );
}

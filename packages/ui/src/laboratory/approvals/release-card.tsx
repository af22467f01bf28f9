import type { ApprovalMode, ReportSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { ChoiceGroup, Notice, Surface } from '@orvane/ui-kit';
import { useState } from 'react';
import { type ChangeConfirmation, ConfirmChange } from '../../records/confirm-change.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';

const MODES: readonly { value: ApprovalMode; label: string }[] = [
  { value: 'automatic', label: 'Automatic' },
  { value: 'manual', label: 'Manual' },
];

export const MODE_TEXT: Readonly<Record<ApprovalMode, string>> = {
  automatic:
    'Submitting a test releases it at once, with the department’s signatories. The audit log says it was released automatically, never that anyone approved it.',
  manual:
    'Submitting a test sends it for approval. Approving releases it with the approver’s own signature when they are a signatory, then the department’s signatories, and the audit log says who.',
};

export const AUTOMATIC_NOTE = 'Automatic release is the lab’s choice for now. The pathologist’s answer on it is still awaited.';

type ReleaseCardProps = {
  /** The report setup that was last loaded from the server. */
  setup: ReportSetup;
  api: Pick<Bridge, 'setApprovalMode'>;
  canChange: boolean;
  /** Called when the server has saved the change. The page then reads the setup again. */
  onChanged: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** Sets whether a submitted test is released at once or only by an approver. */
export function ReleaseCard({ setup, api, canChange, onChanged, onDraft, onFailure }: ReleaseCardProps) {
  // The approval mode that was saved here last. It is shown only until the setup is reloaded, because another administrator may
  // have changed it since.
  const [answer, setAnswer] = useState<{ to: ReportSetup; mode: ApprovalMode } | null>(null);
  const mode = answer?.to === setup ? answer.mode : setup.approvalMode;
  const [confirmation, setConfirmation] = useState<ChangeConfirmation | null>(null);

  function choose(next: ApprovalMode) {
    if (next === mode || !canChange) return;
    setConfirmation({
      title: `Change to ${next} release?`,
      explanation: `${MODE_TEXT[next]} It applies to tests submitted from now on.`,
      confirmLabel: `Change to ${next}`,
      needsReason: false,
      async run() {
        const { approvalMode } = await api.setApprovalMode(next);
        setAnswer({ to: setup, mode: approvalMode });
      },
    });
  }

  return (
    <Surface as="section" tone="paper" aria-label="Release" className="grid justify-items-start gap-3 p-4">
      <h2 className="text-lead font-semibold">Release</h2>
      <ChoiceGroup legend="Approval mode" value={mode} options={MODES} onChange={choose} />
      <p>{MODE_TEXT[mode]}</p>
      <Notice>{AUTOMATIC_NOTE}</Notice>
      <ConfirmChange
        confirmation={confirmation}
        onClose={() => setConfirmation(null)}
        onDone={onChanged}
        onDraft={onDraft}
        onFailure={onFailure}
      />
    </Surface>
  );
}

/*
 * Loads one test and shows the form for revising it, but only if the test is released; otherwise a
 * notice and a way back. The form reports whether anything differs from the released version, and
 * that one flag decides whether leaving needs a question. Esc, the form's own close button and the
 * surrounding screen all leave through the same function, so the question can't be bypassed from
 * one of them. Releasing a revision goes straight to the caller without it.
 */
import type { LabTestRecord } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { ActionMessageArea, Button, Loading, Notice } from '@orvane/ui-kit';
import { type Ref, useContext, useImperativeHandle, useRef, useState } from 'react';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { useAnswer } from '../../reading/use-answer.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { GoOnContext } from '../../saving/use-leave-after-saves.ts';
import { type Leave, useLeaveWarning } from '../../saving/use-leave-warning.ts';
import { stageText } from '../lab-text.ts';
import { Revising, revisionProblem } from './revising.tsx';
import { Versions } from './versions.tsx';

type RevisionDialogProps = {
  api: Pick<Bridge, 'test' | 'revise'>;
  labTestId: string;
  timeZone: string;
  /** Called when the user closes the form without releasing corrected results. */
  onClose: () => void;
  onRevised: (revision: LabTestRecord) => void;
  /** Receives the function that leaves this pane. The caller must already have waited for running saves. */
  leaveRef?: Ref<Leave>;
  /** Called with true if leaving would lose changes, and with false if not. */
  onDraft?: ReportDraft;
};

/**
 * Defined outside the component, so that the default is the same function on every render.
 */
const toNobody = () => {};

/** The form for correcting a released test, with a list of the versions released so far. */
export function RevisionDialog({
  api,
  labTestId,
  timeZone,
  onClose,
  onRevised,
  leaveRef,
  onDraft = toNobody,
}: RevisionDialogProps) {
  // The test is loaded only once. After a reload, the correction could overwrite another computer's change instead of being
  // refused.
  const { answer: view, refusal } = useAnswer(labTestId, () => api.test(labTestId));
  // Set by `Revising`, and can go back to false when the user restores the released values.
  const [isChanged, setChanged] = useState(false);
  const { goOn } = useContext(GoOnContext);
  const { warning, forget, leaveOrWarn } = useLeaveWarning();
  const pane = useRef<HTMLElement>(null);
  useDraft(onDraft, isChanged);

  // Once the changes are undone there is nothing left to discard, so an open question is
  // withdrawn. Without this it would stay until the user answered it.
  if (warning && !isChanged) forget();

  async function leaveOrAsk(go: () => void): Promise<boolean> {
    // An empty list means that nothing would be lost, and `go` then runs without a question.
    const unsaved = isChanged ? ['Discard this revision? Nothing of it is saved.'] : [];
    // The second attempt may be another one, for example first Esc and then a click on another invoice.
    return leaveOrWarn({ go, unsaved, trigger: 'any', hint: 'Press Esc again to discard it.' });
  }
  // Has no dependency list, so the caller gets a new function after each render. A function kept
  // from an earlier render would still see the old `isChanged` and could leave without asking.
  useImperativeHandle(leaveRef, () => leaveOrAsk);
  const close = () => goOn({ go: onClose, goOrWarn: leaveOrAsk });
  useScreenKeys(pane, event => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    close();
  });

  function keepRevising() {
    forget();
    // The focused button disappears together with the question, so the focus returns to the field
    // used before and typing can go on there. `warning` still holds the value of this render,
    // although `forget` was called first.
    if (warning?.focused instanceof HTMLElement) warning.focused.focus();
  }

  // Calls `onClose` directly, without the question: a test that isn't released shows no form here,
  // so nothing typed can be lost.
  const back = <Button onClick={onClose}>Back</Button>;
  // Also false while the test is loading. The notice for tests that aren't released therefore
  // checks `view` as well, or it would appear during loading.
  const isReleased = view?.state.stage === 'released';
  return (
    <section ref={pane} aria-label="Revision" className="relative grid gap-4">
      <header>
        <h2 className="font-title text-title font-bold wrap-anywhere">{view ? `Revise ${view.test.name}` : 'Revision'}</h2>
        {view && (
          <p className="text-small text-muted">
            {view.patient.name} · <PatientInvoiceRef number={view.patientInvoiceNumber} dayNumber={view.dayNumber} />
            {isReleased && ` · Version ${view.state.version} released`}
          </p>
        )}
      </header>
      {!view && refusal === null && <Loading from="computer" />}
      {refusal !== null && (
        <>
          <Notice tone="problem">{revisionProblem(refusal)}</Notice>
          <div>{back}</div>
        </>
      )}
      {view && !isReleased && (
        <>
          <Notice>
            Only a released test is revised. This one is {stageText(view.state.stage).toLowerCase()}: enter its results instead.
          </Notice>
          <div>{back}</div>
        </>
      )}
      {view && isReleased && (
        <div className="@container">
          <div className="grid gap-4 @3xl:grid-cols-[14rem_minmax(0,1fr)]">
            <div className="order-last @3xl:order-none">
              <Versions view={view} timeZone={timeZone} />
            </div>
            <div className="flex min-w-0 flex-col gap-4">
              <ActionMessageArea>
                {warning && (
                  <div
                    role="alert"
                    data-question=""
                    className="flex flex-wrap items-center gap-x-3 gap-y-2 font-semibold text-warn"
                  >
                    <span>{warning.text}</span>
                    <span className="flex flex-wrap gap-2">
                      <Button size="sm" onClick={warning.go}>
                        Discard it
                      </Button>
                      <Button size="sm" autoFocus onClick={keepRevising}>
                        Keep revising
                      </Button>
                    </span>
                  </div>
                )}
              </ActionMessageArea>
              <Revising api={api} view={view} timeZone={timeZone} onClose={close} onRevised={onRevised} onChanged={setChanged} />
            </div>
          </div>
        </div>
      )}
    </section>
  );
}

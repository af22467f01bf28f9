import type { LabTestRecord } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { ActionMessageArea, Button, Loading, Notice, UNSEEN_MS, useMsSinceUnexpectedChange } from '@orvane/ui-kit';
import { type Ref, useContext, useImperativeHandle, useRef, useState } from 'react';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { useAnswer } from '../../reading/use-answer.ts';
import { listLateSaveMessages, useLateSaves } from '../../saving/running-saves.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { GoOnContext } from '../../saving/use-leave-after-saves.ts';
import { stageText } from '../lab-text.ts';
import { Revising, revisionProblem } from './revising.tsx';
import { Versions } from './versions.tsx';

/**
 * Calls `go` to leave the form in which a test's results are corrected. If changes would be lost, the user is asked first.
 * Resolves to true if the user has left.
 */
export type LeaveRevision = (go: () => void) => Promise<boolean>;

type RevisionDialogProps = {
  api: Pick<Bridge, 'test' | 'revise'>;
  labTestId: string;
  timeZone: string;
  /** Called when the user closes the form without releasing corrected results. */
  onClose: () => void;
  onRevised: (revision: LabTestRecord) => void;
  /**
   * Receives the function to call when the user wants to leave this pane. If changes would be lost, that function asks the user
   * first.
   */
  leaveRef?: Ref<LeaveRevision>;
  /** Called with true if leaving would lose changes, and with false if not. */
  onDraft?: ReportDraft;
};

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
  const [isChanged, setChanged] = useState(false);
  /**
   * Set while the user is asked whether to leave. `go` is the function to call if they leave. `from` is the element that had the
   * focus before the question. `underWay` names the saves that were still running.
   */
  const [leaving, setLeaving] = useState<{ go: () => void; from: Element | null; underWay: string } | null>(null);
  const late = useLateSaves();
  const { goOn } = useContext(GoOnContext);
  const pane = useRef<HTMLElement>(null);
  useDraft(onDraft, isChanged);

  if (leaving && (!isChanged || leaving.underWay !== late)) setLeaving(null);
  const askedFor = useMsSinceUnexpectedChange(leaving);

  const leave = (go: () => void) => goOn({ go: () => leaveNow(go) });
  function leaveNow(go: () => void): boolean {
    if (isChanged && !leaving) setLeaving({ go, from: document.activeElement, underWay: listLateSaveMessages().join(' ') });
    // If there are changes, the user is first asked whether to discard them. A second attempt to leave discards them. The second
    // press of a double press doesn't count, because nobody can have read the question yet.
    if (isChanged && !(leaving && askedFor() >= UNSEEN_MS)) return false;
    go();
    return true;
  }
  useImperativeHandle(leaveRef, () => leave);
  useScreenKeys(pane, event => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    leave(onClose);
  });

  function keepRevising() {
    setLeaving(null);
    if (leaving?.from instanceof HTMLElement) leaving.from.focus();
  }

  const back = <Button onClick={onClose}>Back</Button>;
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
                {leaving && (
                  <div
                    role="alert"
                    data-question=""
                    className="flex flex-wrap items-center gap-x-3 gap-y-2 font-semibold text-warn"
                  >
                    <span>
                      {leaving.underWay
                        ? `${leaving.underWay} Press Esc again to close. The release will continue.`
                        : 'Discard this revision? Nothing of it is saved. Press Esc again to discard it.'}
                    </span>
                    <span className="flex flex-wrap gap-2">
                      <Button size="sm" onClick={leaving.go}>
                        {leaving.underWay ? 'Close' : 'Discard it'}
                      </Button>
                      <Button size="sm" autoFocus onClick={keepRevising}>
                        Keep revising
                      </Button>
                    </span>
                  </div>
                )}
              </ActionMessageArea>
              <Revising
                api={api}
                view={view}
                timeZone={timeZone}
                onClose={() => leave(onClose)}
                onRevised={onRevised}
                onChanged={setChanged}
              />
            </div>
          </div>
        </div>
      )}
    </section>
  );
}

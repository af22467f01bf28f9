/*
 * Loads the settings and the report setup as one pair and shows them in a text form beside a
 * header and a footer picture slot. A save in either place hands the server's reply back here,
 * where it is laid over the loaded pair until a new load replaces that pair. Printing a sample
 * runs separately from loading and saving, with its own busy state, problem and outcome message.
 * When the user is logged in offline, a notice takes the place of the loading indicator.
 */
import type { ReportSetup, SettingsResponse } from '@orvane/contracts';
import type { Bridge, PrintOutcome } from '@orvane/requests';
import { Button, Hint, ignoreKeysWhilePrinting, Loading, Notice, Page, Surface } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { PaperChoice, usePaper } from '../../printing/paper-choice.tsx';
import { ChangesOff } from '../../records/changes-off.tsx';
import { LoadProblem } from '../../records/load-problem.tsx';
import { problemText } from '../../records/office-problems.ts';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { ImageSlot } from './image-slot.tsx';
import { LetterheadForm } from './letterhead-form.tsx';

/**
 * The type requires a sentence for each `PrintOutcome`, so a new outcome doesn't compile until it
 * has one here.
 */
const SAMPLE_OUTCOMES: Readonly<Record<PrintOutcome, string>> = {
  printed: 'Sample sent to the printer.',
  opened: 'Sample opened in the PDF viewer. Print it from there.',
  unclear: 'The print dialog has closed. If you didn’t save a file, check the printer.',
  cancelled: 'Nothing was printed.',
};

/**
 * The form, the picture slots and `usePaper` all receive this same narrowed object, so a request
 * that one of them newly needs must be added here too.
 */
type LetterheadBridge = Pick<
  Bridge,
  | 'getSettings'
  | 'getReportSetup'
  | 'saveSettings'
  | 'setLetterheadImage'
  | 'printSampleReport'
  | 'letterheadSpace'
  | 'setLetterheadSpace'
>;

type OnServer = { settings: SettingsResponse; setup: ReportSetup };

type ReportLetterheadScreenProps = { api: LetterheadBridge; loggedInOffline: boolean; shell: ShellLink };

/** Sets what is printed at the top and the bottom of every report, and can print a made-up report to try it. */
export function ReportLetterheadScreen({ api, loggedInOffline, shell }: ReportLetterheadScreenProps) {
  const { data, problem, canChange, changesOff, reload, noteFailure } = useAdminData<OnServer>(
    shell,
    loggedInOffline,
    async () => {
      // Both requests run at the same time, and if either fails the whole load fails, so `data`
      // never holds settings without a setup.
      const [settings, setup] = await Promise.all([api.getSettings(), api.getReportSetup()]);
      return { settings, setup };
    },
  );
  // Saved changes are shown as the server returned them, until `data` is loaded again.
  const [answer, setAnswer] = useState<({ to: OnServer } & Partial<OnServer>) | null>(null);
  // The answer counts only while `to` is the very object in `data`. A reload that brings a new
  // object therefore drops it without any clearing. For example, after a header picture is saved,
  // `setup` comes from the answer and `settings` still from `data`.
  const shown = data && { ...data, ...(answer?.to === data && answer) };
  // Merges with an earlier answer to the same `data`, so saving a picture and then the text keeps
  // both replies. An answer to older data is discarded instead of merged.
  const answered = (part: Partial<OnServer>) =>
    data && setAnswer(before => ({ ...(before?.to === data && before), ...part, to: data }));

  const paper = usePaper(api);
  const sample = useAttempt(problemText, null);
  const [outcome, setOutcome] = useState<string | null>(null);
  const printSample = () =>
    sample.run(async () => {
      // Clears the last result first, so that a failed print doesn't show its problem beside an
      // old success message.
      setOutcome(null);
      const { outcome } = await ignoreKeysWhilePrinting(api.printSampleReport());
      setOutcome(SAMPLE_OUTCOMES[outcome]);
    });

  return (
    <Page
      title="Letterhead"
      actions={
        <>
          <PaperChoice paper={paper} disabled={sample.busy} />
          <Button size="sm" disabled={sample.busy} onClick={printSample}>
            Print a sample
          </Button>
        </>
      }
    >
      <div className="grid gap-3 p-3">
        {loggedInOffline && (
          <Notice tone="problem">The letterhead needs the internet to change. Log out and log in online.</Notice>
        )}
        <ChangesOff cause={changesOff} what="The letterhead and its pictures" onRetry={reload} />
        <LoadProblem problem={problem} onRetry={reload} />
        {sample.problem && <Notice tone="problem">{sample.problem}</Notice>}
        {outcome && <Notice>{outcome}</Notice>}
        <p className="text-small text-muted">
          A sample is a made-up report with made-up names, on this computer’s paper setting.
        </p>
        {!shown && !problem && !loggedInOffline && <Loading from="server" onRetry={reload} />}
        {shown && (
          <div className="grid items-start gap-3 xl:grid-cols-2">
            <LetterheadForm
              settings={shown.settings}
              canChange={canChange}
              api={api}
              onSaved={settings => {
                answered({ settings });
                // The reply set just before keeps the saved text on screen while this load runs.
                // Picture saves set only the reply and don't reload.
                reload();
              }}
              onDraft={shell.reportDraft}
              onFailure={noteFailure}
            />
            <Surface as="section" tone="paper" aria-label="Header and footer pictures" className="grid gap-5 p-4">
              <h2 className="flex items-center gap-2 text-lead font-semibold">
                Header and footer pictures
                <Hint label="Header and footer pictures">
                  If you add them, these pictures print as the full-width header and footer instead of the letterhead text.
                </Hint>
              </h2>
              {(['header', 'footer'] as const).map(slot => (
                <ImageSlot
                  key={slot}
                  slot={slot}
                  title={slot === 'header' ? 'Header image' : 'Footer image'}
                  onFile={shown.setup[`${slot}AssetId`] !== null}
                  canChange={canChange}
                  api={api}
                  onSaved={setup => answered({ setup })}
                  onFailure={noteFailure}
                />
              ))}
            </Surface>
          </div>
        )}
      </div>
    </Page>
  );
}

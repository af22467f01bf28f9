/*
 * Draws the pane for one selected flag from the props alone and keeps no state. The flag's code
 * and detail are turned into the title, and the code alone picks the advice on fixing it. Whether
 * the flag is settled then decides between the settling note and the button with its explanation.
 * Settling and opening the record are left to the callbacks passed in.
 */
import type { Flag } from '@orvane/application';
import { Button, DetailPane, Fact, Facts, RecordCard, Section } from '@orvane/ui-kit';
import type { ShellLink } from '../menu/shell-link.ts';
import { flagFix } from './flag-fixes.ts';
import { flagText } from './flag-words.ts';
import type { RecordView } from './flagged-record.ts';

type FlagDetailProps = {
  flag: Flag;
  record: RecordView;
  /** Formats a date and time. */
  written: (instant: string) => string;
  /**
   * Having the right isn't enough to show the button: a settled flag never has it.
   */
  canSettle: boolean;
  shell: Pick<ShellLink, 'openTarget' | 'canOpenTarget'>;
  onSettle: () => void;
};

/** Shows the selected flag: what the server noticed, which record it concerns, and how to fix it. */
export function FlagDetail({
  flag: { code, detail, raisedAt, settled },
  record,
  written,
  canSettle,
  shell,
  onSettle,
}: FlagDetailProps) {
  // Serves as both titles and in the button's accessible name, so the three always agree.
  const words = flagText(code, detail);
  // A code without advice leaves out the whole section, heading included.
  const fix = flagFix(code);
  return (
    <DetailPane
      title={words}
      card={
        <RecordCard
          label="Flag"
          title={words}
          line={
            <>
              <RecordLink {...record} shell={shell} /> · Raised {written(raisedAt)}
            </>
          }
          actions={
            !settled &&
            canSettle && (
              <Button variant="primary" size="sm" aria-label={`Mark settled: ${words}`} onClick={onSettle}>
                Mark settled
              </Button>
            )
          }
        />
      }
    >
      {fix && (
        <Section title="How to put it right">
          <p className="max-w-160">{fix}</p>
        </Section>
      )}
      {settled ? (
        <Section title="Settled">
          <Facts>
            <Fact label="What was done" value={settled.note} />
            <Fact label="Settled" value={written(settled.at)} />
          </Facts>
        </Section>
      ) : (
        <p className="max-w-160 text-small text-muted">
          Mark settled only closes the flag. It does not change the record. Fix the record first, then mark it settled with a note
          of what was done.
        </p>
      )}
    </DetailPane>
  );
}

function RecordLink({ name, target, shell }: RecordView & Pick<FlagDetailProps, 'shell'>) {
  // Without a target, or where the shell can't open that kind of record, the name stays plain
  // text, so no button is offered that leads nowhere.
  if (!target || !shell.canOpenTarget(target.kind)) return name;
  return (
    <button
      type="button"
      aria-label={`Open ${name}`}
      onClick={() => shell.openTarget(target)}
      className="font-semibold text-accent underline-offset-3 hover:underline"
    >
      {name}
    </button>
  );
}

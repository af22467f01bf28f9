import type { PreparedReport } from '@orvane/requests';
import { Button, CheckboxField, CheckboxGroup, mainButton, Notice, RowMenu } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { KeyCap } from '../../keys/key-cap.tsx';
import { type Paper, PaperChoice } from '../../printing/paper-choice.tsx';
import type { ReportWay } from './report-words.ts';

type TestsOnReportProps = {
  tests: PreparedReport['tests'];
  chosen: readonly string[];
  onChoose: (labTestIds: string[]) => void;
  /** True in a narrow column. The tests are then shown on one line until the user presses "Choose tests". */
  isShort: boolean;
};

export function TestsOnReport({ tests, chosen, onChoose, isShort }: TestsOnReportProps) {
  const [choosing, setChoosing] = useState(!isShort);
  const ticks = useRef<HTMLDivElement>(null);
  function choose() {
    flushSync(() => setChoosing(true));
    // The button "Choose tests" has disappeared. So the focus moves to the first checkbox. If nothing had the focus, the panel's
    // shortcuts would stop working.
    ticks.current?.querySelector('input')?.focus();
  }
  if (!choosing) {
    const codes = tests.filter(({ labTestId }) => chosen.includes(labTestId)).map(({ shortCode }) => shortCode);
    return (
      <p>
        On the report: {codes.join(', ') || 'no test'}{' '}
        <Button variant="text" size="xs" onClick={choose}>
          Choose tests
        </Button>
      </p>
    );
  }
  return (
    <div ref={ticks}>
      <CheckboxGroup
        legend="Tests on the report"
        columns={3}
        options={tests.map(({ labTestId, shortCode, name, version }) => ({
          value: labTestId,
          label: `${shortCode} · ${name}`,
          ...(version > 1 && { note: `Version ${version}` }),
        }))}
        selected={chosen}
        onChange={onChoose}
      />
    </div>
  );
}

type PrintOptionsProps = {
  handsOver: boolean;
  isComplete: boolean;
  hasPending: boolean;
  busy: boolean;
  paper: Paper | undefined;
  onHandsOverChange: (handsOver: boolean) => void;
};

/**
 * Lets the user choose the paper, and whether the printed report counts as handed over to the patient. If not, it is only a copy.
 */
export function PrintOptions({ handsOver, isComplete, hasPending, busy, paper, onHandsOverChange }: PrintOptionsProps) {
  return (
    <div className="grid justify-items-start">
      <CheckboxField
        label="Mark as finished & handed over"
        checked={handsOver}
        disabled={!isComplete || busy}
        onChange={onHandsOverChange}
      />
      {!isComplete && (
        <Notice>
          {hasPending
            ? 'Some tests are not complete yet, so a print is a copy only.'
            : 'Some tests are left out, so a print is a copy only.'}
        </Notice>
      )}
      <PaperChoice paper={paper} disabled={busy} />
    </div>
  );
}

type ReportStepsProps = { disabled: boolean; isColumn: boolean; onChoose: (way: ReportWay) => void };

export function GiveReportButtons({ disabled, isColumn, onChoose }: ReportStepsProps) {
  return (
    <div className={isColumn ? 'grid gap-2' : 'flex flex-wrap items-center gap-2'}>
      <Button
        variant="primary"
        data-main-step=""
        disabled={disabled}
        className={isColumn ? mainButton : undefined}
        onClick={() => onChoose('print')}
      >
        <KeyCap>P</KeyCap> Print report
      </Button>
      <RowMenu
        block={isColumn}
        label="Send report"
        text="Send report"
        disabled={disabled}
        items={[
          { label: 'S As PDF', letter: 's', onSelect: () => onChoose('save') },
          { label: 'W On WhatsApp', letter: 'w', onSelect: () => onChoose('whatsapp') },
        ]}
      />
    </div>
  );
}

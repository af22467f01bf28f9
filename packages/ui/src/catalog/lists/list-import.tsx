import {
  Button,
  DataTable,
  DetailPane,
  MainActions,
  mainButton,
  Notice,
  Pill,
  type PillTone,
  Section,
  SectionCards,
  sideButton,
  type TableColumn,
} from '@orvane/ui-kit';
import { useRef } from 'react';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { inSide, type Place } from '../../look/page-slots.tsx';
import type { FileProblem } from './price-list.ts';
import type { ImportLine, ListColumn } from './use-list-import.ts';

const STATE_PILL: Record<ImportLine['state'], { words: string; tone: PillTone }> = {
  refused: { words: 'Refused', tone: 'critical' },
  changes: { words: 'Changes', tone: 'info' },
  unchanged: { words: 'Unchanged', tone: 'neutral' },
};

/** The order in which the rows are listed. Refused rows come first, since they have to be fixed. */
const ORDER: readonly ImportLine['state'][] = ['refused', 'changes', 'unchanged'];

type ListImportProps = {
  title: string;
  fileName: string;
  columns: readonly ListColumn[];
  lines: readonly ImportLine[];
  fileProblems: readonly FileProblem[];
  changes: number;
  applyLabel: string;
  busy: boolean;
  problem: string | null;
  done: string | null;
  side: Place;
  /** The element for the buttons that apply or cancel the import of a list. It is at the bottom of the side column. */
  stepsSide: Place;
  onApply: () => void;
  onClose: () => void;
  note: string;
};

/** Shows what an imported file would change in a list, before anything is saved. */
export function ListImport(props: ListImportProps) {
  const { title, fileName, lines, fileProblems, changes, busy, problem, done } = props;
  const numberOf = (state: ImportLine['state']) => lines.filter(line => line.state === state).length;
  const refused = numberOf('refused') + fileProblems.length;
  const closing = useRef<HTMLButtonElement>(null);
  const applying = useRef<HTMLButtonElement>(null);
  useLostFocus(done ?? problem, () => (done ? closing : applying).current?.focus());
  return (
    <DetailPane title={title} facts={fileName}>
      <SectionCards>
        {fileProblems.length > 0 && (
          <Section title="Rows the file got wrong">
            <ul aria-label="Rows the file got wrong" className="grid max-h-60 gap-1 overflow-y-auto text-warn">
              {fileProblems.map(({ row, words }) => (
                <li key={row} className="wrap-anywhere">
                  Row {row}: {words}
                </li>
              ))}
            </ul>
          </Section>
        )}
        <DataTable
          label={title}
          columns={tableColumns(props.columns)}
          rows={ORDER.flatMap(state => lines.filter(line => line.state === state))}
          rowKey={({ key }) => key}
          // The reason is shown below the row in full width, because it is too long for a column.
          rowDetail={({ why }) => why && <p className="text-small text-warn">{why}</p>}
          fill={false}
          loading={busy && lines.length === 0 && { from: 'server' }}
          empty="No rows to show."
        />
      </SectionCards>
      {inSide(
        <Section title={title}>
          <div className="grid gap-3">
            <p className="font-semibold">
              {changes} {changes === 1 ? 'row changes' : 'rows change'} · {numberOf('unchanged')} unchanged · {refused} refused
            </p>
            <p className="text-small text-muted">{props.note}</p>
            {refused > 0 && !done && (
              <Notice tone="problem">
                Fix the refused rows in the file and import it again: nothing is saved while one is refused.
              </Notice>
            )}
            {problem && <Notice tone="problem">{problem}</Notice>}
            <Notice tone="done">{done}</Notice>
          </div>
        </Section>,
        props.side,
      )}
      {inSide(
        <div className="-mx-3 -mb-3 border-t bg-(--pane-ground,var(--color-sheet)) p-3">
          <MainActions layout="foot">
            <Button
              ref={closing}
              className={sideButton}
              // After a save, "Close" takes the place of the button that was pressed. A double click on that button must not
              // press "Close" too.
              onClick={event => event.detail < 2 && props.onClose()}
            >
              {done ? 'Close' : 'Cancel'}
            </Button>
            {!done && (
              <Button
                ref={applying}
                variant="primary"
                className={mainButton}
                busy={busy}
                disabled={refused > 0 || changes === 0}
                onClick={props.onApply}
              >
                {props.applyLabel}
              </Button>
            )}
          </MainActions>
        </div>,
        props.stepsSide,
      )}
    </DetailPane>
  );
}

const tableColumns = (columns: readonly ListColumn[]): TableColumn<ImportLine>[] => [
  ...columns.map(
    ({ label, short, width, end }, index): TableColumn<ImportLine> => ({
      key: label,
      header: label,
      wrap: true,
      ...(width && { width }),
      ...(short && { shortHeader: short }),
      ...(end && { align: 'end' as const }),
      cell: ({ cells }) => cells[index],
    }),
  ),
  {
    key: 'state',
    header: 'State',
    wrap: true,
    width: '6rem',
    cell: ({ state }) => <Pill tone={STATE_PILL[state].tone}>{STATE_PILL[state].words}</Pill>,
  },
];

import type { Analyte, CatalogParameter, ContentProblem } from '@orvane/contracts';
import { Button, DataTable, Pill, type TableColumn } from '@orvane/ui-kit';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { inSide, type Place } from '../../look/page-slots.tsx';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { inactiveRuleCountText } from '../rules/coverage.ts';
import type { MasterParameter } from './master-values.ts';
import { ParameterCard } from './parameter-card.tsx';
import {
  added,
  isFromMaster,
  type PlacedParameter,
  problemsOf,
  rangeText,
  reportOrder,
  swapParameterOrderNumbers,
} from './parameter-list.ts';

type ParameterEditorProps = {
  value: readonly CatalogParameter[];
  onChange: (parameters: CatalogParameter[]) => void;
  /** All mistakes found in the test's definition, not only those in its parameters. */
  problems: readonly ContentProblem[];
  /** The test's parameters in the master catalog. Empty for a test that the lab created itself. */
  masterParameters: readonly MasterParameter[];
  analytes?: readonly Analyte[] | undefined;
  /** Returns the part of a parameter's card that shows the reference rules (normal ranges). */
  rulesSlot: (parameter: CatalogParameter) => ReactNode;
  /** Returns a short warning for a parameter's row, such as "Gap", or null. */
  mark: (parameter: CatalogParameter) => string | null;
  /** The element in which the open parameter's card is shown. */
  side?: Place;
};

/**
 * Identifies the open parameter. The code alone isn't enough: while the user types it, it may equal the code of another
 * parameter.
 */
type OpenParameter = {
  index: number;
  /**
   * All codes that the parameter has had since its card was opened, the current one first. The older ones are needed because
   * discarding changes brings one of them back.
   */
  codes: readonly string[];
};

/** Shows a test's parameters in the order of the report, and the form for the open one. */
export function ParameterEditor({ value, onChange, problems, masterParameters, side, ...card }: ParameterEditorProps) {
  const [open, setOpen] = useState<OpenParameter | null>({ index: 0, codes: [value[0]?.code ?? ''] });
  const rows = reportOrder(value);
  // Someone else may have added or removed parameters, which changes the positions. The card must still show the same parameter.
  const row =
    rows.find(({ index, parameter }) => index === open?.index && open.codes.includes(parameter.code)) ??
    rows.find(({ parameter }) => parameter.code === open?.codes[0]);
  const panel = useFocusKeepingProps(value);
  const [round, setRound] = useState(0);
  const [asked, setAsked] = useState(0);
  const list = useRef<HTMLDivElement>(null);
  const [closed, setClosed] = useState<{ position: number } | null>(null);
  // When a parameter's card is closed, the pressed button disappears. The parameter's row in the table then gets the focus, or a
  // neighbouring row if the parameter was removed.
  useEffect(() => {
    if (!closed || !list.current) return;
    const places = list.current.querySelectorAll<HTMLElement>('tbody [tabindex]');
    const add = list.current.querySelector<HTMLElement>(':scope > button');
    (places[closed.position] ?? places[places.length - 1] ?? add)?.focus();
  }, [closed]);
  // In a narrow window the card is below the table, so it is scrolled into view.
  useEffect(() => {
    if (asked > 0) panel.ref.current?.scrollIntoView({ block: 'nearest' });
  }, [asked, panel.ref]);

  function openRow(index: number, code: string) {
    setAsked(count => count + 1);
    if (index === row?.index) return;
    setOpen({ index, codes: [code] });
    setRound(count => count + 1);
  }

  function close({ position }: PlacedParameter) {
    setOpen(null);
    setClosed({ position });
  }

  return (
    <div className="@container grid gap-3">
      <div className={side === undefined ? 'grid items-start gap-4 @4xl:grid-cols-2' : 'grid'}>
        <div ref={list} className="grid min-w-0 gap-3">
          <DataTable
            label="Parameters"
            columns={columnsOf(problems, card.mark)}
            rows={rows}
            rowKey={({ index }) => String(index)}
            rowLabel={({ parameter: { code, name } }) => joinWithDots(code, name) || 'New parameter'}
            pageSize={0}
            fill={false}
            selectedKey={row ? String(row.index) : null}
            onRowOpen={({ index, parameter }) => openRow(index, parameter.code)}
            empty="No parameters yet."
            {...(side === undefined && {
              actions: ({ parameter: { code }, index, position }: PlacedParameter) => (
                <Button size="xs" aria-label={`Edit ${code || `parameter ${position + 1}`}`} onClick={() => openRow(index, code)}>
                  Edit
                </Button>
              ),
            })}
          />
          <Button
            size="sm"
            className="justify-self-start"
            onClick={() => {
              onChange(added(value));
              openRow(value.length, '');
            }}
          >
            Add a parameter
          </Button>
        </div>
        {row &&
          inSide(
            <div {...panel}>
              <ParameterCard
                key={round}
                parameter={row.parameter}
                index={row.index}
                isFromMaster={isFromMaster(value, row.index, masterParameters)}
                problems={problemsOf(row.parameter, problems)}
                masterParameter={masterParameters.find(({ code }) => code === row.parameter.code)}
                analytes={card.analytes}
                rules={card.rulesSlot(row.parameter)}
                onUp={row.position > 0 ? () => onChange(swapParameterOrderNumbers(value, row.index, -1)) : undefined}
                onDown={
                  row.position < rows.length - 1 ? () => onChange(swapParameterOrderNumbers(value, row.index, 1)) : undefined
                }
                onChange={parameter => {
                  setOpen({ index: row.index, codes: [...new Set([parameter.code, ...(open?.codes ?? [])])] });
                  onChange(value.with(row.index, parameter));
                }}
                onRemove={() => {
                  close(row);
                  onChange(value.toSpliced(row.index, 1));
                }}
                onClose={() => close(row)}
              />
            </div>,
            side,
          )}
      </div>
    </div>
  );
}

const columnsOf = (problems: readonly ContentProblem[], mark: ParameterEditorProps['mark']): TableColumn<PlacedParameter>[] => [
  { key: 'position', header: '#', width: '2.75rem', cell: ({ position }) => String(position + 1) },
  {
    key: 'code',
    header: 'Code',
    width: '5.5rem',
    cell: ({ parameter: { code } }) => <span className="font-mono">{code || '—'}</span>,
    text: ({ parameter: { code } }) => code,
  },
  {
    key: 'name',
    header: 'Name',
    wrap: true,
    cell: ({ parameter }) => {
      const word = mark(parameter);
      return (
        <>
          {parameter.name || 'New parameter'} {parameter.hidden && <Pill>Hidden</Pill>}{' '}
          {problemsOf(parameter, problems).length > 0 && <Pill tone="late">Problem</Pill>}{' '}
          {word && <Pill tone="soon">{word}</Pill>}
        </>
      );
    },
    text: ({ parameter: { name } }) => name,
  },
  { key: 'unit', header: 'Unit', width: '4.75rem', cell: ({ parameter: { unit } }) => unit || '—' },
  {
    key: 'range',
    header: 'Normal range',
    width: '6.75rem',
    wrap: true,
    cell: ({ parameter }) => {
      const waiting = inactiveRuleCountText(parameter);
      return (
        <>
          <span className="font-mono">{rangeText(parameter) ?? '—'}</span>
          {waiting && <span className="block text-small font-semibold text-warn">{waiting}</span>}
        </>
      );
    },
    text: ({ parameter }) => joinWithDots(rangeText(parameter) ?? 'None', inactiveRuleCountText(parameter)),
  },
];

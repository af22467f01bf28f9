/*
 * Shows the places where a test can run as a table, and lets permitted users move the test or
 * record a new cost in an inline row. The test, the loaded costs and the source kit are combined
 * into rows on each render, so the table has no copy of its own to keep up to date. Moving the
 * test goes through `useChange` and ends in `onDefault`, by which the parent learns the new
 * default. Adding a cost goes through `useInlineEdit`, whose draft is checked first and then sent.
 * A source that is missing from the choices can be made in a dialog, which puts its result into
 * that same draft.
 */
import {
  Amount,
  Button,
  DataTable,
  DateStepper,
  Hint,
  IconButton,
  Loading,
  Notice,
  Pill,
  Section,
  type TableColumn,
} from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { ChooseIcon, RatesIcon } from '../../look/action-icons.tsx';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { CellText } from '../../records/cells.tsx';
import { problemText } from '../../records/office-problems.ts';
import { useChange } from '../../records/use-change.ts';
import { useInlineEdit } from '../../records/use-inline-edit.tsx';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { addCost } from './add-cost.ts';
import { MakeSourceDialog } from './make-source.tsx';
import { sourceOptions, sourceRefOf } from './source-choice.ts';
import { type MadeKind, SourceField } from './source-field.tsx';
import { costOf, type PlacedTest, rowsOf, type SourceRow } from './source-rows.ts';
import type { Sources } from './use-source-kit.ts';
import type { SourceBridge } from './vendors.ts';

const KIND_WORDS = { 'in-house': 'In-house', outlab: 'Outlab' };

type WhereItRunsProps = {
  api: SourceBridge;
  test: PlacedTest;
  sources: Sources;
  seesCosts: boolean;
  canChange: boolean;
  problems: RefusalWords;
  /** Called after another machine or outside lab became the default for the test. */
  onDefault: (place: { defaultSourceId: string; defaultSourceName: string; outsourced: boolean }) => void;
};

/** `choice` is the equipment or outside lab that the user selects. It is empty if the cost is added to an existing row. */
type NewCost = { choice: string; cost: string; fromDay: string };

/**
 * Shows which machines and outside labs can run a test. Users who are allowed to see costs also see what each costs. They can add
 * new costs, but can't change old ones.
 */
export function WhereItRuns({ api, test, sources, seesCosts, canChange, problems, onDefault }: WhereItRunsProps) {
  const { kit } = sources;
  // The key is null for users who may not see costs, so that their costs are never requested.
  const { answer, refusal, readAgain } = useAnswer(seesCosts ? test.id : null, () => api.testSourceRates(test.id));
  // An empty list stands for “no costs to show”, while null means that the answer isn't there.
  // Without this difference, users who can't see costs would wait for an answer that was never
  // requested.
  const lines = seesCosts ? answer : [];
  const addsCosts = seesCosts && canChange;
  const [making, setMaking] = useState<MadeKind | null>(null);
  const today = currentLabDay();
  const rows = rowsOf(test, lines ?? [], kit, today);

  const { busy, problem: notChanged, run } = useChange(null, problems);
  // A refused change takes precedence over a failed load, because there is room for one message.
  const problem = notChanged ?? (refusal === null ? null : problemText(refusal, problems));
  // The buttons for making a source the default are disabled during a change, and the new
  // default's row then has no such button. The focus would be lost with the pressed button, so it
  // needs another enabled button in the table.
  const kept = useFocusKeepingProps(busy, 'tbody button:enabled');
  const makeDefault = ({ sourceId, name, kind }: SourceRow) =>
    run(async () => {
      // The new default's id is taken from the server's answer, while its name and kind come from
      // the row. If the request fails, `onDefault` isn't reached and the parent keeps the old
      // default.
      const { defaultSourceId } = await api.setCatalogTestDefaultSource(test.id, sourceId);
      onDefault({ defaultSourceId, defaultSourceName: name, outsourced: kind === 'outlab' });
    });

  const edit = useInlineEdit<NewCost>({ canChange: addsCosts, problems });
  const { open } = edit;
  // `open.key` is null while a new source is being added, so no row is found then and the edit row
  // gets the label “New source”.
  const openRow = rows.find(({ sourceId }) => sourceId === open?.key);
  // Takes the first option that stands for an actual source and passes over entries such as “New
  // outlab…”. With no such option the choice stays empty, and saving asks the user to choose.
  const firstChoice = sourceOptions(kit, api).find(({ value }) => sourceRefOf(value))?.value ?? '';
  // Null starts a row for a new source, and an id starts a new cost for that existing row. The
  // cost starts empty and its date is today in the lab.
  const begin = (sourceId: string | null) =>
    edit.begin(sourceId, { choice: sourceId === null ? firstChoice : '', cost: '', fromDay: today });

  // For an existing row, the row's key decides and the draft's empty `choice` is ignored. For a
  // new source, the place is worked out from `choice`.
  const placeOf = ({ choice }: NewCost) => (open && open.key !== null ? { sourceId: open.key } : sourceRefOf(choice));
  const saveCost = () =>
    edit.save(
      draft => {
        // This first function returns the message that stops the save, or null if the draft can be
        // sent. The place is checked before the cost, so a draft that lacks both is told about the
        // place.
        if (!placeOf(draft)) return 'Choose the equipment or outlab.';
        // `costOf` returns a text if the entry can't be used, otherwise the fields to send. For
        // example, “12.345” gives a message, while “95.5” gives a cost of 9550 paise.
        const cost = costOf(draft.cost, draft.fromDay);
        return typeof cost === 'string' ? cost : null;
      },
      async draft => {
        const place = placeOf(draft);
        const cost = costOf(draft.cost, draft.fromDay);
        // The check above has already ruled out both cases. Repeating it here lets TypeScript
        // narrow the types, so that `place` and `cost` can be spread into the request.
        if (!place || typeof cost === 'string') return;
        await addCost(api, { testId: test.id, ...place, ...cost, note: null }, kit.equipment);
      },
      readAgain,
    );
  // The name cell is editable only for a new source. An existing row offers just the cost and its
  // date, so a cost can't be moved to another source by accident.
  const rowEdit =
    open &&
    edit.rowEdit({
      label: openRow ? `New cost for ${openRow.name}` : 'New source',
      cells: {
        ...(open.key === null && {
          name: (
            <SourceField
              label="Equipment or outlab"
              labelStyle="hidden"
              value={open.draft.choice}
              kit={kit}
              api={api}
              onChange={choice => edit.set({ choice })}
              onMake={setMaking}
            />
          ),
        }),
        cost: (
          <CellText
            label="Cost (₹)"
            inputMode="decimal"
            value={open.draft.cost}
            onChange={event => edit.set({ cost: event.target.value })}
          />
        ),
        fromDay: (
          <DateStepper today={today} label="From" quiet value={open.draft.fromDay} onChange={fromDay => edit.set({ fromDay })} />
        ),
      },
      onSave: saveCost,
    });

  // The loading sign gives way to the message if loading fails. A refused change shows its message
  // above the table, which stays because the costs are still there.
  return (
    <Section
      title="Where it runs"
      hint={
        <Hint label="Where it runs">
          {seesCosts
            ? 'A test runs at its default place unless you move it. Other places can have a cost. A new cost applies from its start date; older invoices keep the cost they had.'
            : 'A test runs at its default place unless it is moved in the lab.'}
        </Hint>
      }
      actions={
        addsCosts && (
          <Button size="sm" variant="soft" disabled={open !== null} onClick={() => begin(null)}>
            + Add source
          </Button>
        )
      }
    >
      {problem && <Notice tone="problem">{problem}</Notice>}
      {lines === null && !problem && <Loading from="server" onRetry={readAgain} />}
      {lines !== null && (
        <div {...kept}>
          <DataTable
            label="Sources"
            columns={columns(seesCosts)}
            rows={rows}
            rowKey={({ sourceId }) => sourceId}
            rowLabel={({ name }) => name}
            fill={false}
            pageSize={0}
            empty="No source yet."
            {...(rowEdit && { edit: rowEdit })}
            actions={row => (
              <span className="inline-flex gap-1">
                {canChange && !row.isDefault && !row.retired && (
                  <IconButton
                    icon={<ChooseIcon />}
                    label="Make default"
                    name={`Make ${row.name} the default`}
                    collapse="always"
                    disabled={busy}
                    onClick={() => makeDefault(row)}
                  />
                )}
                {addsCosts && !row.retired && (
                  <IconButton
                    icon={<RatesIcon />}
                    label="New cost"
                    name={`New cost for ${row.name}`}
                    collapse="always"
                    onClick={() => begin(row.sourceId)}
                  />
                )}
              </span>
            )}
          />
        </div>
      )}
      <MakeSourceDialog
        kind={making}
        sources={sources}
        api={api}
        seesCosts={seesCosts}
        onMade={choice => {
          // Only `choice` is replaced, so a cost or date that the user has already typed in the
          // row is kept. Cancelling the dialog leaves the whole draft as it was.
          edit.set({ choice });
          setMaking(null);
        }}
        onCancel={() => setMaking(null)}
      />
    </Section>
  );
}

/**
 * Without permission to see costs, the table has just the name column, so neither amounts nor the
 * words “No cost” appear.
 */
function columns(seesCosts: boolean): TableColumn<SourceRow>[] {
  const name: TableColumn<SourceRow> = {
    key: 'name',
    header: 'Name',
    sortValue: row => row.name,
    wrap: true,
    cell: ({ name, kind, isDefault, retired }) => (
      <>
        <span className="flex flex-wrap items-baseline gap-x-2">
          <b className="font-semibold">{name}</b>
          {isDefault && <Pill tone="info">Default</Pill>}
          {retired && <Pill>Retired</Pill>}
        </span>
        {kind && <span className="block text-small text-muted">{KIND_WORDS[kind]}</span>}
      </>
    ),
    text: ({ name, kind, isDefault, retired }) =>
      joinWithDots(name, kind && KIND_WORDS[kind], isDefault && 'Default', retired && 'Retired'),
  };
  if (!seesCosts) return [name];
  return [
    name,
    {
      key: 'cost',
      header: 'Cost',
      align: 'end',
      width: '5.5rem',
      // A source without a cost counts as -1 and so sorts below one that costs 0 paise.
      sortValue: ({ rate }) => rate?.costPaise ?? -1,
      // The test is on `rate`, not on the amount, so a recorded cost of 0 is shown as an amount
      // and not as “No cost”.
      cell: ({ rate }) =>
        rate ? <Amount paise={rate.costPaise} format={formatRupees} /> : <span className="text-warn">No cost</span>,
      text: ({ rate }) => (rate ? formatRupees(rate.costPaise) : 'No cost'),
    },
    {
      key: 'fromDay',
      header: 'From',
      width: '7rem',
      sortValue: ({ rate }) => rate?.fromDay,
      cell: ({ rate }) => rate?.fromDay ?? '',
    },
  ];
}

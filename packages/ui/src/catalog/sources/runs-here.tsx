/*
 * Lists the tests tied to one piece of equipment and lets the user change which equipment runs
 * them by default. The rows are derived on each render from the equipment, the catalog and, if the
 * user may see them, the costs. Moving tests away goes through `moveAway`, which reads the catalog
 * again before calling `move`, while making this equipment the default calls `move` directly. Both
 * run inside `run` from `useChange`, so they share one busy state and one problem message. After a
 * move, `onMoved` tells the parent to update its data, and the rows follow from the new props.
 */
import type { CatalogTest, Equipment } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { ActionMessageArea, Button, classes, Notice, Pill, Section, SelectField } from '@orvane/ui-kit';
import { type ReactNode, useRef, useState } from 'react';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { useChange } from '../../records/use-change.ts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { findTestsRunByDefaultOn, SCREEN_PROBLEMS } from './equipment-list.ts';
import { listTestsOnEquipment, type TestRow } from './list-tests-on-equipment.ts';

type RunsHereProps = {
  api: Pick<Bridge, 'sourceTestCosts' | 'setCatalogTestDefaultSource' | 'listCatalogTests'>;
  equipment: Equipment;
  /**
   * All equipment of the lab. Tests that run on `equipment` can be moved to any other machine in this list that isn't retired.
   */
  others: readonly Equipment[];
  tests: readonly CatalogTest[];
  /** The data that the screen loaded last. Whenever it changes, the costs are loaded again too. */
  reading: unknown;
  /**
   * If false, no costs are requested, and the section is worded as a list of the tests that run
   * here by default.
   */
  seesCosts: boolean;
  /**
   * Guards both directions: moving a test away from this equipment and making this equipment the
   * default for it.
   */
  canMove: boolean;
  shell: Pick<ShellLink, 'openTarget' | 'canOpenTarget'>;
  /**
   * Called after a completed move and also after a failed one, so it doesn't mean that every test
   * was moved.
   */
  onMoved: () => void;
  onFailure: (error: unknown) => void;
  /** The last section, in which a test can be added. */
  children?: ReactNode;
};

/** The tests that run on one piece of equipment, and buttons to move them to another. Use the equipment's id as `key`. */
export function RunsHere(props: RunsHereProps) {
  const { api, equipment, others, tests, seesCosts, canMove, shell, onMoved, onFailure } = props;
  const { sourceId } = equipment;
  // The request is keyed by `sourceId`, or by null if the user may not see costs. `props.reading`
  // is passed so that the costs are fetched again along with the rest of the screen.
  const { answer, refusal } = useAnswer(seesCosts ? sourceId : null, () => api.sourceTestCosts(sourceId), props.reading);
  // A refusal counts as having no costs. The list then still works, but without the cost column
  // and with the wording for default tests.
  const costs = refusal ? null : answer;
  const rows = listTestsOnEquipment(equipment, tests, costs);
  // Used for the warning on retired equipment. Rows that merely have a cost here are left out,
  // since there is no default to move.
  const defaults = rows.filter(({ isDefault }) => isDefault);

  const [openId, setOpenId] = useState<string | null>(null);
  const [done, setDone] = useState<string | null>(null);
  const { run, busy, problem, setProblem } = useChange(error => {
    onFailure(error);
    // Some tests may have been moved before the error, so the list must be updated.
    onMoved();
  }, SCREEN_PROBLEMS);

  // After a test is moved to another machine, its row can disappear together with the pressed button. The first remaining row
  // then gets the focus.
  const part = useRef<HTMLDivElement>(null);
  // The first argument is null while there is no success message and the row count once there is
  // one, so it changes when a row disappears after a move. If no row button is left, the container
  // takes the focus, which its `tabIndex` of -1 allows.
  useLostFocus(done && rows.length, () => (part.current?.querySelector<HTMLElement>('li button') ?? part.current)?.focus());

  const places = others.filter(({ id, retired }) => !retired && id !== equipment.id);
  const [chosen, setChosen] = useState<string | null>(null);
  // Worked out on each render instead of being stored. If the chosen machine is retired or removed
  // in the meantime, the first remaining one takes its place. It is undefined if there is nowhere
  // to move to, and `mover` then shows a sentence instead of the field.
  const target = places.find(({ id }) => id === chosen) ?? places[0];

  /**
   * Moves only the tests that still run on this equipment. Tests that someone else has moved in the meantime stay where they are.
   */
  const moveAway = (rows: readonly TestRow[], to: Equipment) =>
    run(async () => {
      // The rows on screen may be out of date, so the catalog is read again right before the move.
      const now = findTestsRunByDefaultOn(equipment, await api.listCatalogTests());
      // If three rows were shown and one of them has since been moved elsewhere, only the other
      // two are sent on.
      const left = rows.filter(({ testId }) => now.some(({ id }) => id === testId));
      // Throwing hands the case to the error callback of `useChange`, which reloads the list.
      // Without this, `move` would report that 0 tests were moved.
      if (left.length === 0) throw new Error('NOT_FOUND');
      await move(left, to);
    });

  // Expects to be called inside `run`, because it doesn't catch errors itself.
  async function move(moved: readonly TestRow[], to: Equipment) {
    // Clears the earlier success message first, so it can't stay on screen beside a problem if
    // this move fails.
    setDone(null);
    // The requests go out one after another, and the first failure stops the loop. If the second
    // of three fails, the first stays moved, the third isn't tried, and no success message is set.
    for (const { testId } of moved) await api.setCatalogTestDefaultSource(testId, to.sourceId);
    const [first] = moved;
    // One test is named in the message, while several are only counted. The checks on
    // `moved.length` and `first` also tell TypeScript that `first` exists.
    setDone(
      moved.length === 1 && first
        ? `${first.name} runs on ${to.name} from now on.`
        : `${moved.length} tests run on ${to.name} from now on.`,
    );
    // Closes the opened row, whose buttons were drawn for the old default.
    setOpenId(null);
    onMoved();
  }

  // Builds the controls for both the warning on retired equipment and an opened row. They share
  // `chosen`, so a machine selected in one place is also selected in the other.
  const mover = (moved: readonly TestRow[], label: string) =>
    target ? (
      <div className="flex flex-wrap items-end gap-2">
        <SelectField
          label="Move to"
          className="min-w-40 flex-1"
          value={target.id}
          options={places.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={setChosen}
        />
        <Button busy={busy} busyLabel="Moving…" onClick={() => moveAway(moved, target)}>
          {label}
        </Button>
      </div>
    ) : (
      <p className="text-small text-muted">No other piece in use to move {moved.length === 1 ? 'it' : 'them'} to.</p>
    );

  // The wording depends on whether costs were loaded, because with costs the list can also hold
  // tests that merely have a cost here and run elsewhere by default.
  return (
    <Section title={`${costs ? 'Tests run here' : 'Tests run here by default'} · ${rows.length}`}>
      <div ref={part} tabIndex={-1} className="flex flex-col gap-3 outline-none">
        {equipment.retired && defaults.length > 0 && (
          <div className="grid gap-2 rounded-sheet border border-late bg-late-tint p-3">
            <p className="font-semibold text-late">
              {count(defaults.length, 'test still runs', 'tests still run')} here by default, though the piece is retired.
            </p>
            {canMove && mover(defaults, defaults.length === 1 ? 'Move it' : 'Move them all')}
          </div>
        )}
        <ActionMessageArea>
          {problem && <Notice tone="problem">{problem}</Notice>}
          {done && <Notice tone="done">{done}</Notice>}
        </ActionMessageArea>
        {rows.length === 0 ? (
          <p className="text-muted">{costs ? 'No test runs here or has a cost here.' : 'No test runs here by default.'}</p>
        ) : (
          <ul aria-label={`Tests on ${equipment.name}`} className="overflow-clip rounded-field border">
            {rows.map(row => (
              <li key={row.testId} className="border-t first:border-t-0">
                <RowButton
                  row={row}
                  showsCosts={costs !== null}
                  isOpen={row.testId === openId}
                  onToggle={() => {
                    // A single id is stored, so opening one row closes the other. Pressing the
                    // open row again sets it to null.
                    setOpenId(openId === row.testId ? null : row.testId);
                    // Both messages belong to the previous action, so they are cleared when the
                    // user turns to another row.
                    setProblem(null);
                    setDone(null);
                  }}
                />
                {row.testId === openId && (
                  <div className="grid justify-items-start gap-2 bg-sheet px-3 py-2.5">
                    {shell.canOpenTarget('catalog-test') && (
                      <Button
                        size="sm"
                        onClick={() => shell.openTarget({ kind: 'catalog-test', id: row.testId, tab: 'Where it runs' })}
                      >
                        Open test
                      </Button>
                    )}
                    {canMove && !row.isDefault && !equipment.retired && (
                      <Button size="sm" disabled={busy} onClick={() => run(() => move([row], equipment))}>
                        Run it here by default
                      </Button>
                    )}
                    {canMove && row.isDefault && mover([row], 'Move')}
                    {costs && (
                      <p className="text-small text-muted">
                        A cost is never removed: a newer one replaces it from its day, on the test’s Where it runs.
                      </p>
                    )}
                  </div>
                )}
              </li>
            ))}
          </ul>
        )}
        {props.children}
      </div>
    </Section>
  );
}

/**
 * `showsCosts` tells "costs aren't available" apart from "this test has no cost": the first hides
 * the column, the second shows "No cost" in it.
 */
type RowButtonProps = { row: TestRow; showsCosts: boolean; isOpen: boolean; onToggle: () => void };

/**
 * The "Default" mark appears only together with costs. Without them, the section title already
 * says that the tests run here by default, so the mark would add nothing.
 */
const RowButton = ({ row, showsCosts, isOpen, onToggle }: RowButtonProps) => (
  <button
    type="button"
    aria-expanded={isOpen}
    onClick={onToggle}
    className={classes('flex w-full items-baseline gap-2 px-3 py-2 text-start hover:bg-hover', isOpen && 'bg-accent-tint')}
  >
    <span className="w-16 shrink-0 font-mono font-semibold wrap-anywhere">{row.shortCode}</span>
    <span className="min-w-0 flex-1 wrap-anywhere">{row.name}</span>
    {row.inactive && <Pill>Deactivated</Pill>}
    {showsCosts && row.isDefault && <Pill tone="info">Default</Pill>}
    {showsCosts && (
      <span className="font-mono whitespace-nowrap tabular-nums">
        {row.costPaise === null ? 'No cost' : formatRupees(row.costPaise)}
      </span>
    )}
  </button>
);

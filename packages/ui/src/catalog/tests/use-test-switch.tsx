/*
 * Switches a catalog test on or off, and keeps the request, the confirmation dialog and the undo
 * together in one hook. `ask` calls `switchTest` directly, or first opens the dialog by storing
 * the test in `asked` when active packages contain it. `switchTest` is the one path to the server:
 * the direct switch, the dialog's button and the undo all go through it, so they share its lock
 * and its error handling. After a success it may store the id in `undoable`, from which `undo` is
 * built, and then reloads.
 */
import type { CatalogTest, Package } from '@orvane/contracts';
import { Button, Dialog } from '@orvane/ui-kit';
import { type ReactNode, useRef, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { problemText } from '../../admin/kit/problems.ts';
import { TESTS_PROBLEMS } from '../catalog-problems.ts';

type Options = {
  api: Pick<Bridge, 'setTestActive'>;
  packages: readonly Package[];
  reload: () => Promise<unknown>;
  noteFailure: (error: unknown) => void;
  onProblem: (words: string | null) => void;
};

type TestSwitch = {
  /** Turns the test off or on, and asks first where packages would be sold without it. */
  ask: (test: CatalogTest) => void;
  /** Turns the test on again that was turned off last. */
  undo: { run: () => void; dismiss: () => void } | null;
  dialog: ReactNode;
};

export function useTestSwitch({ api, packages, reload, noteFailure, onProblem }: Options): TestSwitch {
  const [asked, setAsked] = useState<CatalogTest | null>(null);
  const [undoable, setUndoable] = useState<string | null>(null);
  const holding = ({ id }: CatalogTest) => packages.filter(one => one.active && one.testIds.includes(id));

  // A ref and not state, because a second press can come before the next render and must already
  // see the new value.
  const running = useRef(false);

  /** A press while an earlier one runs does nothing. */
  async function switchTest(id: string, active: boolean, canUndo: boolean) {
    if (running.current) return;
    running.current = true;
    // What the previous switch left behind goes before the request starts: its problem, the open
    // dialog and its undo.
    onProblem(null);
    setAsked(null);
    setUndoable(null);
    try {
      await api.setTestActive(id, active);
    } catch (error) {
      onProblem(problemText(error, TESTS_PROBLEMS));
      // This return skips the undo and the reload below, but `finally` still runs and releases the
      // lock.
      return noteFailure(error);
    } finally {
      running.current = false;
    }
    // Reached only after a success. The reload isn't awaited, and the lock is already free, so
    // another switch can start while the list is still loading.
    if (canUndo) setUndoable(id);
    reload();
  }

  const held = asked ? holding(asked) : [];
  return {
    ask(test) {
      if (test.active && holding(test).length > 0) return setAsked(test);
      // The old state doubles as `canUndo`: deactivating passes true, activating passes false. The
      // dialog's button and the undo itself pass false, so neither leaves an undo behind.
      switchTest(test.id, !test.active, test.active);
    },
    undo: undoable === null ? null : { run: () => switchTest(undoable, true, false), dismiss: () => setUndoable(null) },
    dialog: (
      <Dialog open={asked !== null} title={`Deactivate ${asked?.content.name}?`} onClose={() => setAsked(null)}>
        <div className="grid gap-2">
          <p>It is in {held.length === 1 ? 'this package' : 'these packages'}:</p>
          <ul>
            {held.map(({ id, name, shortCode }) => (
              <li key={id} className="font-semibold">
                {name} ({shortCode})
              </li>
            ))}
          </ul>
          <p>
            While the test is deactivated, these packages are offered without it, at the same price. Change the packages if they
            should not be.
          </p>
        </div>
        <div className="mt-5 flex justify-end gap-2">
          <Button size="sm" data-autofocus="" onClick={() => setAsked(null)}>
            Cancel
          </Button>
          <Button size="sm" variant="danger-filled" onClick={() => asked && switchTest(asked.id, false, false)}>
            Deactivate
          </Button>
        </div>
      </Dialog>
    ),
  };
}

/*
 * Switches a catalog test on or off, with a confirmation dialog in between when the test is active
 * and an active package contains it. `ask` either hands the change straight to `run` of the shared
 * active switch, or stores the test in `asked`, which opens the dialog, and the dialog's
 * Deactivate button then calls `run`. The caller has to render `dialog`, since a stored test waits
 * there for its answer. `undo` and `settled` come from the shared switch unchanged.
 */
import type { CatalogTest, Package } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, Dialog, FormFoot } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { type ActiveSwitch, useActiveSwitch } from '../../records/use-active-switch.ts';
import { TESTS_PROBLEMS } from '../catalog-problems.ts';

type Options = {
  api: Pick<Bridge, 'setTestActive'>;
  packages: readonly Package[];
  reload: () => Promise<unknown>;
  noteFailure: (error: unknown) => void;
  onProblem: (words: string | null) => void;
};

export type TestSwitch = Pick<ActiveSwitch, 'undo' | 'settled'> & {
  /**
   * Activates or deactivates the test. If packages contain the test, the user must confirm before it is deactivated, since the
   * packages would be sold without it.
   */
  ask: (test: CatalogTest) => void;
  dialog: ReactNode;
};

export function useTestActivation({ api, packages, ...options }: Options): TestSwitch {
  const [asked, setAsked] = useState<CatalogTest | null>(null);
  const { run, ...switching } = useActiveSwitch({ send: api.setTestActive, problems: TESTS_PROBLEMS, ...options });
  // Packages that are inactive themselves don't count, so a test that is only in those is
  // deactivated without a question.
  const holding = ({ id }: CatalogTest) => packages.filter(one => one.active && one.testIds.includes(id));

  const held = asked ? holding(asked) : [];
  return {
    ask(test) {
      // Nothing has been sent at this point: Cancel only clears `asked`, and the test stays as it
      // was.
      if (test.active && holding(test).length > 0) return setAsked(test);
      // An active test that no active package contains gives `run(id, false, true)`; an inactive
      // one gives `run(id, true, false)`.
      run(test.id, !test.active, test.active);
    },
    ...switching,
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
        <div className="mt-5">
          <FormFoot>
            <Button size="sm" data-autofocus="" onClick={() => setAsked(null)}>
              Cancel
            </Button>
            <Button
              size="sm"
              variant="danger-filled"
              onClick={() => {
                if (asked) run(asked.id, false, false);
                // The dialog closes at once and doesn't wait for the result of the request.
                setAsked(null);
              }}
            >
              Deactivate
            </Button>
          </FormFoot>
        </div>
      </Dialog>
    ),
  };
}

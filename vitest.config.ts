import { configDefaults, defineConfig } from 'vitest/config';
import { BaseSequencer } from 'vitest/node';

const IN_BROWSER = 'packages/**/*.browser.test.ts';
const IN_WINDOW = 'dev/e2e/**/*.test.ts';

/**
 * The slowest test files. They start first, because a slow file that starts last would still run after all others have finished.
 * The list is needed for a computer's first test run, when the test runner doesn't know yet which files are slow.
 */
const LONGEST =
  /\/((scenes|bench-scenes|next-record|next-record-by-key|session-gate|hands-ahead|typed-on)\.browser|faults|every-request|left-behind|printing|start-up|turns|window)\.test\.ts$/;

type Files = Parameters<BaseSequencer['sort']>[0];

class LongestFirst extends BaseSequencer {
  override async sort(files: Files): Promise<Files> {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: Files[number]) => LONGEST.test(moduleId);
    return [...sorted.filter(isLong), ...sorted.filter(file => !isLong(file))];
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    // These timeouts only stop tests that hang. They are long, because a test can take many times longer on a busy computer.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 45_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['packages/**/*.test.{ts,tsx}', 'src/**/*.test.ts', 'dev/**/*.test.ts'],
          exclude: [...configDefaults.exclude, IN_BROWSER, IN_WINDOW],
          // The test files of a worker share the loaded modules. So each file must undo its changes to a module's state.
          isolate: false,
          restoreMocks: true,
        },
      },
      // These tests run in a browser. It starts only if a test run includes some of them.
      {
        extends: true,
        test: {
          name: 'browser',
          include: [IN_BROWSER],
          globalSetup: 'packages/ui-kit/test/served-pages.ts',
          // The test files of a worker share its browser and its windows.
          isolate: false,
        },
      },
      // Tests of the whole application. Each test file starts the application anew.
      {
        extends: true,
        test: {
          name: 'window',
          include: [IN_WINDOW],
          globalSetup: 'dev/e2e/set-up.ts',
          setupFiles: 'dev/e2e/each-file.ts',
          isolate: false,
          // Some of these tests start the application several times.
          testTimeout: 180_000,
          hookTimeout: 180_000,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});

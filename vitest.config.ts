import { configDefaults, defineConfig } from 'vitest/config';
import { BaseSequencer } from 'vitest/node';

const IN_BROWSER = 'packages/**/*.browser.test.ts';
const IN_WINDOW = 'dev/e2e/**/*.test.ts';

/** The others run beside these, so they begin first. On a computer where no test ran before, the runner can't know. */
const LONGEST =
  /\/(scenes\.browser|bench-scenes\.browser|hands-ahead\.browser|typed-on\.browser|faults|every-request|left-behind|start-up|turns)\.test\.ts$/;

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
    // Only ends what hangs: a busy computer may take many times as long as a quiet one.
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
          // A worker reads the modules once for all its files, so none may leave anything changed behind.
          isolate: false,
          restoreMocks: true,
        },
      },
      // Only a run that holds such tests starts the browser.
      {
        extends: true,
        test: {
          name: 'browser',
          include: [IN_BROWSER],
          globalSetup: 'packages/ui-kit/test/served-pages.ts',
          // The files that a worker runs share its browser and its windows.
          isolate: false,
        },
      },
      // The whole application, started anew by each file.
      {
        extends: true,
        test: {
          name: 'window',
          include: [IN_WINDOW],
          globalSetup: 'dev/e2e/set-up.ts',
          setupFiles: 'dev/e2e/each-file.ts',
          isolate: false,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});

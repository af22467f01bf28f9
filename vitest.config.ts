import { configDefaults, defineConfig } from 'vitest/config';

const IN_BROWSER = 'packages/**/*.browser.test.ts';
const IN_WINDOW = 'dev/e2e/**/*.test.ts';

export default defineConfig({
  test: {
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
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});

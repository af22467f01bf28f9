import { configDefaults, defineConfig } from 'vitest/config';

const IN_BROWSER = 'packages/**/*.browser.test.ts';

export default defineConfig({
  test: {
    testTimeout: 20_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['packages/**/*.test.{ts,tsx}', 'src/**/*.test.ts', 'dev/**/*.test.ts'],
          exclude: [...configDefaults.exclude, IN_BROWSER],
        },
      },
      // Only a run that holds such tests starts the browser.
      { extends: true, test: { name: 'browser', include: [IN_BROWSER], globalSetup: 'packages/ui-kit/test/browser.ts' } },
    ],
  },
});

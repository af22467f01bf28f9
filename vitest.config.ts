import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['packages/**/*.test.{ts,tsx}', 'src/**/*.test.ts', 'dev/**/*.test.ts'],
    testTimeout: 20_000,
  },
});

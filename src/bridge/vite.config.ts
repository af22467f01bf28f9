import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

/** Builds a single script without imports, because `src/shell` injects the built script's text into the window. */
export default defineConfig({
  build: {
    lib: {
      entry: fileURLToPath(new URL('index.ts', import.meta.url)),
      formats: ['iife'],
      name: 'bridge',
      fileName: () => 'bridge.js',
    },
    outDir: fileURLToPath(new URL('../../dist', import.meta.url)),
    emptyOutDir: false,
  },
});

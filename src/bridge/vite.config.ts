import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

/** One script without imports, as the desktop layer puts it into the window. */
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

import { dirname, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';

const BUILT = fileURLToPath(new URL('../../dist/main', import.meta.url));

/** Modules that look for files beside themselves go on looking there, wherever the built file lies. */
const keepPlaces: Plugin = {
  name: 'keep-places',
  transform: (code, id) => ({
    code: code
      .replaceAll('import.meta.dirname', `(import.meta.dirname + ${JSON.stringify(`/${relative(BUILT, dirname(id))}`)})`)
      .replaceAll('import.meta.url', `new URL(${JSON.stringify(relative(BUILT, id))}, import.meta.url).href`),
    map: null, // every line stays where it was
  }),
};

/** The back end in a few files: finding its hundreds of modules one by one takes longer than the window's browser to start. */
export default defineConfig({
  plugins: [keepPlaces],
  ssr: { noExternal: ['zod'] },
  build: {
    ssr: fileURLToPath(new URL('index.ts', import.meta.url)),
    outDir: BUILT,
    emptyOutDir: true,
    target: 'node24',
    sourcemap: true,
    rolldownOptions: { output: { chunkFileNames: '[name].js' } },
  },
});

import { dirname, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';

const BUILT = fileURLToPath(new URL('../../dist/main', import.meta.url));

/**
 * Bundling moves the code to another folder. This plugin keeps `import.meta.dirname` and `import.meta.url` pointing to the source
 * files, so that modules find the files next to them.
 */
const keepPlaces: Plugin = {
  name: 'keep-places',
  transform: (code, id) => ({
    code: code
      .replaceAll('import.meta.dirname', `(import.meta.dirname + ${JSON.stringify(`/${relative(BUILT, dirname(id))}`)})`)
      .replaceAll('import.meta.url', `new URL(${JSON.stringify(relative(BUILT, id))}, import.meta.url).href`),
    map: null, // lines don't move, so no source map is needed
  }),
};

/** Bundles the back end into a few files, because loading hundreds of modules would delay the window. */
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

import { fileURLToPath } from 'node:url';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  // Its own pass writes for older browsers, where a light patch of a dark page turns dark too.
  plugins: [react(), tailwind({ optimize: false })],
  build: {
    outDir: '../../dist/window',
    emptyOutDir: true,
    // The page comes from this computer: one file each is quickest, and its policy lets no font or script stand inside others.
    assetsInlineLimit: 0,
    cssTarget: 'chrome129',
    modulePreload: false,
    chunkSizeWarningLimit: 5000,
  },
});

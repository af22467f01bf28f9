import { fileURLToPath } from 'node:url';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  // Tailwind's optimisation is off, because it adds styles for older browsers. These styles darken areas that must stay light in
  // the dark theme.
  plugins: [react(), tailwind({ optimize: false })],
  build: {
    outDir: '../../dist/window',
    emptyOutDir: true,
    // Files are never inlined: they load quickly from this computer, and the page's security policy blocks inline scripts and
    // fonts.
    assetsInlineLimit: 0,
    cssTarget: 'chrome129',
    modulePreload: false,
    chunkSizeWarningLimit: 5000,
  },
});

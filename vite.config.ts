import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { viteSingleFile } from 'vite-plugin-singlefile';
import { defineConfig } from 'vitest/config';
import { chineseTypeface } from './scripts/chinese-typeface.mjs';
import { keptApart } from './scripts/kept-apart.mjs';
import { quickPage } from './scripts/quick-page.mjs';

const lockup = readFileSync(new URL('branding/logo-dark-approved.jpg', import.meta.url));

export default defineConfig({
  envPrefix: 'VQ_',
  plugins: [
    keptApart('src/acceptance/records.ts'),
    chineseTypeface(),
    viteSingleFile({ removeViteModuleLoader: true }),
    quickPage(),
  ],
  define: { 'import.meta.env.OWNER_LOGO_SHA': JSON.stringify(createHash('sha256').update(lockup).digest('hex')) },
  build: {
    target: 'es2022',
    assetsInlineLimit: Number.MAX_SAFE_INTEGER,
    // Operations are told apart by their function names at run time.
    rolldownOptions: { output: { keepNames: true }, checks: { bundlerTimings: false } },
  },
  // A self-contained file has one entry, so the gallery is a second build into the same folder.
  environments: {
    gallery: { consumer: 'client', build: { emptyOutDir: false, rolldownOptions: { input: 'gallery.html' } } },
  },
  builder: {
    async buildApp(builder) {
      for (const name of ['client', 'gallery']) await builder.build(builder.environments[name]!);
    },
  },
  test: { include: ['{src,server,gallery}/**/*.test.ts'], environment: 'node', testTimeout: 120_000 },
});

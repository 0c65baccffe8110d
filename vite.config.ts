import { viteSingleFile } from 'vite-plugin-singlefile';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  envPrefix: 'VQ_',
  plugins: [viteSingleFile({ removeViteModuleLoader: true })],
  build: {
    target: 'es2022',
    assetsInlineLimit: Number.MAX_SAFE_INTEGER,
    // Operations are told apart by their function names at run time.
    rolldownOptions: { output: { keepNames: true } },
  },
  test: { include: ['src/**/*.test.ts', 'server/**/*.test.ts'], environment: 'node', testTimeout: 30_000 },
});

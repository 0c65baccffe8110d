import { defineConfig } from 'vite';

// Node 20 runs no TypeScript, so the service and its commands are built like the page.
export default defineConfig({
  envPrefix: 'VQ_',
  build: {
    ssr: true,
    target: 'node20',
    outDir: '.cache/service',
    rolldownOptions: { input: { main: 'server/main.ts', account: 'server/commands/account.ts' } },
  },
});

import { defineConfig } from 'vite';

// Node 20 runs no TypeScript, so the service and its commands are built like the page.
export default defineConfig({
  envPrefix: 'VQ_',
  build: {
    ssr: true,
    target: 'node20',
    outDir: '.cache/service',
    rolldownOptions: {
      input: {
        main: 'server/main.ts',
        account: 'server/commands/account.ts',
        backup: 'server/commands/backup.ts',
        requests: 'server/commands/requests.ts',
        'gallery-admin': 'server/commands/gallery-admin.ts',
      },
      // Of the page's modules only the rules that are called come along, not what the page sets up on import.
      treeshake: { moduleSideEffects: false },
    },
  },
});

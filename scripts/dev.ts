// Runs the client from its sources; edits to pages show without a restart.
import { join } from 'node:path';
import { createServer, type Plugin } from 'vite';
import { resolveDesktopDevRuntimeConfig } from '../src/main/utils/devRuntime.ts';
import { runClientWithService } from './runClient.ts';

const root = join(import.meta.dirname, '..');
const config = resolveDesktopDevRuntimeConfig(root, process.env);
if (config.isErr()) throw new Error(config.value.reason);
const { rendererPort, cdpPort } = config.value;
const address = { host: '127.0.0.1', port: rendererPort };

process.env.CORVANE_EDITION = 'local';
process.env.CORVANE_DESKTOP_ENABLE_CDP ??= 'true';
const server = await createServer({
  configFile: join(root, 'vite.config.ts'),
  // Pages keep the application's origin, and the main process fetches their files from here.
  base: '/dist/',
  server: { ...address, strictPort: true, hmr: { ...address, protocol: 'ws' } },
  plugins: [externalRefreshPreamble()],
});
await server.listen();
if (process.env.CORVANE_DESKTOP_ENABLE_CDP === 'true') {
  console.log(`To debug the pages, add localhost:${cdpPort} to the targets of chrome://inspect.`);
}
await runClientWithService(
  ['--inspect', '--conditions=corvane-local', join(root, 'src/main/index.ts')],
  { CORVANE_DESKTOP_ENV: 'development' },
);
await server.close();

/** The content security policy blocks inline scripts, React's refresh preamble among them. */
function externalRefreshPreamble(): Plugin {
  const path = '/@refresh-preamble.js';
  let preamble = '';
  return {
    name: 'external-refresh-preamble',
    resolveId: (id) => (id === path ? path : undefined),
    // Vite adds the base to imports by itself.
    load: (id) => (id === path ? preamble.replace('/dist/', '/') : undefined),
    transformIndexHtml: {
      order: 'post',
      handler: (html) =>
        html.replace(/<script type="module">(.*?)<\/script>/s, (_script, code: string) => {
          preamble = code;
          return `<script type="module" src="/dist${path}"></script>`;
        }),
    },
  };
}

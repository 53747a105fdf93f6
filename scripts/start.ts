import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { startDevService } from '../dev-service/index.ts';
import { buildApplication, builtApplication } from './buildApplication.ts';

const port = 18_650;
const root = join(import.meta.dirname, '..');

/** Starts the client for a newcomer: with a mail service on this machine and a sample mailbox. */
const [service] = await Promise.all([startServiceOnce(), buildApplication('local')]);

const client = spawn(process.execPath, [builtApplication, ...process.argv.slice(2)], {
  // Its output closes when the last client has ended, also one that started itself again.
  stdio: ['inherit', 'pipe', 'inherit'],
  env: {
    ...process.env,
    CORVANE_DEV_SERVICE_URL: `http://127.0.0.1:${port}`,
    ...(service && { NODE_EXTRA_CA_CERTS: service.certificateFile }),
  },
});
client.stdout.pipe(process.stdout);
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => client.kill(signal));
const [exitCode] = await once(client, 'close');
await service?.stop();
process.exitCode = exitCode ?? 1;

/** The service, unless a client that runs already has started it. */
async function startServiceOnce() {
  const answer = await fetch(`http://127.0.0.1:${port}/status.vantrel`).catch(() => undefined);
  if (answer?.ok) return undefined;
  return startDevService({ port, dataDirectory: join(root, '.local/dev-service') });
}

import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { startDevService } from '../dev-service/index.ts';
import { clara } from '../dev-service/sample/people.ts';
import { startDisplay } from '../tests/e2e/support/startDisplay.ts';
import { launchVariables } from './buildApplication.ts';

const port = 18_650;
const serviceUrl = `http://127.0.0.1:${port}`;
const dataDirectory = join(import.meta.dirname, '../.local/dev-service');

/** Whether another `npm start` or `npm run dev` is running the service already. */
export async function isServiceRunning(): Promise<boolean> {
  const response = await fetch(`${serviceUrl}/status.vantrel`).catch(() => undefined);
  return response?.ok ?? false;
}

/** Runs the client until it exits, and takes over its exit code. */
export async function runClient(nodeArguments: string[], environment: NodeJS.ProcessEnv = {}) {
  const screen = await provideScreen();
  const client = spawn(process.execPath, [...nodeArguments, ...process.argv.slice(2)], {
    // The pipe closes when the last client has exited, including one that relaunched itself.
    stdio: ['inherit', 'pipe', 'inherit'],
    env: { ...process.env, ...screen?.variables, ...launchVariables, ...environment },
  });
  client.stdout.pipe(process.stdout);
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, () => client.kill(signal));
  }
  const [exitCode] = await once(client, 'close');
  process.exitCode = exitCode ?? 1;
  await screen?.stop();
}

/** On a machine without a screen, such as a server, the client runs on a virtual one. */
async function provideScreen() {
  if (process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return undefined;
  const { name, stop } = await startDisplay('1440x900');
  console.log(
    `There is no screen here: the client runs on the virtual display ${name}.\n` +
      `To see and use it, run "x11vnc -localhost -forever -display ${name}" and open localhost:5900 in a VNC viewer.`,
  );
  return { variables: { DISPLAY: name }, stop };
}

/**
 * Keeps the development service running. One that another run has started is used as long as it lasts,
 * and replaced then. Returns how to stop it.
 */
async function keepService(): Promise<() => Promise<void>> {
  const start = async () =>
    (await isServiceRunning()) ? undefined : startDevService({ port, dataDirectory });
  let service = await start();
  service?.control.setNotices({ email: clara.email, banners: describeMissingFont() });
  let isEnded = false;
  async function replaceLost() {
    while (!service && !isEnded) {
      await wait(1000, undefined, { ref: false });
      // The other run may still hold its port.
      service = await start().catch(() => undefined);
    }
  }
  const replacing = replaceLost();
  return async () => {
    isEnded = true;
    await replacing;
    await service?.stop();
  };
}

/** Runs the client against the development service. */
export async function runClientWithService(
  nodeArguments: string[],
  environment: NodeJS.ProcessEnv = {},
) {
  const stopService = await keepService();
  await runClient(nodeArguments, {
    ...environment,
    CORVANE_DEV_SERVICE_URL: serviceUrl,
    // Several accounts side by side, which a service allows its users from their second start on.
    USE_ACCOUNT_SESSION_V2: process.env.USE_ACCOUNT_SESSION_V2 ?? 'true',
    NODE_EXTRA_CA_CERTS: join(dataDirectory, 'certificate.pem'),
  });
  await stopService();
}

/** Nobody reads the console of a client that is on the screen. */
function describeMissingFont(): { message: string }[] {
  const { status, stdout } = spawnSync('fc-list', [':lang=ja']);
  if (status !== 0 || stdout.length > 0) return [];
  return [
    {
      message:
        'Chinese, Japanese and Korean text shows as boxes: install the package “fonts-noto-cjk”.',
    },
  ];
}

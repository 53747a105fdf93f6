/*
 * Spawns the development service, waits until it prints its address, signs in once and returns an
 * object that test runtimes accept as a service. The object also carries the access token for
 * direct requests and `send` for the control routes. Disposing of it ends the process.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { sampleEmail } from 'corvane-testing/node';
import type { DevService } from '../../dev-service/index.ts';

/** The development service in its own process, so that its work is not taken for the client's. */
export async function startServiceProcess(mails: number) {
  const program = join(import.meta.dirname, '../../dev-service/main.ts');
  // Port 0 lets the system pick a free one. Output is piped to read the address, while errors go
  // to the terminal.
  const child = spawn(process.execPath, [program, '--port', '0', '--mails', `${mails}`], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // The first line is JSON and also the sign that requests can begin.
  const [line] = await once(createInterface(child.stdout), 'line');
  const { url, certificateFile, controlToken } = JSON.parse(line);

  // Acts on the sample account unless `parameters` names another `email`. It returns the raw text,
  // so callers parse the `result` themselves.
  async function send(operation: keyof DevService['control'], parameters: object = {}) {
    const response = await fetch(`${url}/control/${operation}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: `Bearer ${controlToken}` },
      body: JSON.stringify({ email: sampleEmail, ...parameters }),
    });
    if (!response.ok) throw new Error(await response.text());
    return response.text();
  }

  const tokens: ReturnType<DevService['control']['signIn']> = JSON.parse(
    await send('signIn'),
  ).result;
  return {
    url,
    certificateFile,
    send,
    accessToken: tokens.accessToken,
    // Signing in is all that the test runtime needs of the controls.
    control: { signIn: () => tokens } as unknown as DevService['control'],
    // Waits for the exit, so that the process is gone once disposal is over.
    async [Symbol.asyncDispose]() {
      child.kill();
      await once(child, 'exit');
    },
  };
}

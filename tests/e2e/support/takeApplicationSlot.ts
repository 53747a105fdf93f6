import { createServer, type Server } from 'node:net';
import { availableParallelism } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';

/** A whole application keeps one to two cores busy. */
const slotCount = Math.max(1, Math.floor(availableParallelism() / 2));

/**
 * Waits for one of the machine's slots and returns a function that releases it. A slot is an
 * abstract socket, so the kernel also releases it when the process dies.
 */
export async function takeApplicationSlot(): Promise<() => void> {
  for (;;) {
    for (let slot = 0; slot < slotCount; slot++) {
      const server = await listen(`\0corvane-e2e-slot-${slot}`);
      if (server) return () => void server.close();
    }
    await wait(100);
  }
}

function listen(path: string): Promise<Server | undefined> {
  return new Promise((resolve) => {
    const server = createServer().unref();
    server.once('error', () => resolve(undefined));
    server.listen(path, () => resolve(server));
  });
}

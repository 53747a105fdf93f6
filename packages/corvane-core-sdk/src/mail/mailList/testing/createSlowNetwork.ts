import { setImmediate } from 'node:timers/promises';
import { type EitherResult, err } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';

interface Transfer {
  send: () => Promise<EitherResult<unknown>>;
  deliver: (result: EitherResult<unknown>) => void;
  response?: EitherResult<unknown>;
}

/** A request client on which nothing moves until the test says so, which makes races repeatable. */
export function createSlowNetwork(client: RequestClient) {
  const transfers: Transfer[] = [];

  const requestClient: RequestClient = {
    request: (key, parameters) =>
      new Promise((resolve) => {
        const deliver = resolve as Transfer['deliver'];
        transfers.push({ send: () => client.request(key, parameters), deliver });
      }),
  };

  /** Moves one request to the service, or its response back to the model. */
  async function advance(index: number, { fails = false } = {}) {
    const transfer = transfers[index];
    if (!transfer) return;
    const result = fails ? err({ code: 'http:503', reason: 'unavailable' }) : transfer.response;
    if (!result) {
      transfer.response = await transfer.send();
      return;
    }
    transfers.splice(index, 1);
    transfer.deliver(result);
    await setImmediate();
  }

  return {
    requestClient,
    advance,
    pendingCount: () => transfers.length,
    async drain() {
      await setImmediate();
      for (let steps = 0; transfers.length > 0; steps++) {
        if (steps > 2000) throw new Error('The model never stops sending requests.');
        await advance(0);
      }
    },
  };
}

import { createHash } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import type { ServiceResponse } from '../http/ServiceResponse.ts';

export interface BadConnectionOptions {
  /** The same seed delays and loses the same responses. */
  seed: number;
  longestDelayMs: number;
  /** The share of responses that get lost, from 0 to 1. */
  lossRate: number;
}

/**
 * Delays each response by a time of its own, so that responses overtake each other, and loses some
 * after the service has acted.
 */
export class BadConnection {
  readonly #options: BadConnectionOptions;
  readonly #counts = new Map<string, number>();

  constructor(options: BadConnectionOptions) {
    this.#options = options;
  }

  /** Takes the name of the request, since requests of different kinds arrive in no certain order. */
  async carry(name: string, response: ServiceResponse): Promise<ServiceResponse> {
    const { seed, longestDelayMs, lossRate } = this.#options;
    const count = (this.#counts.get(name) ?? 0) + 1;
    this.#counts.set(name, count);
    const hash = createHash('sha256').update(`${seed} ${name} ${count}`).digest();
    const [delay, loss] = [hash.readUInt32LE(0) / 2 ** 32, hash.readUInt32LE(4) / 2 ** 32];
    await wait(delay * longestDelayMs, undefined, { ref: false });
    return loss < lossRate ? { isCut: true } : response;
  }
}

import type { Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type { Route } from '../http/Router.ts';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import type { ServiceResponse } from '../http/ServiceResponse.ts';
import { BadConnection, type BadConnectionOptions } from './BadConnection.ts';
import { type Distortion, distort } from './distort.ts';
import { type Failure, failWith } from './Failure.ts';

/** Lets tests count requests, slow them down and make them fail, by request key or by path. */
export class Switches {
  readonly #failures = new Map<string, Failure[]>();
  readonly #delays = new Map<string, number>();
  readonly #holds = new Map<string, PromiseWithResolvers<void>>();
  readonly #counts = new Map<string, number>();
  readonly #connections = new Set<Socket>();
  #badConnection?: BadConnection;
  #distortion?: Distortion;
  #failureOfEach?: { failure: Failure; times: number };
  /** How often each path has been requested since. */
  readonly #attempts = new Map<string, number>();

  /**
   * Returns a route's request as the switches say, and as the route does where they say nothing.
   */
  async handle(route: Route, request: ServiceRequest): Promise<ServiceResponse> {
    const names = [...(route.keys ?? []), route.path];
    for (const name of names) this.#counts.set(name, (this.#counts.get(name) ?? 0) + 1);
    await Promise.all(names.map((name) => this.#holds.get(name)?.promise));
    const delay = Math.max(0, ...names.map((name) => this.#delays.get(name) ?? 0));
    if (delay > 0) await wait(delay, undefined, { ref: false });
    const failing = names.find((name) => this.#failures.get(name)?.length);
    const failure =
      failing === undefined ? this.#failFirst(route) : this.#failures.get(failing)?.shift();
    const handle = () => route.handle(request);
    const sent = await (failure === undefined ? handle() : failWith(failure, route, handle));
    const isData = route.keys || route.path.startsWith('/v1/');
    const response = isData && this.#distortion ? distort(this.#distortion, sent) : sent;
    return route.keys && this.#badConnection
      ? this.#badConnection.carry(names.join(), response)
      : response;
  }

  /** Makes the next requests fail, one for each failure. */
  failNext(name: string, failures: Failure[]): void {
    this.#failures.set(name, [...(this.#failures.get(name) ?? []), ...failures]);
  }

  /** Makes the first requests of every path fail. */
  failEach(failure: Failure, times: number): void {
    this.#failureOfEach = { failure, times };
  }

  /** The paths whose latest request `failEach` has made fail. */
  listFailed(): string[] {
    const { times = 0 } = this.#failureOfEach ?? {};
    return [...this.#attempts].filter(([, count]) => count <= times).map(([path]) => path);
  }

  #failFirst({ path }: Route): Failure | undefined {
    if (!this.#failureOfEach) return undefined;
    const { failure, times } = this.#failureOfEach;
    const attempt = (this.#attempts.get(path) ?? 0) + 1;
    this.#attempts.set(path, attempt);
    return attempt <= times ? failure : undefined;
  }

  /** Holds every response back for some time; 0 ends it. */
  delay(name: string, milliseconds: number): void {
    this.#delays.set(name, milliseconds);
  }

  /** Holds requests back until they are released. */
  hold(name: string): void {
    if (!this.#holds.has(name)) this.#holds.set(name, Promise.withResolvers());
  }

  release(name: string): void {
    this.#holds.get(name)?.resolve();
    this.#holds.delete(name);
  }

  /** Responses to request keys are delayed and lost at random, until `reset`. */
  disturb(options: BadConnectionOptions): void {
    this.#badConnection = new BadConnection(options);
  }

  /** Writes all responses differently, until `reset`. */
  distort(distortion: Distortion): void {
    this.#distortion = distortion;
  }

  noteConnection(connection: Socket): void {
    if (this.#connections.has(connection)) return;
    this.#connections.add(connection);
    connection.once('close', () => this.#connections.delete(connection));
  }

  /** Nothing written to the present connections arrives any more, but they stay open. */
  freezeConnections(): void {
    for (const connection of this.#connections) connection.write = () => false;
  }

  /** How often each key and path was requested. */
  countRequests(): Record<string, number> {
    return Object.fromEntries(this.#counts);
  }

  /** Lets everything go its way again and counts from 0. */
  reset(): void {
    for (const name of this.#holds.keys()) this.release(name);
    this.#badConnection = undefined;
    this.#distortion = undefined;
    this.#failureOfEach = undefined;
    for (const each of [this.#failures, this.#delays, this.#counts, this.#attempts]) each.clear();
  }
}

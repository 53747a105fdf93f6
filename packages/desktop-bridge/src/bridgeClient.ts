import type { BridgeProvider } from './bridgeProvider.ts';
import type { EventArguments, EventName, FragmentContract } from './fragmentContract.ts';

/** Comes first among a listener's arguments. */
export interface PushEvent {
  namespace: string;
  eventName: string;
}

export type BridgeClient<Bridge> = {
  readonly [Namespace in keyof Bridge]: Bridge[Namespace] extends FragmentContract
    ? FragmentClient<Bridge[Namespace]>
    : never;
};

export type FragmentClient<Contract extends FragmentContract> = {
  readonly [Name in keyof Contract['methods']]: Contract['methods'][Name] extends (
    ...args: infer Arguments
  ) => infer Outcome
    ? (...args: Arguments) => Promise<Awaited<Outcome>>
    : never;
} & {
  /** Listens to an event that the main process pushes; returns an unsubscribe function. */
  on<Name extends EventName<Contract>>(
    eventName: Name,
    listener: (event: PushEvent, ...args: EventArguments<Contract, Name>) => void,
  ): () => void;
};

/** The page's end of the bridge, which the main process installs in the application's own pages. */
export function readBridgeProvider(globalName: string): BridgeProvider | undefined {
  return (globalThis as Record<string, unknown>)[globalName] as BridgeProvider | undefined;
}

/** Turns a page's end of the bridge into calls such as `norvo.platform.getPlatform()`. */
export function createBridgeClient<Bridge>(provider: BridgeProvider): BridgeClient<Bridge> {
  return accessPath((namespace) =>
    accessPath((method) =>
      method === 'on'
        ? (eventName: string, listener: () => void) => provider.on(namespace, eventName, listener)
        : (...args: unknown[]) => provider.invoke(namespace, method, args),
    ),
  ) as BridgeClient<Bridge>;
}

/** An object that makes its members when they are first requested. */
function accessPath(makeMember: (name: string) => unknown): object {
  const members = new Map<string, unknown>();
  return new Proxy(Object.freeze({}), {
    get(_target, name) {
      // A promise that settles with such an object requests `then`.
      if (typeof name !== 'string' || name === 'then') return undefined;
      if (!members.has(name)) members.set(name, makeMember(name));
      return members.get(name);
    },
  });
}

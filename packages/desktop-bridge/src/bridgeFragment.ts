import type { BridgePage, CallEvent } from './bridgePage.ts';
import type { EventArguments, EventName, FragmentContract } from './fragmentContract.ts';

/** The handlers of a namespace: each gets the call event first, then the page's arguments. */
export type FragmentApi<Contract extends FragmentContract> = {
  readonly [Name in keyof Contract['methods']]: Contract['methods'][Name] extends (
    ...args: infer Arguments
  ) => infer Outcome
    ? (event: CallEvent, ...args: Arguments) => Outcome | Promise<Awaited<Outcome>>
    : never;
};

/** How a fragment reaches the pages once it is registered. */
export interface PagePush {
  send(target: BridgePage, namespace: string, eventName: string, ...args: readonly unknown[]): void;
  sendGlobal(namespace: string, eventName: string, ...args: readonly unknown[]): void;
}

/** A namespace of main-process methods that pages can call, and its pushes to them. */
export class BridgeFragment<Contract extends FragmentContract = FragmentContract> {
  readonly namespace: string;
  readonly api: FragmentApi<Contract>;
  bridge: PagePush | undefined;

  constructor(namespace: string, api: FragmentApi<Contract>) {
    this.namespace = namespace;
    this.api = api;
  }

  bind(bridge: PagePush): void {
    this.bridge = bridge;
  }

  /** Sends an event to every page that listens to it. */
  send<Name extends EventName<Contract>>(
    eventName: Name,
    ...args: EventArguments<Contract, Name>
  ): void {
    this.#boundBridge().sendGlobal(this.namespace, String(eventName), ...args);
  }

  /** Sends an event to one page. */
  sendToWebcontents<Name extends EventName<Contract>>(
    target: BridgePage,
    eventName: Name,
    ...args: EventArguments<Contract, Name>
  ): void {
    this.#boundBridge().send(target, this.namespace, String(eventName), ...args);
  }

  #boundBridge(): PagePush {
    if (!this.bridge) throw new Error('fragment is not bind to bridge');
    return this.bridge;
  }
}

/** A window whose page has a bridge, as the desktop host shows it. */
export interface BridgePage {
  readonly id: number;
  readonly messages: {
    handle(
      channel: string,
      handler: (event: { sender: BridgePage }, ...args: unknown[]) => unknown,
    ): void;
    send(channel: string, ...args: unknown[]): void;
  };
}

/** Tells a handler which page calls. */
export interface CallEvent {
  readonly sender: BridgePage;
}

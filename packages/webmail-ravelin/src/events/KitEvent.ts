/** One firing of an event. Handlers get it as their second argument. */
export class KitEvent {
  private isStopped: 0 | 1 = 0;

  /** Skips the remaining handlers. After a `Before…` event, the caller also abandons its work. */
  stopImmediatePropagation(): void {
    this.isStopped = 1;
  }

  isImmediatePropagationStopped(): 0 | 1 {
    return this.isStopped;
  }
}

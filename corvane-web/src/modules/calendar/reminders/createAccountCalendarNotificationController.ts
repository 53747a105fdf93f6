import type { EitherResult } from 'corvane-err-utils';

/** Resolves to the function that stops the account's scheduler. */
export type StartScheduler = (
  accountId: string,
  isActive: () => boolean,
) => Promise<EitherResult<() => void>>;

/** Runs at most one reminder scheduler per account. */
export function createAccountCalendarNotificationController({ start }: { start: StartScheduler }) {
  const registrations = new Map<string, () => void>();

  /** Returns the function that disposes the account's scheduler. */
  function subscribe(accountId: string): () => void {
    const registered = registrations.get(accountId);
    if (registered) return registered;

    let isActive = true;
    let stop: (() => void) | undefined;
    function dispose() {
      if (!isActive) return;
      isActive = false;
      stop?.();
      registrations.delete(accountId);
    }
    registrations.set(accountId, dispose);

    void start(accountId, () => isActive).then((started) => {
      if (started.isErr()) dispose();
      else if (isActive) stop = started.value;
      else started.value();
    });
    return dispose;
  }

  return { subscribe };
}

import { getLogger } from '../../../monitor/logger.ts';

const logger = getLogger('main.service.pstMailbox');

/** Tracks at most one cancellable background task for each mailbox. */
export function createMailboxTasks() {
  const tasks = new Map<string, { controller: AbortController; done: Promise<void> }>();
  let isClosed = false;

  /** Resolves once the task, if there is one, has ended. */
  async function stop(accountId: string): Promise<void> {
    const task = tasks.get(accountId);
    task?.controller.abort();
    await task?.done;
  }

  return {
    isRunning: (accountId: string) => tasks.get(accountId)?.controller.signal.aborted === false,
    start(accountId: string, run: (signal: AbortSignal) => Promise<void>): void {
      if (isClosed || tasks.has(accountId)) return;
      const controller = new AbortController();
      const done = run(controller.signal)
        .catch((exception) => logger.error(`task of mailbox ${accountId} failed`, exception))
        .finally(() => tasks.delete(accountId));
      tasks.set(accountId, { controller, done });
    },
    stop,
    /** Also refuses all later tasks. */
    async stopAll(): Promise<void> {
      isClosed = true;
      await Promise.all([...tasks.keys()].map(stop));
    },
  };
}

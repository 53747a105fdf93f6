/** Where a logger's lines go; `level` false silences it. */
export interface ConsoleTransport<Message> {
  (message: Message): void;
  level: string | false;
}

/**
 * Keeps logging from failing once nobody reads the console any more, as when the terminal that
 * started the application is closed.
 */
export function guardConsoleTransport<Message>(
  transport: ConsoleTransport<Message>,
  stdout: NodeJS.WritableStream,
  stderr: NodeJS.WritableStream,
): ConsoleTransport<Message> {
  let isPipeBroken = false;

  function handleError(error: unknown): void {
    if (!(error instanceof Error && 'code' in error && error.code === 'EPIPE')) throw error;
    isPipeBroken = true;
    transport.level = false;
  }

  stdout.on('error', handleError);
  stderr.on('error', handleError);

  function guarded(message: Message): void {
    if (isPipeBroken) return;
    try {
      transport(message);
    } catch (error) {
      handleError(error);
    }
  }

  return Object.defineProperty(guarded as ConsoleTransport<Message>, 'level', {
    get: () => transport.level,
    set: (level: string | false) => {
      transport.level = level;
    },
  });
}

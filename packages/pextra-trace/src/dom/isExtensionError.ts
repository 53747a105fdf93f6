const extensionPath = /^(chrome|moz|safari-web)-extension:\/\//;

/** Whether an error was raised by a browser extension, whoever called it. */
export function isExtensionError(event: ErrorEvent | PromiseRejectionEvent): boolean {
  if ('filename' in event && event.filename) return extensionPath.test(event.filename);
  const cause: unknown = 'reason' in event ? event.reason : event.error;
  if (!(cause instanceof Error) || typeof cause.stack !== 'string') return false;
  const frame = cause.stack.split('\n').find((line) => /^\s*at /.test(line));
  return /^\s*at (?:.*\()?chrome-extension:\/\//.test(frame ?? '');
}

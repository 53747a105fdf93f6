// The page's bundler knows. Node has no such flag, and tests run commands from outside.
export const isDevelopment =
  (import.meta as { env?: { MODE?: string } }).env?.MODE === 'development';

const storageKey = 'debug:ostrand:run';

let handlers: ReadonlySet<string> | undefined;

/** The debug keys that a developer has switched on in this browser. */
export function getDebugHandlers(): ReadonlySet<string> {
  handlers ??= readHandlers();
  return handlers;
}

function readHandlers(): ReadonlySet<string> {
  const value = typeof localStorage === 'undefined' ? null : localStorage.getItem(storageKey);
  return new Set(value ? value.split(',').map((key) => key.trim()) : []);
}

export function createDebug(): (key: string, ...messages: unknown[]) => void {
  const enabled = getDebugHandlers();
  return (key, ...messages) => {
    if (enabled.size === 0) return;
    if (enabled.has('*') || enabled.has(key)) console.debug(`[${key}]`, ...messages);
  };
}

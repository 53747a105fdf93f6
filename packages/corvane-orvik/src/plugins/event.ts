import type { Core } from '../core/Core.ts';
import type { Fields } from '../core/values.ts';

export const ARGUMENTS_ORDER = ['ec', 'ea', 'el', 'et'] as const;

/** Logs an event: its name, up to three further values, and a record of other fields at the end. */
export type SendEvent = (...args: unknown[]) => void;

type Warn = { console: { warn: (...parts: unknown[]) => void } };

export function sendEventWrapper(scope: Warn, tracker: Pick<Core, 'log'>): SendEvent {
  const warn = (text: string) => scope.console.warn('[ORVIK tracker-plugin-event]', text);
  return (...args) => {
    if (args.length === 0) return warn('At lease one augument');
    const named: Fields = {};
    for (const [index, value] of args.entries()) {
      const isLast = index === args.length - 1;
      const field = ARGUMENTS_ORDER[index];
      if (typeof value === 'object') {
        if (isLast) Object.assign(named, value);
        else if (index > 0) return warn('Only the last argument can be object type');
      } else if (field && (typeof value === 'string' || typeof value === 'number')) {
        named[field] = value;
      }
    }
    const { ec, ea, el, et = 'CLK', xpath, ...others } = named;
    try {
      tracker.log('event', { ...others, p1: ec, p2: ea, p3: el, p4: et, p5: xpath });
    } catch {
      // An event that can't be logged is no concern of the caller's.
    }
  };
}

/** Lets the application log named events. */
export const ORVIKPluginEvent = (tracker: Core): SendEvent => sendEventWrapper(globalThis, tracker);

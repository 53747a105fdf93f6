import type { EventHandler } from '../events/eventTarget.ts';
import type { KitEvents } from '../events/KitEvents.ts';
import type { ShowHandlers } from './showArgs.ts';

/** Adds a handler to those of one showing, after the ones that are there. Returns the same record. */
export function appendOnForShow<
  Handlers extends ShowHandlers | null | undefined,
  Name extends keyof KitEvents,
>(handlers: Handlers, name: Name, handler: EventHandler<Name>): Handlers {
  if (!handlers) return handlers;
  const present = handlers[name];
  const added = present ? [present, handler].flat() : handler;
  Object.assign(handlers, { [name]: added });
  return handlers;
}

/** Adds all handlers of the source. Returns the target. */
export function extendOnForShow<Handlers extends ShowHandlers | null | undefined>(
  target: Handlers,
  source: ShowHandlers | null | undefined,
): Handlers {
  for (const [name, handlers] of Object.entries(source ?? {})) {
    for (const handler of [handlers].flat()) {
      appendOnForShow(target, name as keyof KitEvents, handler as EventHandler<keyof KitEvents>);
    }
  }
  return target;
}

/*
 * Gives any class that mixes it in named events, with the handlers kept outside of the object in a
 * weak map. The entry is made at first use and holds the handlers by name. The first handler of a
 * lower-case name also attaches a native listener, which passes the browser's event on through
 * `fire`; removing the last one detaches it. Disposing goes through `off` for each name, so native
 * listeners are detached the same way.
 */
import { createMixin } from '../class/Mixin.ts';
import { bind, unbindByFunc } from '../dom/listeners.ts';
import { KitEvent } from './KitEvent.ts';
import type { EventData } from './KitEvents.ts';

export type EventHandler<Names extends string = string> = (
  data: EventData<Names>,
  event: KitEvent,
) => void;

export interface EventTargetMembers {
  /** The element whose native events (`click`, `keydown`, …) this object fires too. */
  cfg_get_event_target?: (() => EventTarget | null | undefined) | null;
  /** Several names are separated by spaces. */
  on<Names extends string>(names: Names, handler: EventHandler<Names>): void;
  /** Without a handler, removes all of this name. */
  off<Name extends string>(name: Name, handler?: EventHandler<Name>): void;
  /** Without a handler, removes nothing. */
  offByFunc<Name extends string>(name: Name, handler: EventHandler<Name> | null | undefined): void;
  fire<Name extends string>(
    name: Name,
    ...data: undefined extends EventData<Name> ? [data?: EventData<Name>] : [data: EventData<Name>]
  ): KitEvent;
}

type AnyHandler = (data: never, event: KitEvent) => void;

interface Registrations {
  handlers: Map<string, AnyHandler[]>;
  /** Where each native event is listened for. */
  boundTargets: Map<string, EventTarget>;
  /**
   * One function for all names of an object, so that unbinding can find it again.
   */
  nativeListener: (event: Event) => void;
}

/**
 * The listener refers back to its object, but a weak map does not keep a key alive through its own
 * value.
 */
const registrationsByObject = new WeakMap<EventTargetMembers, Registrations>();

/**
 * Named events. A native event is listened for on the event target only while it has a handler;
 * its name is in lower case, and those of the kit start with a capital.
 */
export const eventTarget = createMixin<EventTargetMembers>({
  mixinName: 'eventTarget',

  dispose() {
    // `off` deletes names during this loop, which a map's iterator allows. It needs the bound
    // targets, so the entry itself goes last.
    for (const name of registrationsByObject.get(this)?.handlers.keys() ?? []) this.off(name);
    registrationsByObject.delete(this);
  },

  members: {
    on(names, handler) {
      const { handlers } = getRegistrations(this);
      for (const name of names.split(' ').filter(Boolean)) {
        const registered = handlers.get(name);
        if (registered) {
          // The same handler can be added twice and then runs twice. `off` removes both at once.
          registered.push(handler as AnyHandler);
        } else {
          handlers.set(name, [handler as AnyHandler]);
          bindOrUnbindNative(this, name, true);
        }
      }
    },

    off(name, handler) {
      const { handlers } = getRegistrations(this);
      const registered = handlers.get(name) ?? [];
      const remaining = handler ? registered.filter((other) => other !== handler) : [];
      if (remaining.length > 0) {
        handlers.set(name, remaining);
      } else if (handlers.delete(name)) {
        // Reached only if the name had handlers and now has none, so other handlers never lose
        // their native listener.
        bindOrUnbindNative(this, name, false);
      }
    },

    offByFunc(name, handler) {
      if (handler) this.off(name, handler);
    },

    fire(name, ...[data]) {
      const event = new KitEvent();
      const { handlers } = getRegistrations(this);
      // Goes through a copy, so a handler that is added meanwhile waits for the next firing.
      for (const handler of [...(handlers.get(name) ?? [])]) {
        // An earlier handler may have removed this one, which must then not run any more.
        if (!handlers.get(name)?.includes(handler)) continue;
        handler.call(this, data as never, event);
        if (event.isImmediatePropagationStopped()) break;
      }
      return event;
    },
  },
});

function getRegistrations(object: EventTargetMembers): Registrations {
  let registrations = registrationsByObject.get(object);
  if (!registrations) {
    registrations = {
      handlers: new Map(),
      boundTargets: new Map(),
      nativeListener: (event) => {
        // The native event becomes the data. Stopping the kit's event skips handlers of this
        // object only, and the native one goes on.
        object.fire(event.type, event);
      },
    };
    registrationsByObject.set(object, registrations);
  }
  return registrations;
}

function bindOrUnbindNative(object: EventTargetMembers, name: string, isBound: boolean): void {
  if (name !== name.toLowerCase()) return;
  const { boundTargets, nativeListener } = getRegistrations(object);
  if (isBound) {
    // The target has to exist when a name gets its first handler. Without one the handler still
    // answers to `fire`, but further handlers of that name do not look for the target again.
    const target = object.cfg_get_event_target?.();
    if (!target) return;
    // Remembered, because the getter may return another element by the time of unbinding.
    boundTargets.set(name, target);
    bind(target, name, nativeListener);
  } else {
    unbindByFunc(boundTargets.get(name), name, nativeListener);
    boundTargets.delete(name);
  }
}

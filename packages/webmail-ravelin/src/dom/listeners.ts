interface BoundListener {
  name: string;
  listener: (event: Event) => void;
}

const boundListeners = new WeakMap<EventTarget, BoundListener[]>();

type Target = EventTarget | null | undefined;

/** Listens for one event, or for several whose names are separated by spaces. */
export function bind<Name extends string>(
  target: Target,
  names: Name,
  listener: (
    event: Name extends keyof HTMLElementEventMap ? HTMLElementEventMap[Name] : Event,
  ) => void,
): void {
  if (!target) return;
  const bound = boundListeners.get(target) ?? [];
  boundListeners.set(target, bound);
  for (const name of splitNames(names)) {
    bound.push({ name, listener: listener as BoundListener['listener'] });
    target.addEventListener(name, listener as BoundListener['listener']);
  }
}

/** Listens for one firing of a single event. */
export function bindOnce(target: Target, name: string, listener: () => void): void {
  const trimmedName = name.trim();
  if (trimmedName.includes(' ')) throw new Error('unsupport');
  const once = () => {
    listener();
    unbindByFunc(target, trimmedName, once);
  };
  bind(target, trimmedName, once);
}

/**
 * Removes listeners that were added with `bind`: of all names without `names`, and all of a name
 * without `listener`.
 */
export function unbind(target: Target, names?: string, listener?: (event: never) => void): void {
  if (!target) return;
  const selectedNames = names === undefined ? null : splitNames(names);
  const remaining = (boundListeners.get(target) ?? []).filter((bound) => {
    const isSelected =
      (!selectedNames || selectedNames.includes(bound.name)) &&
      (!listener || bound.listener === listener);
    if (isSelected) target.removeEventListener(bound.name, bound.listener);
    return !isSelected;
  });
  if (remaining.length > 0) boundListeners.set(target, remaining);
  else boundListeners.delete(target);
}

/** Like `unbind`, but removes nothing when an argument is missing. */
export function unbindByFunc(
  target: Target,
  names: string | null | undefined,
  listener: ((event: never) => void) | null | undefined,
): void {
  if (target && names && listener) unbind(target, names, listener);
}

export function trigger(target: Target, name: string, event?: Event): void {
  target?.dispatchEvent(event ?? new Event(name, { bubbles: true, cancelable: true }));
}

export function ready(listener: (event: Event) => void): void {
  bind(window, 'ready', listener);
}

function splitNames(names: string): string[] {
  return names.split(' ').filter(Boolean);
}

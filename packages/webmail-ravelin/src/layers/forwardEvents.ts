import type { EventTargetMembers } from '../events/eventTarget.ts';
import type { KitEvent } from '../events/KitEvent.ts';

/** Events that a component and its layer both have. */
const ownEvents = new Set(['BeforeShow', 'AfterShow', 'BeforeHide', 'AfterHide', 'EscKeyHide']);

/** The target also fires the events of the source, but not native ones and those of showing. */
export function forwardEvents(source: EventTargetMembers, target: EventTargetMembers): void {
  const fire = source.fire.bind(source) as PlainFire;
  const forward = target.fire.bind(target) as PlainFire;
  const fireBoth: PlainFire = (name, data) => {
    const event = fire(name, data);
    const isForwarded = name !== name.toLowerCase() && !ownEvents.has(name);
    if (isForwarded && !event.isImmediatePropagationStopped()) forward(name, data);
    return event;
  };
  source.fire = fireBoth as EventTargetMembers['fire'];
}

type PlainFire = (name: string, data: unknown) => KitEvent;

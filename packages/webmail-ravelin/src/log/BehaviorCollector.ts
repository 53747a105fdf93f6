import { createClass } from '../class/createClass.ts';
import { eventTarget } from '../events/eventTarget.ts';

export interface BehaviorRecord {
  control: object;
  value: string;
  event: string;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    RaiseEvent: BehaviorRecord;
    /** The key of what is counted. */
    TrackCount: string;
  }
}

class BehaviorEvents extends createClass({ Implements: [eventTarget] }) {
  static override className = 'BehaviorCollector';

  trackEvent(control: object | null | undefined, value: string, event: string): void {
    if (control) this.fire('RaiseEvent', { control, value, event });
  }

  trackCount(key?: string): void {
    if (key) this.fire('TrackCount', key);
  }
}

/** What users do with the kit's widgets: `RaiseEvent` for an action, `TrackCount` for a command. */
export const BehaviorCollector = new BehaviorEvents();

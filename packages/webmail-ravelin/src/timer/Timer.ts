import { createMixin } from '../class/Mixin.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';

export interface TimerMembers {
  /** Fires `RunTimer` with the id every `time` milliseconds (1000 by default). */
  createTimer(id: string, time?: number): void;
  clearTimer(id: string): void;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    /** The id of the timer. */
    RunTimer: string;
  }
}

const timersByHost = new WeakMap<TimerMembers, Map<string, ReturnType<typeof setInterval>>>();

/** Repeating timers by id. A timer that runs already keeps its period. */
export const Timer = createMixin<TimerMembers, EventTargetMembers>({
  mixinName: 'Timer',

  dispose() {
    for (const id of timersByHost.get(this)?.keys() ?? []) this.clearTimer(id);
    timersByHost.delete(this);
  },

  members: {
    createTimer(id, time) {
      const timers = timersByHost.get(this) ?? new Map();
      timersByHost.set(this, timers);
      if (timers.has(id)) return;
      timers.set(
        id,
        setInterval(() => this.fire('RunTimer', id), time || 1000),
      );
    },

    clearTimer(id) {
      const timers = timersByHost.get(this);
      clearInterval(timers?.get(id));
      timers?.delete(id);
    },
  },
});

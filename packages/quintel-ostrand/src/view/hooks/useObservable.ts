import { useEffect, useMemo } from 'react';
import type { EngineController } from '../../engine/index.ts';
import type { Value } from '../../model/index.ts';

/** When an observer hears of a change: at once, or once for all changes of a turn. */
export type Schedule = 'realtime' | 'macrotask' | 'microtask';

export interface ScheduledObserver<Part> {
  /** To subscribe with. */
  scheduled: (part: Part) => void;
  cleanup: () => void;
}

const doNothing = () => undefined;

export function createScheduleObserver<Part>(
  observer: (part: Part) => void,
  schedule: Schedule,
): ScheduledObserver<Part> {
  if (schedule === 'realtime') return { scheduled: observer, cleanup: doNothing };
  let latest: Part;
  if (schedule === 'macrotask') {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const deliver = () => {
      // Observers of this schedule wait for something to be there.
      if (latest) observer(latest);
    };
    return {
      scheduled: (part) => {
        latest = part;
        clearTimeout(timer);
        timer = setTimeout(deliver);
      },
      cleanup: () => clearTimeout(timer),
    };
  }
  let isWaiting = false;
  return {
    scheduled: (part) => {
      latest = part;
      if (isWaiting) return;
      isWaiting = true;
      queueMicrotask(() => {
        isWaiting = false;
        observer(latest);
      });
    },
    cleanup: doNothing,
  };
}

/** Makes a hook that observes a part of the value without rendering. */
export const createUseObservable =
  <Part>(selector: (value: Value) => Part) =>
  (
    controller: EngineController,
    observer: (part: Part) => void,
    schedule: Schedule = 'microtask',
  ): void => {
    const observed = useMemo(
      () => createScheduleObserver(observer, schedule),
      [observer, schedule],
    );
    useEffect(() => {
      const unsubscribe = controller.subscribe(
        ({ value$ }) => selector(value$),
        (part) => observed.scheduled(part),
      );
      return () => {
        unsubscribe();
        observed.cleanup();
      };
    }, [controller, observed]);
  };

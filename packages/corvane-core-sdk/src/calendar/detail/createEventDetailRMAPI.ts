import { createModelCache, getOrCreateModel } from '../../base/createModelCache.ts';
import { type CalendarDeps, modelPoolLimits } from '../calendarDeps.ts';
import { CalendarEventDetailRM } from './CalendarEventDetailRM.ts';

export interface EventDetailDeps extends CalendarDeps {
  getEventDetailRM(eventId: string): CalendarEventDetailRM;
}

export function createEventDetailRMAPI(deps: CalendarDeps) {
  const pool = createModelCache<CalendarEventDetailRM>(deps, modelPoolLimits);
  return {
    /** Reloads a pooled model whose last load failed. */
    getEventDetailRM(eventId: string): CalendarEventDetailRM {
      const model = getOrCreateModel(pool, eventId, () => new CalendarEventDetailRM(deps, eventId));
      if (model.value.error) model.reload();
      return model;
    },
    resetCache: () => pool.clear(),
  };
}

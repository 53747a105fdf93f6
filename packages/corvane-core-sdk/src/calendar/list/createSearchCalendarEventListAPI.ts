import { createModelCache, getOrCreateModel } from '../../base/createModelCache.ts';
import { type CalendarDeps, modelPoolLimits } from '../calendarDeps.ts';
import { CalendarEventListReactiveModel } from './CalendarEventListReactiveModel.ts';

export function createSearchCalendarEventListAPI(deps: CalendarDeps) {
  const pool = createModelCache<CalendarEventListReactiveModel>(deps, modelPoolLimits);
  return {
    /** The search starts with the model's `setKeyword`. */
    getSearchCalendarEventListRM: (keyword: string) =>
      getOrCreateModel(pool, keyword, () => new CalendarEventListReactiveModel(deps)),
    resetCache: () => pool.clear(),
  };
}

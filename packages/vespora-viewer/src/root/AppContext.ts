/*
 * Carries the view models from the root component to the views below it, so that they share one
 * set of state without passing props. The types are derived from what the model hooks return, so
 * they follow any change there.
 */
import { createContext, use } from 'react';
import type { InjectApi } from '../model/types.ts';
import type { useAppModel } from './useAppModel.ts';
import type { useCalendarModel } from './useCalendarModel.ts';
import type { useDateCacheModel } from './useDateCacheModel.ts';
import type { useDefaultPageModel } from './useDefaultPageModel.ts';
import type { useEventInstanceModel } from './useEventInstanceModel.ts';

interface SharedModels {
  injectApi: InjectApi;
  appHooks: ReturnType<typeof useAppModel>;
  defaultPageHooks: ReturnType<typeof useDefaultPageModel>;
  eventInstanceHook: ReturnType<typeof useEventInstanceModel>;
  calendarHook: ReturnType<typeof useCalendarModel>;
  dateCacheHook: ReturnType<typeof useDateCacheModel>;
}

export const AppContext = createContext<SharedModels | undefined>(undefined);

export function useSharedModels(): SharedModels {
  // The context defaults to undefined, which is how a view without a provider above it is noticed.
  const models = use(AppContext);
  if (!models) throw new Error('Calendar views only work inside a CalendarViewerRoot.');
  return models;
}

import { keepModel } from '../base/keepModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { CalendarNotifyEventListReactiveModel } from './CalendarNotifyEventListReactiveModel.ts';

export function createCalendarSDK(deps: SdkDeps) {
  return {
    getCalendarNotifyEventListRM: keepModel(
      deps,
      () => new CalendarNotifyEventListReactiveModel(deps),
    ),
  };
}

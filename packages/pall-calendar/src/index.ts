export { Calendar, type CalendarProps } from './Calendar.tsx';
export * from './constants.ts';
export { DateHeader } from './defaultComponents.tsx';
export {
  type DragAndDropProps,
  type EventChange,
  withDragAndDrop,
} from './dragAndDrop/withDragAndDrop.tsx';
export { createRangeFormats } from './localizers/createRangeFormats.ts';
export { type CultureLibrary, cultureLocalizer } from './localizers/cultureLocalizer.ts';
export { DateLocalizer, type Formats } from './localizers/DateLocalizer.ts';
export { localeDataLocalizer } from './localizers/localeDataLocalizer.ts';
export type { Messages } from './localizers/messages.ts';
export { moveDate } from './moveDate.ts';
export type * from './types.ts';
export type { DateRange } from './utils/dates.ts';
export * as dates from './utils/dates.ts';
export { clamp, classNames } from './utils/helpers.ts';
export { stepBy } from './utils/stepBy.ts';
export { useNow } from './utils/useNow.ts';
export { useResizeObserver } from './utils/useResizeObserver.ts';
export { VIEWS } from './views.ts';

export const Views = {
  MONTH: 'month',
  WEEK: 'week',
  WORK_WEEK: 'work_week',
  DAY: 'day',
  AGENDA: 'agenda',
} as const;
export type BuiltInView = (typeof Views)[keyof typeof Views];

export const Navigate = { PREVIOUS: 'PREV', NEXT: 'NEXT', TODAY: 'TODAY', DATE: 'DATE' } as const;
export type NavigateAction = (typeof Navigate)[keyof typeof Navigate];

/** Height in pixels of one row of the time gutter. */
export const SLOT_GROUP_HEIGHT = 52;

/** The class of the element that the grid puts around each event. */
export const EVENT_CLASS = 'vsg-event';

/** An event with this share of its column or less, a third, has the class "vsg-narrow". */
export const NARROW_PERCENT = 34;

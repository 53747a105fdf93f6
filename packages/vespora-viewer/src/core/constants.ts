/** Minutes per time slot. */
export const STEP = 15;
export const TIMESLOTS = 4;

/** Height in pixels of one line of text in an event. */
export const LineHeight = 16;

/** Events of a later `calendarTypeVersion` can't be rendered. */
export const MAX_CALENDAR_VERSION = 1;

export const DEFAULT_SELECTING_BG_COLOR = 'var(--dt-color-primary)';

/**
 * Holds the English texts of the calendar, which DateLocalizer spreads beneath the given messages,
 * so a partial set is enough.
 */
export const defaultMessages = {
  allDay: 'All day',
  date: 'Date',
  time: 'Time',
  event: 'Event',
  noEventsInRange: 'There are no events in this range.',
  today: 'Today',
  previous: 'Back',
  next: 'Next',
  month: 'Month',
  week: 'Week',
  work_week: 'Work week',
  day: 'Day',
  agenda: 'Agenda',
  expandAllDay: 'Show all all-day events',
  collapseAllDay: 'Show fewer all-day events',
  // A function, because the number's place varies by language.
  showMore: (count: number) => `+${count} more`,
};

export type Messages = typeof defaultMessages;

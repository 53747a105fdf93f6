/*
 * Works out the date that a navigation action leads to. Jumps to today or to a given date are
 * settled here, and any other action is left to the view, looked up first if given by name.
 */
import { Navigate, type NavigateAction } from './constants.ts';
import type { ViewOptions, ViewStatics } from './types.ts';
import { findView } from './views.ts';

interface MoveOptions extends Partial<ViewOptions> {
  action: NavigateAction;
  date: Date;
  today?: Date;
}

/** The date that a view shows after a navigation action. */
export function moveDate(
  view: string | Pick<ViewStatics, 'navigate'>,
  { action, date, today, ...options }: MoveOptions,
): Date {
  if (action === Navigate.TODAY) return today ?? new Date();
  if (action === Navigate.DATE) return date;
  return (typeof view === 'string' ? findView(view) : view).navigate(date, action, options);
}

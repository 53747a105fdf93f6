/*
 * Resolves view names to components. The owner's `views` is either a list of names or an object
 * keyed by name, and both forms fall back on the same built-in table.
 */
import { Agenda } from './agenda/Agenda.tsx';
import { type BuiltInView, Views } from './constants.ts';
import { MonthView } from './month/MonthView.tsx';
import { Day, Week, WorkWeek } from './timeGrid/timeViews.tsx';
import type { ViewComponent, ViewsProp } from './types.ts';

export const VIEWS = {
  [Views.MONTH]: MonthView,
  [Views.WEEK]: Week,
  [Views.WORK_WEEK]: WorkWeek,
  [Views.DAY]: Day,
  [Views.AGENDA]: Agenda,
};

/**
 * Own keys only, so an inherited name such as `toString` is not taken for a view.
 */
export const isBuiltInView = (name: string): name is BuiltInView => Object.hasOwn(VIEWS, name);

const isList = <E>(views: ViewsProp<E>): views is readonly string[] => Array.isArray(views);

export function getViewNames<E>(views: ViewsProp<E>): readonly string[] {
  return isList(views) ? views : Object.keys(views).filter((name) => views[name]);
}

/** The owner's component for a view, or else the built-in one. */
export function findView<E>(name: string, views: ViewsProp<E> = []): ViewComponent<E> {
  // A list, or an entry such as `true`, supplies no component and leaves the choice to the
  // built-in table.
  const custom = isList(views) ? undefined : views[name];
  if (typeof custom === 'function') return custom;
  if (isBuiltInView(name)) return VIEWS[name];
  throw new TypeError(`There is no calendar view named "${name}".`);
}

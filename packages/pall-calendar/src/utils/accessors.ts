import type { DateRange } from './dates.ts';

/** A field name, or a function that returns the value. */
export type Accessor<Source, Value> = string | ((source: Source) => Value);

export interface RangeAccessors<E> {
  start(event: E): Date;
  end(event: E): Date;
}

export interface Accessors<E> extends RangeAccessors<E> {
  /** Keeps an event's element, and with it the focus, when the events are replaced. */
  id(event: E): string | number | undefined;
  title(event: E): string;
  allDay(event: E): boolean | undefined;
  resource(event: E): unknown;
  resourceId(resource: object): unknown;
  resourceTitle(resource: object): string;
}

export function wrapAccessor<Source extends object, Value>(
  accessor: Accessor<Source, Value>,
): (source: Source) => Value {
  // The owner vouches for the type of a field that it names.
  return typeof accessor === 'function'
    ? accessor
    : (source) => Reflect.get(source, accessor) as Value;
}

export function rangeOf<E>(event: E, accessors: RangeAccessors<E>): DateRange {
  return { start: accessors.start(event), end: accessors.end(event) };
}

/** Whether the event lies at least partly in the range. Ends are exclusive. */
export function overlaps<E>(event: E, range: DateRange, accessors: RangeAccessors<E>): boolean {
  const start = accessors.start(event).getTime();
  const from = range.start.getTime();
  return start < range.end.getTime() && (start >= from || accessors.end(event).getTime() > from);
}

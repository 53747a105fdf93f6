import { Views } from './constants.ts';
import { isBuiltInView } from './views.ts';

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** `memo` and `lazy` return objects. */
export const isComponent = (value: unknown) =>
  typeof value === 'function' || (isRecord(value) && '$$typeof' in value);

const eventComponentViews: readonly string[] = [Views.MONTH, Views.WEEK, Views.DAY, Views.AGENDA];

/** The accepted forms of those props whose types can't rule out every mistake. */
export const propContracts = {
  accessor: (value: unknown) => typeof value === 'string' || typeof value === 'function',
  dateRangeFormat: (value: unknown) => typeof value === 'function',
  eventComponent: (value: unknown) =>
    isComponent(value) ||
    (isRecord(value) &&
      Object.entries(value).every(
        ([view, component]) => eventComponentViews.includes(view) && isComponent(component),
      )),
  views: (value: unknown) =>
    Array.isArray(value)
      ? value.every(isBuiltInView)
      : isRecord(value) &&
        Object.entries(value).every(([name, view]) =>
          typeof view === 'boolean' ? isBuiltInView(name) : isComponent(view),
        ),
};

/** Throws if a prop is given in a form that its contract doesn't accept. */
export function checkProp(name: string, contract: keyof typeof propContracts, value: unknown) {
  if (value !== undefined && !propContracts[contract](value)) {
    throw new TypeError(`The calendar's "${name}" is not a valid ${contract}.`);
  }
}

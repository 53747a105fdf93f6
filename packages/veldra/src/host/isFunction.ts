/**
 * Narrows by `typeof`, so classes and async functions pass too.
 */
export const isFunction = (value: unknown): value is (...args: never[]) => unknown =>
  typeof value === 'function';

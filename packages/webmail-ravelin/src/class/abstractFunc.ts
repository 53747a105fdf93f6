import type { BaseObject } from './BaseObject.ts';

/** Stands in a mixin for a member that the class has to supply. */
export function abstractFunc(this: Partial<Pick<BaseObject, '__CLASS_NAME'>> | undefined): never {
  const className = this?.__CLASS_NAME;
  throw new Error(`Must be overwritten${className ? `[${className}]` : ''}`);
}

import type { BaseObject } from './BaseObject.ts';

/** Takes the place of an inherited method that makes no sense in a class. */
export function unsupportedFunc(
  this: Partial<Pick<BaseObject, '__CLASS_NAME'>> | undefined,
): never {
  const className = this?.__CLASS_NAME;
  throw new Error(
    `This operation is not supported in this class${className ? `[${className}]` : ''}`,
  );
}

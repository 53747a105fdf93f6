import type { BaseObject } from './BaseObject.ts';

/**
 * Members that several classes share. `initialize` and `dispose` run for each instance of a class
 * that implements the mixin; `Host` is what the mixin needs of that class.
 */
export interface Mixin<Members extends object = object, Host extends object = object> {
  readonly mixinName: string;
  readonly members: Members;
  initialize?(): void;
  dispose?(): void;
  /** Only for the type checker. */
  readonly host?: (host: Host) => void;
}

export function createMixin<Members extends object, Host extends object = object>(
  mixin: Mixin<Members, Host> & ThisType<Members & Host & BaseObject>,
): Mixin<Members, Host> {
  return mixin;
}

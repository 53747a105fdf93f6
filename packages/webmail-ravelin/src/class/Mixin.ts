/*
 * Types a mixin's `this` as its members, host and `BaseObject`; returns it unchanged.
 */
import type { BaseObject, Mixin } from './BaseObject.ts';

export function createMixin<Members extends object, Host extends object = object>(
  mixin: Mixin<Members, Host> & ThisType<Members & Host & BaseObject>,
): Mixin<Members, Host> {
  return mixin;
}

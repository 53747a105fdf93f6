import type { EitherResult } from 'corvane-err-utils';

/** A choice between two generations of a view that the user can change in the settings. */
export type UserToggle = { enable: boolean; toggle: (enable: boolean) => EitherResult<undefined> };

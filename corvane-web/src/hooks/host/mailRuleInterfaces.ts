import type { IUserProfile } from 'corvane-core-sdk';

/** Whose mail a new rule is for. */
export type RuleSender = Pick<IUserProfile, 'displayEmail' | 'displayName'>;

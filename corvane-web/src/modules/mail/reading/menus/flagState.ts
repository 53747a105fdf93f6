import { SystemFlagIds } from 'corvane-core-sdk/constants';

export type FlagState = 'follow-up' | 'complete' | undefined;

/** One mail that still needs following up keeps its conversation open. */
export function getSessionFlagByTagList(tagList: readonly string[]): FlagState {
  if (tagList.includes(SystemFlagIds.followUp)) return 'follow-up';
  return tagList.includes(SystemFlagIds.complete) ? 'complete' : undefined;
}

export function getMailFlagByTagList(tagList: readonly string[]): FlagState {
  if (tagList.includes(SystemFlagIds.complete)) return 'complete';
  return tagList.includes(SystemFlagIds.followUp) ? 'follow-up' : undefined;
}

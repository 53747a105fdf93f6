/*
 * Runs a list of rules over a new mail and gathers their effects in one outcome, which it returns
 * instead of carrying anything out. The outcome starts with the mail's own folder and read state.
 * Rules are tried in the given order: a later match replaces the folder, while tags, forwards and
 * replies add up.
 */
import type { UserMessageRule } from 'corvane-request-routes';
import type { NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { SystemTag } from '../mailbox/TagStore.ts';
import { matchesRule } from './matchesRule.ts';

/** What the matching rules want done with a mail. */
export interface RuleOutcome {
  isDeleted: boolean;
  folderId: string;
  isRead: boolean;
  tagIds: string[];
  forwardTo: string[];
  replies: string[];
}

const systemTagIds: string[] = Object.values(SystemTag);

/** Folders and tags that were deleted after a rule was saved are skipped. */
export function applyRules(
  { folders, tags }: Mailbox,
  rules: UserMessageRule[],
  mail: NewMail,
  mainAddressOf: (email: string) => string,
): RuleOutcome {
  const outcome: RuleOutcome = {
    isDeleted: false,
    folderId: mail.folderId,
    isRead: mail.isRead ?? false,
    tagIds: [],
    forwardTo: [],
    replies: [],
  };
  for (const rule of rules) {
    if (!matchesRule(rule, mail, mainAddressOf)) continue;
    const { moveToFolder, assignTags = [], autoForwardTo = [], autoReply, ...flags } = rule.actions;
    if (moveToFolder && folders.has(moveToFolder)) outcome.folderId = moveToFolder;
    // System tags are accepted by id, other tags if the mailbox still has them. Ids aren't
    // deduplicated, so two rules with the same tag list it twice.
    outcome.tagIds.push(...assignTags.filter((id) => systemTagIds.includes(id) || tags.find(id)));
    if (flags.markAsFollowUp) outcome.tagIds.push(SystemTag.FollowUp);
    if (flags.markAsImportance) outcome.tagIds.push(SystemTag.Important);
    if (flags.markAsRead) outcome.isRead = true;
    if (autoReply) outcome.replies.push(autoReply);
    outcome.forwardTo.push(...autoForwardTo.map(({ forwardTo }) => forwardTo));
    if (flags.permanentDelete) outcome.isDeleted = true;
    // What was collected so far, including this rule's forwards and replies, stays in the outcome.
    if (flags.permanentDelete || flags.stopProcessingRules) break;
  }
  return outcome;
}

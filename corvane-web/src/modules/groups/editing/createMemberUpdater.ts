import type { EitherResult } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';
import type { useCoreSDK } from '#web/hooks/index.ts';

function without(emails: readonly string[], others: readonly string[]): string[] {
  const excluded = new Set(others.map(emailKey));
  return emails.filter((email) => !excluded.has(emailKey(email)));
}

/**
 * Returns a function that makes a group's members the given ones. It remembers the half of a
 * change that succeeded, so that the next call starts from what the service really has.
 */
export function createMemberUpdater(
  groupSDK: ReturnType<typeof useCoreSDK>['groupSDK'],
  groupEmail: string,
  initialEmails: readonly string[],
) {
  let saved = initialEmails;
  return async (wanted: readonly string[]): Promise<EitherResult<undefined>> => {
    const added = without(wanted, saved);
    const removed = without(saved, wanted);
    const [addition, removal] = await Promise.all([
      groupSDK.saveGroupMembers({ groupEmail, groupMembersEmails: added }),
      groupSDK.removeGroupMembers({ groupEmail, groupMembersEmails: removed }),
    ]);
    if (addition.isOk()) saved = [...saved, ...added];
    if (removal.isOk()) saved = without(saved, removed);
    return addition.isErr() ? addition : removal;
  };
}

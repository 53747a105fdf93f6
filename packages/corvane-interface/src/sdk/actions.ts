import type { ValueOf } from '../utils/valueOf.ts';

/** What sets or clears the matter tag of a mail. */
export const MailChangeTagActionType = {
  ChangeToCompleteMatter: 'ChangeToCompleteMatter',
  ChangeToFollowUpMatter: 'ChangeToFollowUpMatter',
  ChangeToImportantMatter: 'ChangeToImportantMatter',
  ChangeToCustomizeMatter: 'ChangeToCustomizeMatter',
  ClearImportantMatter: 'ClearImportantMatter',
  ClearMatter: 'ClearMatter',
  ClearCustomizeMatter: 'ClearCustomizeMatter',
} as const;
export type MailChangeTagActionType = ValueOf<typeof MailChangeTagActionType>;

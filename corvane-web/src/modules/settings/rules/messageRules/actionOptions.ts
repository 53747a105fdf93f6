/*
 * Holds the rules about which actions a user can pick, combine and save. The action editor uses
 * them to build its options and row errors, and the form uses them to validate before saving. Flow
 * stage, the other chosen actions and the auto-forward policy are judged separately, so callers
 * have to combine the results.
 */
import { RuleFlowStage } from 'corvane-interface';
import { isEmailAddress } from 'corvane-spec';
import type { ParseKeys, TFunction } from 'i18next';
import type { ActionItem, ActionType } from './actionItems.ts';

/** In the order of the select. */
export const actionTypes: readonly ActionType[] = [
  'moveToFolder',
  'assignTags',
  'markAsRead',
  'markAsImportance',
  'markAsFollowUp',
  'autoForward',
  'autoReply',
  'permanentDelete',
];

export const actionLabelTranslationKeys: Record<ActionType, ParseKeys> = {
  moveToFolder: 'setting.mailSetting.mailFilterRule.moveToFolder',
  assignTags: 'setting.mailSetting.mailFilterRule.setLabel',
  markAsRead: 'setting.rules.action.markAsRead',
  markAsImportance: 'setting.rules.action.markAsImportance',
  markAsFollowUp: 'setting.rules.action.markAsFollowUp',
  autoForward: 'setting.rules.action.autoForward',
  autoReply: 'setting.mailSetting.mailFilterRule.autoReply',
  permanentDelete: 'setting.rules.action.permanentDelete',
};

/** These make no sense for a mail that is deleted. */
const permanentlyDeletedMessageActionTypes = new Set<ActionType>([
  'moveToFolder',
  'assignTags',
  'markAsRead',
  'markAsFollowUp',
  'markAsImportance',
]);

/**
 * Outside the inbound stage these can't be chosen, and a row that already has one shows an error.
 */
const inboundOnlyTypes = new Set<ActionType>(['permanentDelete', 'markAsRead', 'autoReply']);

export const isActionAvailableAt = (flowStage: RuleFlowStage, type: ActionType) =>
  flowStage === RuleFlowStage.Inbound || !inboundOnlyTypes.has(type);

export function isActionOptionDisabled({
  option,
  selectedTypes,
}: {
  option: ActionType;
  selectedTypes: readonly ActionType[];
}): boolean {
  // Each type can be used once, since a rule's actions are a record with one entry per type.
  if (selectedTypes.includes(option)) return true;
  // The conflict holds in both directions: 'markAsRead' disables 'permanentDelete', and
  // 'permanentDelete' disables 'markAsRead'. 'autoForward' and 'autoReply' aren't in the set and
  // go with either.
  if (option === 'permanentDelete') {
    return selectedTypes.some((type) => permanentlyDeletedMessageActionTypes.has(type));
  }
  return (
    selectedTypes.includes('permanentDelete') && permanentlyDeletedMessageActionTypes.has(option)
  );
}

/**
 * Returns the message to show for the row, or undefined if it is complete. It doesn't look at the
 * flow stage.
 */
export function validateActionItem({ action, t }: { action: ActionItem; t: TFunction }) {
  const prompt = 'setting.mailSetting.mailFilterRule.prompt';
  switch (action.type) {
    case undefined:
      return t('setting.mailSetting.userMessageRule.error.actionIncomplete');
    case 'moveToFolder':
      return action.value?.trim() ? undefined : t(`${prompt}.folderToSaveEmpty`);
    case 'assignTags':
      return action.value.length > 0 ? undefined : t(`${prompt}.tagsToSetEmpty`);
    case 'autoForward': {
      const emails = action.value.map(({ email }) => email.trim());
      // If every address is blank, the message asks for one. If just some are, the blanks go
      // through the address check below with the rest.
      if (!emails.some(Boolean)) return t('settings.copy.mail.mail044119');
      return emails.every(isEmailAddress) ? undefined : t(`${prompt}.autoForwardEmail.invalid`);
    }
    case 'autoReply':
      return action.value?.trim() ? undefined : t('settings.copy.mail.mail044120');
    default:
      return undefined;
  }
}

export function getActionAvailabilityError({
  actionType,
  isActionAvailable,
  t,
}: {
  actionType: ActionType | undefined;
  isActionAvailable: (type: ActionType) => boolean;
  t: TFunction;
}) {
  // A row without a type has nothing to be unavailable; `validateActionItem` reports it on saving.
  if (!actionType || isActionAvailable(actionType)) return undefined;
  return t('setting.mailSetting.userMessageRule.error.outboundUnsupportedAction', {
    action: t(actionLabelTranslationKeys[actionType]),
  });
}

export function resolveAutoForwardPolicyMode(policy: {
  isUserSettingReady: boolean;
  disableMailAutoForward?: boolean;
  autoForwardEnable?: boolean;
  disableAutoForwardForProductVersion?: boolean;
}) {
  // The order decides which reason wins. The hidden feature comes first, as it doesn't depend on
  // the user settings. The loading check has to precede the enterprise check, or a setting that
  // hasn't arrived would look like a ban.
  if (policy.disableMailAutoForward) return 'feature-hidden';
  if (!policy.isUserSettingReady) return 'user-setting-loading';
  if (policy.autoForwardEnable !== true) return 'enterprise-disabled';
  return policy.disableAutoForwardForProductVersion ? 'product-version-disabled' : 'enabled';
}

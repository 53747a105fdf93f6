/*
 * Defines the rows of the action editor and converts them from and to a rule's actions. A rule
 * holds its actions as one record, while the form needs a list in which a row may still lack a
 * type or a value. Loading splits the record into rows, and saving merges the rows back into one
 * record.
 */
import type { UserMessageRuleActions } from 'corvane-request-routes';
import { uniqueByEmail } from 'corvane-spec';

const flagActionTypes = [
  'permanentDelete',
  'markAsRead',
  'markAsFollowUp',
  'markAsImportance',
] as const;

export interface ForwardTargetItem {
  /**
   * Identifies the row in the form and isn't sent with the rule.
   */
  key: string;
  email: string;
  name: string;
  /** Absent for a target that the user has added. */
  activeStatus?: 'ACTIVE' | 'PENDING';
}

export type ActionItem =
  | { type?: undefined }
  | { type: (typeof flagActionTypes)[number] }
  | { type: 'moveToFolder'; value?: string }
  | { type: 'assignTags'; value: string[] }
  | { type: 'autoForward'; value: ForwardTargetItem[] }
  | { type: 'autoReply'; value?: string };

export type ActionType = NonNullable<ActionItem['type']>;

export function createDefaultActionFormItem(type?: ActionType): ActionItem {
  if (type === 'assignTags' || type === 'autoForward') return { type, value: [] };
  if (type === 'autoReply') return { type, value: '' };
  return type ? { type } : {};
}

export function convertUserMessageRuleActionsToFormValues(
  actions: UserMessageRuleActions,
): ActionItem[] {
  const { moveToFolder, assignTags, autoForwardTo, autoReply } = actions;
  const items: ActionItem[] = [];
  if (moveToFolder) items.push({ type: 'moveToFolder', value: moveToFolder });
  if (assignTags?.length) items.push({ type: 'assignTags', value: assignTags });
  // Flags that are absent or false give no row.
  items.push(...flagActionTypes.filter((type) => actions[type]).map((type) => ({ type })));
  if (autoForwardTo?.length) {
    const value = autoForwardTo.map(({ forwardTo: email, activeStatus }) => ({
      key: crypto.randomUUID(),
      email,
      name: '',
      activeStatus,
    }));
    items.push({ type: 'autoForward', value });
  }
  if (autoReply) items.push({ type: 'autoReply', value: autoReply });
  // The form gets at least one row, blank if the rule has no actions.
  return items.length > 0 ? items : [createDefaultActionFormItem()];
}

function toRequestAction(item: ActionItem): UserMessageRuleActions {
  switch (item.type) {
    case undefined:
      return {};
    case 'moveToFolder':
    case 'autoReply':
      return { [item.type]: item.value?.trim() };
    case 'assignTags':
      return { assignTags: item.value };
    case 'autoForward':
      // Only the addresses are sent; names, keys and `activeStatus` stay in the form.
      return {
        autoForwardTo: uniqueByEmail(item.value).map(({ email }) => ({ forwardTo: email.trim() })),
        checkForwardPermission: true,
      };
    default:
      return { [item.type]: true };
  }
}

/**
 * A row without a type adds nothing. Two rows of one type would overwrite each other, the later
 * one winning, which is why the select disables types already in use.
 */
export const convertActionFormItemsToRequestActions = (
  items: readonly ActionItem[],
): UserMessageRuleActions => Object.assign({}, ...items.map(toRequestAction));

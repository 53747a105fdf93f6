/*
 * Renders a rule's actions as rows, each with a type select and, for the types that carry a value,
 * an input for it. It keeps no state of its own: an edit builds a new item array and hands it to
 * `onChange`, so the parent owns the list and its errors. What a select offers depends on the
 * types in the other rows, on `isActionAvailable` and on the auto-forward policy. Sending a
 * verification mail bypasses that flow and goes straight to the SDK.
 */
import { customConfiguration } from '#common/customConfig/index.ts';
import {
  useCoreSDK,
  useFeatures,
  useIsUserSettingReady,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsHint, SettingsSelect } from '../../frame/index.ts';
import {
  MailRuleFolderInput,
  MailRuleReplyInput,
  MailRuleTagsInput,
} from '../inputs/actionInputs.tsx';
import { ForwardTargetList } from '../inputs/ForwardTargets.tsx';
import { useReportVerificationMail } from '../ruleRequestHooks.tsx';
import {
  type ActionItem,
  type ActionType,
  createDefaultActionFormItem,
  type ForwardTargetItem,
} from './actionItems.ts';
import {
  actionLabelTranslationKeys,
  actionTypes,
  getActionAvailabilityError,
  isActionOptionDisabled,
  resolveAutoForwardPolicyMode,
} from './actionOptions.ts';
import { ItemList, WideControl } from './formParts.tsx';

/**
 * The feature value is compared with the string 'true', so a missing value or 'false' leaves
 * forwarding unrestricted by product version.
 */
function useAutoForwardPolicyMode() {
  return resolveAutoForwardPolicyMode({
    isUserSettingReady: useIsUserSettingReady(),
    disableMailAutoForward: customConfiguration.features.disableMailAutoForward,
    autoForwardEnable: useUserSetting('autoForwardEnable'),
    disableAutoForwardForProductVersion:
      useFeatures('disableAutoForwardForProductVersion') === 'true',
  });
}

export function UserMessageRuleActionEditor({
  ruleId,
  value: items,
  onChange,
  errors,
  isActionAvailable,
}: {
  /** Absent while the rule is new. */
  ruleId?: string;
  value: ActionItem[];
  onChange: (items: ActionItem[]) => void;
  /** By the position of the item. */
  errors: readonly (string | undefined)[];
  isActionAvailable: (type: ActionType) => boolean;
}) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const reportVerificationMail = useReportVerificationMail();
  const policyMode = useAutoForwardPolicyMode();
  const mayForward = policyMode === 'enabled';

  async function sendVerificationMail(email: string) {
    // A rule that hasn't been saved has no id to send the mail for, so nothing happens.
    if (!ruleId) return;
    const sent = await settingsSDK.sendUserMessageRuleForwardVerifyMail(ruleId, email.trim());
    reportVerificationMail(sent);
  }

  /** The options of an item's select, given the rule's other items. */
  function getOptions(others: ActionItem[], current?: ActionType) {
    // Rows whose type isn't chosen yet drop out: 'assignTags' and an unset row give just
    // ['assignTags'].
    const selectedTypes = others.flatMap(({ type }) => type ?? []);
    // In the mode 'feature-hidden', forwarding is left out, except in a row that already has it,
    // whose select must still find its current value. In the other modes that forbid it, it stays
    // listed but disabled.
    return actionTypes
      .filter(
        (type) => type !== 'autoForward' || type === current || policyMode !== 'feature-hidden',
      )
      .map((option) => ({
        value: option,
        label: t(actionLabelTranslationKeys[option]),
        disabled:
          isActionOptionDisabled({ option, selectedTypes }) ||
          !isActionAvailable(option) ||
          (option === 'autoForward' && !mayForward),
      }));
  }

  function renderValueEditor(item: ActionItem, replace: (item: ActionItem) => void) {
    switch (item.type) {
      case 'moveToFolder':
        return (
          <MailRuleFolderInput
            value={item.value}
            onChange={(value) => replace({ ...item, value })}
          />
        );
      case 'assignTags':
        return (
          <MailRuleTagsInput value={item.value} onChange={(value) => replace({ ...item, value })} />
        );
      case 'autoReply':
        return (
          <MailRuleReplyInput
            value={item.value}
            onChange={(value) => replace({ ...item, value })}
          />
        );
      case 'autoForward':
        // A target the user has just added has no `activeStatus`, so it is neither marked as
        // verified nor given a verify handler. Only a stored 'PENDING' target gets one.
        return (
          <ForwardTargetList<ForwardTargetItem>
            value={item.value}
            disabled={!mayForward}
            createKey={() => crypto.randomUUID()}
            createItem={(key, mailbox) => ({ key, email: '', name: '', ...mailbox })}
            describe={({ email, name, activeStatus }) => ({
              value: email ? { email, name, verified: activeStatus === 'ACTIVE' } : undefined,
              onVerify: activeStatus === 'PENDING' ? sendVerificationMail : undefined,
            })}
            onChange={(value) => replace({ ...item, value })}
          />
        );
      // Flag actions and rows without a type have no value to edit.
      default:
        return null;
    }
  }

  function toRow(item: ActionItem, index: number) {
    // `with` copies the array and swaps one position, so the parent's current array isn't mutated.
    const replace = (next: ActionItem) => onChange(items.with(index, next));
    // Action items have no id, so the position serves as the key and also finds the row's error.
    // The form empties its errors when the actions change, so none lands on a different row after
    // a removal. An unavailable action's error goes before the validation error.
    return {
      key: index,
      label: t('setting.rules.action', { number: index + 1 }),
      error:
        getActionAvailabilityError({ actionType: item.type, isActionAvailable, t }) ??
        errors[index],
      controls: (
        <>
          <SettingsSelect
            aria-label={t('setting.rules.actionType')}
            placeholder={t('setting.rules.chooseAction')}
            width={200}
            options={getOptions(items.toSpliced(index, 1), item.type)}
            value={item.type}
            onChange={(type) => replace(createDefaultActionFormItem(type))}
          />
          <WideControl>{renderValueEditor(item, replace)}</WideControl>
        </>
      ),
    };
  }

  const isForwardingForbidden =
    policyMode === 'enterprise-disabled' || policyMode === 'product-version-disabled';
  // Here no row is left out of `getOptions`, so adding stops once no type could be chosen in a new
  // row. With only 'permanentDelete' at the inbound stage, 'autoReply' is still free and adding
  // stays possible.
  return (
    <>
      <ItemList
        rows={items.map(toRow)}
        addLabel={t('setting.rules.addAction')}
        removeLabel={t('setting.rules.removeAction')}
        canAdd={getOptions(items).some(({ disabled }) => !disabled)}
        onAdd={() => onChange([...items, createDefaultActionFormItem()])}
        onRemove={(index) => onChange(items.toSpliced(index, 1))}
      />
      {isForwardingForbidden && (
        <SettingsHint>{t(`setting.rules.forward.${policyMode}`)}</SettingsHint>
      )}
    </>
  );
}

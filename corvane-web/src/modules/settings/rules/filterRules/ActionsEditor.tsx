import { CorVaneCheckbox } from 'corvane-component';
import { customConfiguration } from '#common/customConfig/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsInline, SettingsRadioGroup, useSettingsFeedback } from '../../frame/index.ts';
import {
  MailRuleFolderInput,
  MailRuleReplyInput,
  MailRuleTagsInput,
} from '../inputs/actionInputs.tsx';
import { ForwardTargetList } from '../inputs/ForwardTargets.tsx';
import { Stack } from '../inputs/layout.ts';
import {
  type ActionFormValues,
  createForwardKey,
  type ForwardItem,
  type Switchable,
} from './formValues.ts';
import { type ChangePart, SwitchableRow } from './SwitchableRow.tsx';

const keys = 'setting.mailSetting.mailFilterRule';

function MoveToFolderActionEditor({
  moveToFolderInfo,
  ...row
}: {
  moveToFolderInfo: Switchable<string | undefined>;
  onChange: ChangePart<string | undefined>;
  disabled: boolean;
}) {
  const { t } = useTranslation();
  return (
    <SwitchableRow {...row} label={t(`${keys}.moveToFolder`)} part={moveToFolderInfo}>
      {(input) => <MailRuleFolderInput {...input} />}
    </SwitchableRow>
  );
}

function SetTagsActionEditor({
  tagsInfo,
  ...row
}: {
  tagsInfo: Switchable<string[]>;
  onChange: ChangePart<string[]>;
  disabled: boolean;
}) {
  const { t } = useTranslation();
  return (
    <SwitchableRow {...row} label={t(`${keys}.setLabel`)} part={tagsInfo}>
      {(input) => <MailRuleTagsInput {...input} />}
    </SwitchableRow>
  );
}

function AutoReplyActionEditor({
  replyInfo,
  onChange,
}: {
  replyInfo: Switchable<string | undefined>;
  onChange: ChangePart<string | undefined>;
}) {
  const { t } = useTranslation();
  return (
    <SwitchableRow label={t(`${keys}.autoReply`)} part={replyInfo} onChange={onChange}>
      {(input) => <MailRuleReplyInput {...input} />}
    </SwitchableRow>
  );
}

function AutoForwardActionEditor({
  forwardInfo,
  onChange,
  onVerify,
}: {
  forwardInfo: Switchable<ForwardItem[]>;
  onChange: ChangePart<ForwardItem[]>;
  onVerify?: (email: string) => unknown;
}) {
  const { t } = useTranslation();
  if (customConfiguration.features.disableMailAutoForward && !forwardInfo.enabled) return null;
  return (
    <SwitchableRow
      label={t('setting.rules.action.autoForward')}
      part={forwardInfo}
      onChange={onChange}
    >
      {(input) => (
        <ForwardTargetList<ForwardItem>
          {...input}
          createKey={createForwardKey}
          createItem={(key, recipient) => ({
            key,
            recipient,
            verified: false,
            canVerifyManually: false,
          })}
          describe={({ recipient, verified, canVerifyManually }) => ({
            value: recipient && { ...recipient, verified },
            onVerify: canVerifyManually ? onVerify : undefined,
          })}
        />
      )}
    </SwitchableRow>
  );
}

export function ActionsEditor({
  value,
  onChange,
  onVerify,
}: {
  value: ActionFormValues;
  onChange: (changes: Partial<ActionFormValues>) => void;
  /** Absent while the rule is new. */
  onVerify?: (email: string) => unknown;
}) {
  const { t } = useTranslation();
  const { confirm } = useSettingsFeedback();
  const { deletePermanently } = value;

  async function choose(choice: 'general' | 'drop') {
    const question = t(`${keys}.prompt.deletePermanently`);
    if (choice === 'drop' && !(await confirm(question, t('common.continue')))) return;
    onChange({ deletePermanently: choice === 'drop' });
  }

  const renderFlag = (
    flag: 'markAsRead' | 'markAsImportant' | 'markAsFollowUp' | 'disableOtherRule',
    label: string,
  ) => (
    <CorVaneCheckbox
      style={{ paddingBlock: 5 }}
      checked={value[flag]}
      disabled={deletePermanently && flag !== 'disableOtherRule'}
      onChange={({ target }) => onChange({ [flag]: target.checked })}
    >
      {label}
    </CorVaneCheckbox>
  );

  return (
    <Stack>
      <SettingsRadioGroup
        aria-label={t('setting.rules.keepOrDelete')}
        options={[
          { value: 'general', label: t('setting.rules.keep') },
          { value: 'drop', label: t('setting.rules.action.permanentDelete') },
        ]}
        value={deletePermanently ? 'drop' : 'general'}
        onChange={choose}
      />
      <MoveToFolderActionEditor
        moveToFolderInfo={value.folderToSave}
        disabled={deletePermanently}
        onChange={(folderToSave) => onChange({ folderToSave })}
      />
      <SetTagsActionEditor
        tagsInfo={value.tagsToSet}
        disabled={deletePermanently}
        onChange={(tagsToSet) => onChange({ tagsToSet })}
      />
      <SettingsInline style={{ columnGap: 24 }}>
        {renderFlag('markAsRead', t('setting.rules.action.markAsRead'))}
        {renderFlag('markAsImportant', t('setting.rules.action.markAsImportance'))}
        {renderFlag('markAsFollowUp', t('setting.rules.action.markAsFollowUp'))}
      </SettingsInline>
      <AutoForwardActionEditor
        forwardInfo={value.autoForward}
        onVerify={onVerify}
        onChange={(autoForward) => onChange({ autoForward })}
      />
      <AutoReplyActionEditor
        replyInfo={value.autoReply}
        onChange={(autoReply) => onChange({ autoReply })}
      />
      {renderFlag('disableOtherRule', t('setting.rules.stop'))}
    </Stack>
  );
}

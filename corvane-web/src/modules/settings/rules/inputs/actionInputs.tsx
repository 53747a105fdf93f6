import { MailNavType } from 'corvane-interface';
import { type KeyboardEvent, use, useEffect, useRef } from 'react';
import { Select } from '#web/components/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  MailFolderSelectWithBoxes,
  NavTitle,
  useNavigation,
  useNavTitle,
} from '#web/modules/mail/index.ts';
import { MailFolderSelectInput } from '../../folderInputs/folderSelectInputs.tsx';
import { SettingsTextArea } from '../../frame/index.ts';
import type { InputProps } from './layout.ts';
import { PendingFieldsContext } from './useSubmitWhenCompleted.ts';

export function MailRuleFolderInput({ value, onChange, disabled }: InputProps<string | undefined>) {
  const { t } = useTranslation();
  const pendingFields = use(PendingFieldsContext);
  const { folders } = useNavigation().navigationData;
  const { navTitle } = useNavTitle({ navType: MailNavType.Folder, navId: value });
  const isDeleted = value && !navTitle && folders.length > 0;
  /** Resolves to whether the folder that is being created could be. */
  const creation = useRef<Promise<boolean>>(undefined);
  const complete = useStableCallback(() => {
    // The form then asks for another folder.
    if (isDeleted && !disabled) onChange(undefined);
    return creation.current;
  });
  useEffect(() => {
    pendingFields.add(complete);
    return () => void pendingFields.delete(complete);
  }, [pendingFields, complete]);
  return (
    <MailFolderSelectInput
      value={isDeleted ? undefined : value}
      disabled={disabled}
      onChange={(folderId) => {
        creation.current = undefined;
        onChange(folderId);
      }}
      onCreate={async (created) => {
        const current = created.then((result) => result.isOk());
        creation.current = current;
        await current;
        if (creation.current === current) creation.current = undefined;
      }}
      aria-label={t('setting.rules.folder')}
      placeholder={t('setting.rules.chooseFolder')}
    />
  );
}

/** A rule can name a folder or tag that was deleted since. */
export function NavName({ navType, navId }: { navType: MailNavType; navId: string }) {
  const { t } = useTranslation();
  return <NavTitle navType={navType} navId={navId} defaultTitle={t('misctext.unknown')} />;
}

export function MailRuleTagsInput({ value, onChange, disabled }: InputProps<string[]>) {
  const { t } = useTranslation();
  const ownTags = useNavigation().navigationData.tags.filter(({ isSystem }) => !isSystem);
  return (
    <Select<string[]>
      mode="multiple"
      aria-label={t('setting.rules.tags')}
      placeholder={t('setting.rules.chooseTags')}
      notFoundContent={t('setting.rules.noTags')}
      style={{ width: '100%' }}
      virtual={false}
      showSearch={{ optionFilterProp: 'label' }}
      options={ownTags.map(({ id, name }) => ({ value: id, label: name }))}
      labelRender={(tag) => <NavName navType={MailNavType.Tag} navId={String(tag.value)} />}
      value={value}
      disabled={disabled}
      onChange={(tagIds) => onChange(tagIds)}
    />
  );
}

export function MailRuleReplyInput({ value, onChange, disabled }: InputProps<string>) {
  const { t } = useTranslation();
  return (
    <SettingsTextArea
      aria-label={t('setting.rules.replyText')}
      rows={3}
      value={value}
      disabled={disabled}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

/** Enter in the folder search must not submit the form around it. */
function preventSubmit(event: KeyboardEvent) {
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement) event.preventDefault();
}

/** The folders whose mail a rule is run on. */
export function MailRuleSourceFoldersInput({ value, onChange }: InputProps<string[]>) {
  return (
    <div role="none" onKeyDown={preventSubmit}>
      <MailFolderSelectWithBoxes
        showTitle
        enableSystemFolder
        enablePopFolder
        value={value}
        onChange={onChange}
      />
    </div>
  );
}

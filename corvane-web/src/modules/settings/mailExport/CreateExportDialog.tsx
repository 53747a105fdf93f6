/*
 * Collects the settings of one export in a modal form and hands them to onSubmit with the email of
 * the chosen account. The form lives in one values object that change() merges edits into, while
 * the email has its own state because ExportFormValues has no place for it. While rendering,
 * buildMailExportTaskParams tries the values against the current time, and its outcome switches
 * the submit button; the values leave the dialog as entered, not as built parameters. Closing is
 * up to the parent, through onSubmit and onCancel.
 */
import { useRunningFn } from 'corvane-component';
import { useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import type { SignedInAccount } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsAccountScope,
  SettingsField,
  SettingsFormDialog,
  SettingsInline,
  SettingsInput,
  SettingsRadioGroup,
  SettingsSelect,
  useSettingsFeedback,
} from '../frame/index.ts';
import { AccountFolderOptions } from './AccountFolderOptions.tsx';
import { buildMailExportTaskParams, type ExportFormValues } from './buildMailExportTaskParams.ts';
import type { MailExportApi } from './createMailExportAdapter.ts';
import { TimeRangeField } from './TimeRangeField.tsx';

const FolderBox = styled.div`
  height: 184px;
  margin-top: 4px;
  overflow-y: auto;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: ${({ theme }) => theme.radiusPrimary};
`;

const wholeMailbox = { type: 'account' } as const;
/**
 * Stands for "one folder" before a folder is picked. lacksFolder recognises it and keeps the
 * submit button disabled until AccountFolderOptions reports a choice.
 */
const noFolderYet = { type: 'folder', folderId: '', folderName: '' } as const;

export function CreateExportDialog({
  output,
  accounts,
  initialEmail,
  initialDirectory,
  onSubmit,
  onCancel,
}: {
  output: MailExportApi['output'];
  accounts: readonly SignedInAccount[];
  initialEmail: string;
  initialDirectory: string;
  onSubmit: (values: ExportFormValues, email: string) => unknown;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { check } = useSettingsFeedback();
  const [email, setEmail] = useState(initialEmail);
  // Held in state without a setter, so the same object survives each render. hasEdits compares
  // values with it by reference: the first change() makes a new object, and from then on the form
  // counts as edited, even if the user types the old text back in.
  const [initialValues] = useState<ExportFormValues>({
    taskName: t('setting.exportImport.export.create.defaultName'),
    source: wholeMailbox,
    destination: { type: 'directory', directory: initialDirectory },
    timeRange: { type: 'all' },
  });
  const [values, setValues] = useState(initialValues);
  // Merges into the current values instead of those of the render that made the callback. The
  // directory picker answers late, and a name typed in the meantime would be lost if its result
  // were spread over an older object.
  const change = (changes: Partial<ExportFormValues>) =>
    setValues((current) => ({ ...current, ...changes }));
  const { source, destination } = values;
  // Falls back to the first account when the email matches none in the list, for example after
  // that account has gone. The select and onSubmit read account.email, not the email state, so
  // what is shown and what is submitted agree.
  const account = accounts.find((candidate) => candidate.email === email) ?? accounts[0];
  // buildMailExportTaskParams does not look at the source, so a missing folder has to be caught
  // here.
  const lacksFolder = source.type === 'folder' && !source.folderId;

  // Opens the picker at the present directory, or without a default when there is none. An error
  // or an empty answer leaves the form as it was; check() is given the result first, along with
  // the message for a failed selection.
  const [isSelecting, selectDirectory] = useRunningFn(async () => {
    const defaultDirectory = destination.directory || undefined;
    const selected = await output.selectStorageDirectory({ defaultDirectory });
    check(selected, 'setting.exportImport.export.create.directory.failed');
    if (selected.isErr() || !selected.value) return;
    change({ destination: { type: 'directory', directory: selected.value } });
  });

  // With no accounts there is nothing to export from. The return stands after the hooks because
  // React needs them to run in the same order in every render.
  if (!account) return null;
  return (
    <SettingsFormDialog
      title={t('setting.exportImport.export.create')}
      size="M"
      okText={t('setting.exportImport.export.create.start')}
      okDisabled={lacksFolder || buildMailExportTaskParams({ values, now: Date.now() }).isErr()}
      hasEdits={values !== initialValues}
      onSubmit={() => onSubmit(values, account.email)}
      onCancel={onCancel}
    >
      <SettingsField label={t('setting.exportImport.export.list.name')}>
        <SettingsInput
          autoFocus
          maxLength={100}
          value={values.taskName}
          onChange={({ target }) => change({ taskName: target.value })}
        />
      </SettingsField>
      {accounts.length > 1 && (
        <SettingsField label={t('setting.exportImport.export.create.account')}>
          <SettingsSelect
            width="100%"
            value={account.email}
            options={accounts.map(({ email }) => ({ value: email, label: email }))}
            onChange={(chosen) => {
              setEmail(chosen);
              // A folder id picked in one mailbox means nothing in another, so changing the
              // account drops the choice and the user must pick again. A whole-mailbox source fits
              // any account and stays.
              if (source.type === 'folder') change({ source: noFolderYet });
            }}
          />
        </SettingsField>
      )}
      <SettingsField label={t('setting.exportImport.export.list.scope')}>
        <SettingsRadioGroup
          value={source.type}
          options={[
            { value: 'account', label: t('setting.exportImport.export.create.wholeMailbox') },
            { value: 'folder', label: t('setting.exportImport.export.create.oneFolder') },
          ]}
          onChange={(type) => change({ source: type === 'account' ? wholeMailbox : noFolderYet })}
        />
        {source.type === 'folder' && (
          <FolderBox data-source-scroll>
            <SettingsAccountScope accountId={account.accountId}>
              <AccountFolderOptions
                selectedFolderId={source.folderId}
                onSelect={(folderId, folderName) =>
                  change({ source: { type: 'folder', folderId, folderName } })
                }
              />
            </SettingsAccountScope>
          </FolderBox>
        )}
      </SettingsField>
      <TimeRangeField value={values.timeRange} onChange={(timeRange) => change({ timeRange })} />
      <SettingsField label={t('setting.exportImport.export.create.directory')}>
        <SettingsInline>
          <SettingsInput
            readOnly
            style={{ flex: 1, minWidth: 0 }}
            title={destination.directory}
            value={destination.directory}
            placeholder={t('setting.exportImport.export.create.directory.none')}
          />
          <CorVaneButton loading={isSelecting} onClick={() => void selectDirectory()}>
            {t('pst.selector.browse')}
          </CorVaneButton>
        </SettingsInline>
      </SettingsField>
    </SettingsFormDialog>
  );
}

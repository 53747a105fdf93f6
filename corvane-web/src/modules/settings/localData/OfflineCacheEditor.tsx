/*
 * Edits one account's offline cache: whether it is on, how far back mail goes, which attachments
 * are kept and for which folders. The stored settings have no on/off flag, so toEdited derives one
 * from the folder list and toStored folds it back in before saving. The configurable page works on
 * the edited shape throughout. After a successful save, the stored shape becomes the state that
 * the page and its choices are built from.
 */
import { CorVaneCheckbox } from 'corvane-component';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { type ReactNode, useState } from 'react';
import type {
  AttachmentPolicy,
  LoadedOfflineCacheSettings,
  OfflineCacheSettings,
} from '#common/bridge/offlineCacheSettings.ts';
import type { OfflineCacheClient } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getSysMailNavTitleI18nKey } from '#web/modules/mail/index.ts';
import {
  ConfigurableSettingsPageV2,
  field,
  fieldsOf,
  SettingsControlGroup,
  toSaveResult,
} from '../frame/index.ts';
import { sortFoldersForDisplay } from './sortFoldersForDisplay.ts';

const dayChoices = [7, 30, 90, 180, 365];
/**
 * In bytes, since the numbers serve directly as the limit in the policy: 5 becomes 5242880.
 */
const sizeChoices = [1, 5, 20, 50].map((megabytes) => megabytes * 1024 * 1024);

/**
 * Adds a stored number to the fixed choices, so that a select can show a value that isn't among
 * them. The set drops a duplicate and the numeric sort puts the extra one in place: a stored 60
 * gives 7, 30, 60, 90, 180, 365. A stored word such as 'all' adds nothing.
 */
const withStored = (choices: number[], stored: unknown) =>
  [...new Set(typeof stored === 'number' ? [...choices, stored] : choices)].sort((a, b) => a - b);

type PolicyChoice = 'none' | 'unlimited' | number;

/**
 * Flattens a policy into one select value, and toPolicy reverses it: a limited policy of 5242880
 * bytes becomes the number 5242880, while the mode 'none' stays 'none'.
 */
const toChoice = (policy: AttachmentPolicy): PolicyChoice =>
  policy.mode === 'limited' ? policy.maxByteSizeExclusive : policy.mode;

const toPolicy = (choice: PolicyChoice): AttachmentPolicy =>
  typeof choice === 'number' ? { mode: 'limited', maxByteSizeExclusive: choice } : { mode: choice };

function FolderChoices({
  folders,
  value,
  onChange,
}: Pick<LoadedOfflineCacheSettings, 'folders'> & {
  value: string[];
  onChange: (folderIds: string[]) => void;
}) {
  const { t } = useTranslation();
  return (
    <SettingsControlGroup>
      {sortFoldersForDisplay(folders).map(({ id, name, depth }) => {
        // Folders known to the system get a translated title, and the others show their own name.
        const systemKey = getSysMailNavTitleI18nKey({ navType: MailNavType.Folder, navId: id });
        // Taking the id out first means that ticking can't add it twice. The sort matches the one
        // in toEdited, so unticking a folder and ticking it again gives the same list as before,
        // whatever the order of clicks.
        const others = value.filter((other) => other !== id);
        return (
          <CorVaneCheckbox
            key={id}
            style={{ marginInlineStart: depth * 24 }}
            checked={value.includes(id)}
            onChange={({ target }) => onChange(target.checked ? [...others, id].sort() : others)}
          >
            {systemKey.isOk() ? t(systemKey.value) : name}
          </CorVaneCheckbox>
        );
      })}
    </SettingsControlGroup>
  );
}

type EditedSettings = Omit<OfflineCacheSettings, 'lastFolderIds'> & { isEnabled: boolean };

/**
 * An empty folder list is how the stored settings say off. In that case the last folders are
 * offered again, and if there are none either, the inbox is, so switching on starts with at least
 * one folder chosen.
 */
function toEdited({ folderIds, lastFolderIds = [], ...others }: OfflineCacheSettings) {
  const isEnabled = folderIds.length > 0;
  const chosen = isEnabled ? folderIds : lastFolderIds;
  const edited = chosen.length > 0 ? chosen.toSorted() : [SystemFolderIds.inbox];
  return { ...others, isEnabled, folderIds: edited };
}

/**
 * Switching off empties the active list but keeps the choice for later: folders a and b become
 * folderIds [] and lastFolderIds [a, b]. While on, no lastFolderIds is written, because folderIds
 * already holds the choice.
 */
function toStored({ isEnabled, ...edited }: EditedSettings): OfflineCacheSettings {
  return isEnabled ? edited : { ...edited, folderIds: [], lastFolderIds: edited.folderIds };
}

export function SettingsEditor({
  accountId,
  client,
  info,
  header,
}: {
  accountId: string;
  client: OfflineCacheClient;
  info: LoadedOfflineCacheSettings;
  header?: ReactNode;
}) {
  const { t } = useTranslation();
  // Keeps the stored shape as last loaded or saved. The range and size choices are built from it,
  // so an unusual stored value stays on offer until a save replaces it.
  const [saved, setSaved] = useState(info.settings);
  const { select, toggle, member } = fieldsOf<EditedSettings>();
  // The range, attachment and folder fields depend on this and show only while the cache is on.
  const visible = ({ isEnabled }: EditedSettings) => isEnabled;

  const ranges = withStored(dayChoices, saved.timeRange).map((count) => ({
    value: count,
    label: t('setting.offlineCache.range.days', { count }),
  }));
  const limits = withStored(sizeChoices, toChoice(saved.attachmentPolicy)).map((value) => ({
    value,
    label: t('setting.offlineCache.attachments.limited', {
      size: convertFileSizeToDisplayString(value),
    }),
  }));
  const fields = [
    toggle('isEnabled', 'setting.offlineCache.enable', {
      description: t('setting.offlineCache.description'),
    }),
    select(
      'timeRange',
      'setting.offlineCache.range',
      [...ranges, { value: 'all', label: t('setting.offlineCache.range.all') }],
      { visible },
    ),
    field<EditedSettings, PolicyChoice>({
      key: 'attachmentPolicy',
      fromData: ({ attachmentPolicy }) => toChoice(attachmentPolicy),
      toChanges: (choice) => ({ attachmentPolicy: toPolicy(choice) }),
      visible,
      render: {
        type: 'select',
        labelI18nKey: 'setting.offlineCache.attachments',
        description: t('setting.offlineCache.attachments.description'),
        options: [
          { value: 'none', label: t('setting.offlineCache.attachments.none') },
          ...limits,
          { value: 'unlimited', label: t('setting.offlineCache.attachments.unlimited') },
        ],
      },
    }),
    member(
      'folderIds',
      {
        type: 'custom',
        labelI18nKey: 'setting.offlineCache.folders',
        render: (binding) => <FolderChoices folders={info.folders} {...binding} />,
      },
      visible,
    ),
  ];

  // Ignores the single changes and sends the complete settings, since one flip of the switch
  // affects both folder lists.
  async function save(_changes: unknown, edited: EditedSettings) {
    const settings = toStored(edited);
    const result = await client.replace(accountId, settings);
    // Only a successful save moves the starting point. After a failure the page still compares
    // against what was stored before.
    if (result.isOk()) setSaved(settings);
    return toSaveResult(result);
  }

  return (
    <ConfigurableSettingsPageV2<EditedSettings>
      header={header}
      config={{ titleI18nKey: 'setting.offlineCache.title', blocks: [{ key: 'cache', fields }] }}
      data={toEdited(saved)}
      onSave={save}
    />
  );
}

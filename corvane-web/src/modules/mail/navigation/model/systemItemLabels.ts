import {
  SystemFlagIds,
  SystemFolderIds,
  SystemSearchIds,
  SystemTagIds,
} from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import type { ParseKeys } from 'i18next';
import { getSysMailNavTitleI18nKey } from '../../shared/navTitle.ts';
import type { ItemLabels } from './nodeBuilders.ts';
import { getItemLabelKey } from './treeNode.ts';

const systemIds = [
  [MailNavType.Folder, SystemFolderIds],
  [MailNavType.Flag, SystemFlagIds],
  [MailNavType.SysSearch, SystemSearchIds],
  [MailNavType.Tag, SystemTagIds],
] as const;

export function getSystemItemLabels(translate: (key: ParseKeys) => string): ItemLabels['system'] {
  const labels = new Map<string, string>();
  for (const [type, ids] of systemIds) {
    for (const id of Object.values(ids)) {
      const key = getSysMailNavTitleI18nKey({ navType: type, navId: id });
      if (key.isOk()) labels.set(getItemLabelKey({ type, id }), translate(key.value));
    }
  }
  return labels;
}

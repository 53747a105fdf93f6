import type { ReactNode } from 'react';
import { useFeatureSet, useGlobalEnv } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

type MenuEntry = { key: string; label: ReactNode; disabled?: boolean };
type MenuItem = MenuEntry | { type: 'divider' };

export function appendDropdownEntrySection(
  menuItems: MenuItem[],
  entries: readonly MenuEntry[],
): MenuItem[] {
  if (entries.length === 0) return menuItems;
  const divider: MenuItem[] = menuItems.length > 0 ? [{ type: 'divider' }] : [];
  const section = entries.map(({ key, label, disabled }) => ({ key, label, disabled }));
  return [...menuItems, ...divider, ...section];
}

/** The largest size of one file in bytes, if the configuration states it. */
export function useAttachmentSizeLimit(allowsLinks: boolean): number | undefined {
  const limits = useGlobalEnv('longConfig');
  const allowsBig = useGlobalEnv('booleanConfig')?.bigAttachEnable;
  return allowsBig && allowsLinks ? limits?.netdiskItemSizeLimit : limits?.attachSizeLimit;
}

/** Extensions may rename the two entries for local files. */
export function useEntryLabels() {
  const { t } = useTranslation();
  const normal = { type: 'normalAttachment', label: t('compose.label.attach.add.ext') } as const;
  const big = {
    type: 'bigAttachment',
    label: t('compose.label.attach.add.big.attachments'),
  } as const;
  const renamed = useFeatureSet().renderAddAttachmentEntry?.([normal, big]);
  const getLabel = (entry: typeof normal | typeof big) =>
    (renamed?.find(({ type }) => type === entry.type) ?? entry).label;
  return { addAttachmentLabel: getLabel(normal), addBigAttachmentLabel: getLabel(big) };
}

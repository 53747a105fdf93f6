import { useMemo } from 'react';
import { createSettingsV2Hook, useFeatureSet, useUserSetting } from '#web/hooks/index.ts';
import type { RowAppearance } from './rows/rowGeometry.ts';

/** The values of the user setting `mailSplitModeV5`. */
export const MailSplitMode = { Beside: 'vertical', None: 'none' } as const;

const useSettingsV2 = createSettingsV2Hook(['hideAvatarInMailList', 'mailListPageSizeV2']);

/** Without the column, the list has the full width and an open mail slides over it. */
export const useHasReadingColumn = () => useUserSetting('mailSplitModeV5') !== MailSplitMode.None;

/** How the user wants lists to look. A `pageSize` of 0 means endless scrolling. */
export function useListPreferences() {
  const { enableMailListRowLayout, enableMailListPagination, mailPageDensity } = useFeatureSet();
  const { hideAvatarInMailList: hideAvatar, mailListPageSizeV2 } = useSettingsV2().settings;
  const hideSummary = !useUserSetting('showSummary');
  const hasReadingColumn = useHasReadingColumn();
  const appearance = useMemo(
    (): RowAppearance => ({
      layoutMode: hasReadingColumn ? 'MultiLine' : 'SingleLine',
      densityMode: mailPageDensity === 'COMPACT' ? 'Compact' : 'Standard',
      useNewLayout: Boolean(enableMailListRowLayout),
      hideSummary,
      hideAvatar,
    }),
    [hasReadingColumn, mailPageDensity, enableMailListRowLayout, hideSummary, hideAvatar],
  );
  return { appearance, pageSize: enableMailListPagination ? mailListPageSizeV2 : 0 };
}

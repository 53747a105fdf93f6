import type { TokenSet } from 'corvane-design-tokens';
import { useMemo } from 'react';
import { useAppLanguage } from '#web/hooks/index.ts';

type WidthToken =
  | 'antiSpamSettingSelectWidth'
  | 'sendReceiveSettingSelectWidth'
  | 'settingNavigationDefaultWidth'
  | 'settingListDefaultWidth';

/** Widths of the settings pages in languages whose words are longer. */
const widthsByLanguage: Readonly<Record<string, Partial<Record<WidthToken, string>>>> = {
  es_419: { sendReceiveSettingSelectWidth: '240px' },
  fr_FR: {
    antiSpamSettingSelectWidth: '260px',
    sendReceiveSettingSelectWidth: '260px',
    settingNavigationDefaultWidth: '232px',
  },
  pt_BR: { antiSpamSettingSelectWidth: '240px' },
  pt_PT: { antiSpamSettingSelectWidth: '240px' },
  ru_RU: {
    antiSpamSettingSelectWidth: '260px',
    sendReceiveSettingSelectWidth: '260px',
    settingNavigationDefaultWidth: '240px',
    settingListDefaultWidth: '312px',
  },
  vi_VN: { settingNavigationDefaultWidth: '220px' },
};

/** The tokens, with the widths of the settings pages as the application language needs them. */
export function useI18nThemeTokens(tokens: TokenSet): TokenSet {
  const { key } = useAppLanguage().current.language;
  return useMemo(() => ({ ...tokens, ...widthsByLanguage[key] }), [tokens, key]);
}

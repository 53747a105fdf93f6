import { getUserTimeZone } from 'corvane-core-sdk';
import { dayjs } from 'corvane-utils';
import type { TFunction } from 'i18next';
import type { CoreSDK } from '#web/hooks/host/index.ts';
import type { LabelOptions } from './quoteLabels.ts';

export type QuoteSettings = LabelOptions & { replyAllMode: 'TO2TO' | 'TO2CC' };

/** How an account quotes mail. If its settings can't be read, the defaults apply. */
export async function loadQuoteSettings(
  { settingsSDK, globalConfigSDK }: Pick<CoreSDK, 'settingsSDK' | 'globalConfigSDK'>,
  t: TFunction,
): Promise<QuoteSettings> {
  const stored = await settingsSDK.settingsV2.get(['replyAllMode'], {
    useCache: true,
  });
  const { replyAllMode = 'TO2TO' } = stored.isOk() ? stored.value : {};
  const { subjectPrefixEnglish = false } = globalConfigSDK.getUserSettingRM().value.userSetting;
  const timeZone = getUserTimeZone(globalConfigSDK);
  return {
    t,
    replyAllMode,
    useEnglishPrefix: subjectPrefixEnglish,
    formatTime(timestamp) {
      const time = dayjs.safeTz(timestamp, timeZone);
      return subjectPrefixEnglish
        ? time.locale('en').format(t('datetime.calendar.full.english'))
        : time.format(t('datetime.calendar.full'));
    },
  };
}

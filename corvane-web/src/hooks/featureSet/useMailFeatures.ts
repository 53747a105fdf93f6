import { parsePayloadToConfig, type WatermarkConfig } from 'corvane-utils';
import { useMemo } from 'react';
import {
  type Switches,
  useFeatures,
  useGlobalEnv,
  useSwitches,
  useUserSetting,
} from '../globalConfig/GlobalConfigProvider.tsx';
import { useServerAbility } from '../globalConfig/useServerAbility.ts';
import { useCoreSDK } from '../host/coreSDK.tsx';
import type { PageDensity } from '../rendererPreference/createRendererPreference.ts';
import { useRendererPreference } from '../rendererPreference/useRendererPreference.tsx';
import { createSettingsV2Hook } from '../settings/createSettingsV2Hook.ts';
import {
  createGetMailBodyWatermark,
  type MailBodyWatermark,
} from './createGetMailBodyWatermark.ts';
import { createTranslator, type Translator } from './createTranslator.ts';
import type { UserToggle } from './UserToggle.ts';

const mailSwitches = [
  /** Groups a folder's mails by date. These groups come from the service, not from the cache. */
  'mailListDefaultSortByDateDesc',
  'sessionListDefaultSortByDateDesc',
  'disableMailAttachmentDownload',
  'disableMailAttachmentsSecurity',
  'disableDownloadMail',
  'disableViewMailSource',
  'enableMailRuleV2',
] as const;

export interface MailFeatures extends Switches<typeof mailSwitches> {
  enableMailListRowLayout?: boolean;
  enableMailListPagination?: boolean;
  /** Offers sorting, which groups the list by the sort field. */
  enableGroupedMailList?: boolean;
  mailListActionBarV2?: boolean;
  enableV2MailAvatarComponent?: boolean;
  /** The host's rule for which lists may show conversations. */
  featureEnableSessionModeForQuery?: (query: object) => boolean;
  mailPageDensity?: PageDensity;
  needRequestDisplayNameFromContacts?: boolean;
  showMailTracking?: boolean;
  enableLoadSessionOpenApi?: boolean;
  /** Only a host that opens some links itself has it. Returns true when it has handled the link. */
  interceptMailBodyHyperLinkClick?: (link: { url: string; unSafe: boolean }) => boolean;
  watermarkConfig?: WatermarkConfig;
  getMailBodyWatermark?: () => Promise<MailBodyWatermark>;
  translator?: Translator;
  e2eeMail?: { allowDownload: boolean; allowForward: boolean; allowForwardAsAttachment: boolean };
  /** "all" makes replies to imported mail use the quick reply. */
  enableReplyInPopupWindow?: string;
  enableImportantMailInfo?: boolean;
  /** Absent where the user has no choice. */
  mailBodyRendererV2?: UserToggle;
}

const useDensitySetting = createSettingsV2Hook(['pageDensity']);

function useMailPageDensity(): PageDensity {
  const isOffered = useServerAbility().mailPageDensity;
  const { result, settings } = useDensitySetting();
  const lastDensity = useRendererPreference()?.pageDensity;
  // The window keeps that of its first account, for the first paint.
  const density = result?.isOk() ? settings.pageDensity : (lastDensity ?? settings.pageDensity);
  return isOffered ? density : 'COMFORTABLE';
}

function useWatermark() {
  const sdk = useCoreSDK();
  const payload = useGlobalEnv('stringConfig')?.watermark;
  const email = useUserSetting('email');
  const displayName = useUserSetting('displayName');
  const config = useMemo(() => (payload ? parsePayloadToConfig(payload) : undefined), [payload]);
  const getMailBodyWatermark = useMemo(
    () =>
      config && email
        ? createGetMailBodyWatermark({ config, user: { email, displayName }, sdk })
        : undefined,
    [config, email, displayName, sdk],
  );
  return { watermarkConfig: config, getMailBodyWatermark };
}

export function useMailFeatures(): MailFeatures {
  const { requestClient } = useCoreSDK();
  const { getDisplayInfoByEmailAPI } = useServerAbility();
  const prefersContactNames = useUserSetting('priorDisplayNameRcpType') !== '0';
  const hasTranslation = useFeatures('enableMailTranslation') === 'true';
  const translator = useMemo(
    () => (hasTranslation ? createTranslator(requestClient) : undefined),
    [hasTranslation, requestClient],
  );
  return {
    ...useSwitches(mailSwitches),
    ...useWatermark(),
    enableReplyInPopupWindow: useFeatures('enableReplyInPopupWindow'),
    mailPageDensity: useMailPageDensity(),
    needRequestDisplayNameFromContacts: getDisplayInfoByEmailAPI && prefersContactNames,
    translator,
  };
}

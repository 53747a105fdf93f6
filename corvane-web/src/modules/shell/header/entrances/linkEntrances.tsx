/*
 * Provides the header entrances that lead to external pages: the admin app, customer service and
 * the client downloads. Each hook returns undefined when its address isn't configured, and the
 * admin one also when the user is no admin. The admin and download addresses are known at render
 * time, while the customer service address is requested on each click.
 */
import { ConsoleIcon, MobileIcon, ServiceIcon } from 'corvane-component';
import {
  useAccountEndpoint,
  useCoreSDK,
  useFeatureSet,
  useGlobalEnv,
  useLateOpening,
  useShowError,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { FunctionalItem } from '../HeaderFunctionalItem.tsx';
import { getVipCustomerServiceUrl } from './serviceUrls.ts';

/**
 * Returns an empty object when the app can't be opened, so callers test for openAdminApp itself.
 */
export function useOpenAdminApp(): { openAdminApp?: () => void } {
  const isAdmin = useUserSetting('admin');
  const appUrl = useGlobalEnv('stringConfig')?.adminLink;
  const { webMailServerApiPrefix } = useAccountEndpoint();
  const { openLinkExternal } = useUserAgent();
  if (!isAdmin || !appUrl) return {};
  // The link goes through the mail server's redirect. URLSearchParams escapes appUrl, so a '?' or
  // '&' in it stays part of that one parameter.
  const url = `${webMailServerApiPrefix}internalLinks/redirectToApp?${new URLSearchParams({ appUrl })}`;
  return { openAdminApp: () => openLinkExternal({ url }) };
}

export function useAdminAppEntrance(): FunctionalItem | undefined {
  const { t } = useTranslation();
  const { openAdminApp } = useOpenAdminApp();
  if (!openAdminApp) return undefined;
  return {
    key: 'adminAppEntrance',
    icon: <ConsoleIcon size={16} />,
    title: t('misctext.admin.app'),
    onClick: openAdminApp,
  };
}

export function useVipServiceEntrance(): FunctionalItem | undefined {
  const { t } = useTranslation();
  const baseUrl = useFeatureSet().vipCustomerServiceBaseUrl;
  const sdk = useCoreSDK();
  const { openLinkExternal } = useUserAgent();
  const showError = useShowError();
  const startOpening = useLateOpening();
  if (!baseUrl) return undefined;
  const title = t('header.vipService');
  return {
    key: 'vip',
    icon: <ServiceIcon size={16} />,
    title,
    async onClick() {
      // Must come before the await, while the click is still being handled: once the request has
      // taken its time, a browser may block a new window as not opened by the user.
      const openWhenAwaited = startOpening();
      const url = await getVipCustomerServiceUrl(sdk, { baseUrl });
      if (url.isErr()) showError(url.value, 'misctext.loadFailed');
      else {
        const open = () => openLinkExternal({ url: url.value });
        openWhenAwaited({ name: title, id: 'vip', open });
      }
    },
  };
}

export function useClientDownloadEntrance(): FunctionalItem | undefined {
  const { t } = useTranslation();
  const url = useGlobalEnv('stringConfig')?.clientLinks;
  const { openLinkExternal } = useUserAgent();
  if (!url) return undefined;
  return {
    key: 'clientDownload',
    icon: <MobileIcon size={16} />,
    title: t('misctext.clients'),
    onClick: () => openLinkExternal({ url }),
  };
}

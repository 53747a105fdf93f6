/*
 * Leads to pages that the server renders: quarantine, mail printing and mail source. The first two
 * are internal links on the API origin of the account, while the source page gets its address from
 * the mail SDK. The hooks return stable callbacks that take the SDK of the mail's account, so one
 * callback can serve several accounts.
 */
import { useCallback } from 'react';
import {
  type AccountEndpoint,
  type CoreSDK,
  type MailWithCharset,
  useAccessPolicyPermissions,
  useCoreSDK,
  useLateOpening,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/**
 * Returns a mutable URL without a query, to which the callers add their own parameters and hash.
 */
function getInternalLink({ apiOrigin, internalLinkPathPrefix }: AccountEndpoint, name: string) {
  return new URL(`${internalLinkPathPrefix}/internalLinks/${name}`, apiOrigin);
}

/** The service's quarantine page for a managed mailbox, or for the user's own. */
export function getQuarantineUrl(endpoint: AccountEndpoint, language: string, address?: string) {
  const url = getInternalLink(endpoint, 'redirectToApp');
  url.search = new URLSearchParams({ appUrl: '/quarantine', lang: language }).toString();
  // Encoding keeps a special character of the address inside its path segment: "a/b" gives
  // "/user/a%2Fb", not one segment more.
  url.hash = address ? `/user/${encodeURIComponent(address)}` : '/user';
  return url.href;
}

/** Returns a function that prints a mail through the service's print page. */
export function useServerPrintMail() {
  const { t } = useTranslation();
  const { message, openLinkInApp } = useUserAgent();
  const currentSdk = useCoreSDK();
  // Starts loading the policy before the first click.
  useAccessPolicyPermissions();

  return useCallback(
    ({ mailId, charset = '' }: MailWithCharset, sdk: CoreSDK = currentSdk) => {
      // The policy is read at the click and from the SDK passed in, so a mail of another account
      // follows the policy of that account.
      const { mailPrint } = sdk.globalConfigSDK.getAccessPolicyRM().value;
      // Only an explicit denial shows a message. Any other value except 'allowed' ends the call
      // silently.
      if (mailPrint === 'denied') void message.error(t('iam.operation.denied.tooltip'));
      if (mailPrint !== 'allowed') return;
      const url = getInternalLink(sdk.accountEndpoint, 'printMail');
      url.search = new URLSearchParams({ id: mailId, charset }).toString();
      openLinkInApp({ accountId: sdk.accountId, url: url.href, title: t('misctext.mail.print') });
    },
    [currentSdk, message, openLinkInApp, t],
  );
}

/** Returns a function that shows a mail's source, in one window per mail. */
export function useServerViewMailSource() {
  const { t } = useTranslation();
  const { openLinkInApp } = useUserAgent();
  const showError = useShowError();
  const startOpening = useLateOpening();

  return useCallback(
    async (
      { accountId, mailSDK }: Pick<CoreSDK, 'accountId' | 'mailSDK'>,
      { mailId, charset }: MailWithCharset,
    ) => {
      // Has to run before the first await, as it marks the start of an opening that completes only
      // after the link has arrived.
      const openWhenAwaited = startOpening();
      const link = await mailSDK.getMailDownloadUrl({
        mailId,
        charset,
        fileName: 'preview.eml',
        contentDisposition: 'inline',
      });
      if (link.isErr()) {
        // Only the code and the reason are passed on, and the second argument gives the text key
        // for this failure.
        const { code, reason } = link.value;
        return showError({ code, reason }, 'mail.get.viewsource.url.failed');
      }
      const name = t('misctext.mail.source');
      const page = { accountId, initialUrl: link.value.url, initialTitle: name };
      openWhenAwaited({
        name,
        id: mailId,
        open: () => openLinkInApp({ ...page, singletonKey: `mail-view-source-${mailId}` }),
      });
    },
    [openLinkInApp, showError, startOpening, t],
  );
}

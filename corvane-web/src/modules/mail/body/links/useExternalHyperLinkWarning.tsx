import { useCallback } from 'react';
import { styled } from 'styled-components';
import { useAccountEndpoint, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isUrlAllowed } from './linkAllowlist.ts';
import { useLinkAllowlist } from './useLinkAllowlist.ts';

const Target = styled.div`
  max-height: 120px;
  margin-top: 12px;
  padding: 8px 12px;
  overflow: auto;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorOverlayHover};
  color: ${({ theme }) => theme.colorTextSecondary};
  overflow-wrap: anywhere;
  user-select: text;

  strong {
    display: block;
    color: ${({ theme }) => theme.colorTextPrimary};
  }
`;

/** Returns a function that shows where a link really leads and resolves to whether it was opened. */
export function useConfirmOpenLink() {
  const { t } = useTranslation();
  const { confirm, openLinkExternal } = useUserAgent();
  return useCallback(
    async (url: string, reason: 'external' | 'unsafe' | 'unchecked') => {
      const { isConfirmed } = await confirm({
        title: t(`mail.body.link.${reason}.title`),
        content: (
          <>
            {t(`mail.body.link.${reason}.text`)}
            <Target dir="ltr">
              <strong>{URL.parse(url)?.host}</strong>
              {url}
            </Target>
          </>
        ),
        okText: t('mail.body.link.open'),
      });
      if (isConfirmed) openLinkExternal({ url });
      return isConfirmed;
    },
    [t, confirm, openLinkExternal],
  );
}

/** `shouldIntercept` is true for a URL that the link allowlist doesn't cover. */
export function useExternalHyperLinkWarning() {
  const { domains } = useLinkAllowlist();
  const { apiOrigin } = useAccountEndpoint();
  const confirmOpenLink = useConfirmOpenLink();
  const shouldIntercept = useCallback(
    (url: string) => !isUrlAllowed(url, domains, apiOrigin),
    [domains, apiOrigin],
  );
  const showWarning = useCallback(
    (url: string) => void confirmOpenLink(url, 'external'),
    [confirmOpenLink],
  );
  return { shouldIntercept, showWarning };
}

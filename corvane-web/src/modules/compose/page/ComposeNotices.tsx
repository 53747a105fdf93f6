import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { Banner } from '#web/components/index.ts';
import { useExpiredSignIn } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ButtonInMoreOptions } from '../options/ButtonInMoreOptions.tsx';
import { SmimeRecipientsBanner, SmimeSenderBanner } from '../options/smime/SmimeControls.tsx';
import type { ComposePageModel } from './useComposePage.ts';

const Notices = styled.div`
  display: flex;
  flex: none;
  flex-direction: column;
  gap: 8px;
  padding: 12px 16px 4px;

  &:empty {
    display: none;
  }
`;

const Tags = styled.ul`
  display: flex;
  flex-wrap: wrap;
  gap: 4px;
  margin: 0;
  padding: 0;
  list-style: none;

  li {
    padding: 2px 8px;
    border-radius: ${({ theme }) => theme.radiusTertiary};
    background: ${({ theme }) => theme.colorBackgroundTagPrimary};
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    line-height: 20px;
  }
`;

/** Stands outside of what the page locks, as the user may have to sign in before the lock can end. */
export function PageNotices({ children }: { children?: ReactNode }) {
  const { t } = useTranslation();
  const { isExpired, signIn } = useExpiredSignIn();
  return (
    <Notices>
      {isExpired && (
        <Banner
          role="status"
          type="warning"
          message={t('mail.account.settings.reauthRequired')}
          action={
            <ButtonInMoreOptions onClick={signIn}>
              {t('mail.account.settings.relogin')}
            </ButtonInMoreOptions>
          }
        />
      )}
      {children}
    </Notices>
  );
}

/** What the page waits for. */
export function WaitingNotice({ page }: { page: ComposePageModel }) {
  const { t } = useTranslation();
  return (
    page.waitingPrompt && (
      <Banner
        role="status"
        message={page.waitingPrompt}
        action={
          <ButtonInMoreOptions onClick={page.cancelWaiting}>
            {t('misctext.cancel')}
          </ButtonInMoreOptions>
        }
      />
    )
  );
}

/** Shows everything about the mail that its fields don't, so that no option applies unseen. */
export function ComposeNotices({ page }: { page: ComposePageModel }) {
  const { t } = useTranslation();
  const { signatureEnabled, encryptEnabled } = page.smime.smimeComposeUserSetting;
  const activeOptions = [
    ...page.switches.map(
      ({ key, checked, label }) => key !== 'saveToSendFolder' && checked && label,
    ),
    signatureEnabled && t('compose.smime.sign'),
    encryptEnabled && t('compose.smime.encrypt'),
  ].filter((label) => typeof label === 'string');

  return (
    <Notices>
      {activeOptions.length > 0 && (
        <Tags aria-label={t('compose.options.active')}>
          {activeOptions.map((label) => (
            <li key={label}>{label}</li>
          ))}
        </Tags>
      )}
      <SmimeSenderBanner smime={page.smime} />
      <SmimeRecipientsBanner smime={page.smime} />
      {page.encryption.banner}
      {page.confidential.banner}
    </Notices>
  );
}

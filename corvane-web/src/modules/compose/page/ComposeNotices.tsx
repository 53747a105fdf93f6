import { styled } from 'styled-components';
import { Banner } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ButtonInMoreOptions } from '../options/ButtonInMoreOptions.tsx';
import { SmimeRecipientsBanner } from '../options/smime/SmimeControls.tsx';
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

/** What the page waits for. It stands outside of what is locked meanwhile. */
export function WaitingNotice({ page }: { page: ComposePageModel }) {
  const { t } = useTranslation();
  return (
    <Notices>
      {page.waitingPrompt && (
        <Banner
          role="status"
          message={page.waitingPrompt}
          action={
            <ButtonInMoreOptions onClick={page.cancelWaiting}>
              {t('misctext.cancel')}
            </ButtonInMoreOptions>
          }
        />
      )}
    </Notices>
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

  const { signIn } = page.mail;
  return (
    <Notices>
      {signIn.isExpired && (
        <Banner
          role="status"
          type="warning"
          message={t('mail.account.settings.reauthRequired')}
          action={
            <ButtonInMoreOptions onClick={signIn.signIn}>
              {t('mail.account.settings.relogin')}
            </ButtonInMoreOptions>
          }
        />
      )}
      {activeOptions.length > 0 && (
        <Tags aria-label={t('compose.options.active')}>
          {activeOptions.map((label) => (
            <li key={label}>{label}</li>
          ))}
        </Tags>
      )}
      <SmimeRecipientsBanner smime={page.smime} />
      {page.encryption.banner}
      {page.confidential.banner}
    </Notices>
  );
}

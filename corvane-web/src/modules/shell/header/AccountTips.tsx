/*
 * Renders the account panel of the header: the profile with a copy button, the storage quota and,
 * where possible, a logout button. The panel reads the quota as a reactive value, so it updates
 * when the quota model changes, and passes it down to a part that only formats it. The profile
 * reads its user settings itself.
 */
import { CorVaneButton, LogoutIcon, useReactiveValue } from 'corvane-component';
import type { DiskQuota } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { MailAvatar } from '#web/components/index.ts';
import {
  useApp,
  useCopyText,
  useCoreSDK,
  useFeatureSet,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getQuotaDisplay } from '#web/utils/index.ts';

/**
 * The width includes the padding, which leaves 296 - 2 * 8 = 280 pixels for the content. Long
 * names and addresses break anywhere rather than overflow. The text styles hang on the `strong`
 * and `small` tags, so content has to use these tags to get them.
 */
export const Profile = styled.div`
  display: flex;
  flex-direction: column;
  align-items: center;
  box-sizing: border-box;
  width: 296px;
  padding: 12px 8px 16px;
  overflow-wrap: anywhere;
  text-align: center;

  strong {
    margin-top: 12px;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }

  small {
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: 13px;
  }
`;

/**
 * The bar takes the full width, so the wrap puts the two texts on the row below it, one at each
 * end. `appearance: none` turns off the native look, without which the two pseudo-element rules
 * would have no effect.
 */
const Quota = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 8px;
  justify-content: space-between;
  margin-bottom: 8px;
  padding: 0 8px 12px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};

  progress {
    width: 100%;
    height: 4px;
    overflow: hidden;
    border-radius: 2px;
    appearance: none;

    &::-webkit-progress-bar {
      background: ${({ theme }) => theme.colorLineLight};
    }

    &::-webkit-progress-value {
      background: ${({ theme }) => theme.colorLinkPrimary};
    }
  }
`;

/** The profile panel of the current account. */
export function AccountTips() {
  const quota = useReactiveValue(useCoreSDK().globalConfigSDK.getDiskQuotaRM()).value;
  const { enableUnlimitedStorage } = useFeatureSet();
  // Undefined if the application interface was created without a logout, in which case the button
  // is left out.
  const { logout } = useApp().settings;
  return (
    <>
      <MyProfile />
      <QuotaInfo {...quota} unlimitedStorageEnable={enableUnlimitedStorage} />
      {logout && <Quit onQuit={logout} />}
    </>
  );
}

function MyProfile() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const copyText = useCopyText();
  const email = useUserSetting('loginEmail');
  const displayName = useUserSetting('displayName');
  const avatarAddr = useUserSetting('avatarAddr');

  // The address can be missing, for example before the setting has a value. The click then shows
  // an error instead of copying nothing.
  function copy() {
    if (email) void copyText(email);
    else void message.error(t('common.copy.clipboard.error'));
  }

  // The avatar gets its image address only together with an email.
  return (
    <Profile>
      <MailAvatar
        size="xl"
        displayName={displayName}
        displayEmail={email}
        avatarAddr={email && avatarAddr}
      />
      <strong>{displayName}</strong>
      <small>{email}</small>
      <CorVaneButton type="link" size="small" onClick={copy}>
        {t('common.copy')}
      </CorVaneButton>
    </Profile>
  );
}

/**
 * Takes the flag out of the props, so the rest is exactly the quota that `getQuotaDisplay`
 * expects.
 */
function QuotaInfo({
  unlimitedStorageEnable,
  ...quota
}: DiskQuota & { unlimitedStorageEnable?: boolean }) {
  const { t } = useTranslation();
  const display = getQuotaDisplay(quota, unlimitedStorageEnable, t);
  // Before the quota is known, the texts only keep their room.
  const style = { visibility: quota.totalStorage ? 'visible' : 'hidden' } as const;
  return (
    <Quota>
      <progress aria-label={t('accounttips.quota')} max={100} value={display.progressPercent} />
      <span style={style}>{display.usedQuotaText}</span>
      <span style={style}>{display.totalQuotaText}</span>
    </Quota>
  );
}

/**
 * `onQuit` is called without the click event, so a handler with optional parameters doesn't
 * receive the event by mistake.
 */
export function Quit({ onQuit }: { onQuit: () => void }) {
  const { t } = useTranslation();
  return (
    <CorVaneButton block type="text" icon={<LogoutIcon />} onClick={() => onQuit()}>
      {t('common.logout')}
    </CorVaneButton>
  );
}

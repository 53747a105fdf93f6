import { CloseIcon, CorVaneButton, IconButton, textEllipsisCss } from 'corvane-component';
import type { SettingsV2, UserSetting } from 'corvane-core-sdk';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useFocusReturn } from '#web/components/index.ts';
import {
  createSettingsV2Hook,
  RouteAccount,
  useAccountName,
  useApp,
  useCoreSDK,
  useFeatureSet,
  useServerAbility,
  useShowError,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getMailListPageSizeOptionDesc,
  MailListPageSizeOptions,
} from '#web/service/mailList/index.ts';
import type { TabController } from '#web/service/tabs/index.ts';
import { useShownAccountId } from '../../tabs/useShownAccountId.ts';
import { RadioSetting, SelectSetting, SwitchSetting } from './settingRows.tsx';

const useSettings = createSettingsV2Hook(['mailListPageSizeV2', 'hideAvatarInMailList']);

const Panel = styled.section`
  display: flex;
  flex-direction: column;
  height: 100%;
  outline: none;
`;

const Top = styled.div<{ $hasShadow: boolean }>`
  z-index: 1;
  display: flex;
  flex-wrap: wrap;
  gap: 8px;
  align-items: center;
  justify-content: space-between;
  padding: 8px 16px;
  box-shadow: ${({ theme, $hasShadow }) => $hasShadow && theme.boxShadowS};

  h2 {
    margin: 0;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }
`;

const Account = styled.div`
  ${textEllipsisCss}
  width: 100%;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Scroller = styled.div`
  flex: 1;
  min-height: 0;
  padding: 0 16px 16px;
  overflow-y: auto;
`;

function FixedTop(props: {
  renderTop: (position: { isAtTop: boolean }) => ReactNode;
  scrollable: ReactNode;
}) {
  const [isAtTop, setIsAtTop] = useState(true);
  return (
    <>
      {props.renderTop({ isAtTop })}
      <Scroller onScroll={(event) => setIsAtTop(event.currentTarget.scrollTop <= 0)}>
        {props.scrollable}
      </Scroller>
    </>
  );
}

/** The display settings of the mail list in the tab in front, each saved as soon as it changes. */
export function QuickSettings({
  tabController,
  onClose,
}: {
  tabController: TabController;
  onClose: () => void;
}) {
  const { t } = useTranslation();
  const panel = useRef<HTMLElement>(null);
  const shownAccountId = useShownAccountId(tabController);
  useFocusReturn();
  useEffect(() => panel.current?.focus(), []);
  return (
    <Panel
      ref={panel}
      aria-label={t('setting.quick.title')}
      tabIndex={-1}
      onKeyDown={({ key, defaultPrevented }) => key === 'Escape' && !defaultPrevented && onClose()}
    >
      <RouteAccount routeAccountId={shownAccountId}>
        <AccountSettings onClose={onClose} />
      </RouteAccount>
    </Panel>
  );
}

function AccountSettings({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  const accountName = useAccountName();
  const { openSetting } = useApp().settings;

  function openAllSettings() {
    openSetting?.();
    onClose();
  }

  return (
    <FixedTop
      scrollable={<SettingRows />}
      renderTop={({ isAtTop }) => (
        <Top $hasShadow={!isAtTop}>
          <h2>{t('setting.quick.title')}</h2>
          <IconButton
            title={t('misctext.close')}
            icon={<CloseIcon size={16} />}
            style={{ marginRight: -8 }}
            onClick={onClose}
          />
          {accountName && <Account title={accountName}>{accountName}</Account>}
          {openSetting && (
            <CorVaneButton block onClick={openAllSettings}>
              {t('setting.mailSettings.view.more')}
            </CorVaneButton>
          )}
        </Top>
      )}
    />
  );
}

function SettingRows() {
  const { t } = useTranslation();
  const { settingsSDK, globalConfigSDK } = useCoreSDK();
  const { enableMailListPagination, mailPageDensity = 'COMFORTABLE' } = useFeatureSet();
  const hasDensity = useServerAbility().mailPageDensity;
  const showError = useShowError();
  const { settings } = useSettings();

  async function saveV1(changes: Partial<UserSetting>) {
    const saved = await globalConfigSDK.updateUserSettingAsync(changes);
    if (saved.isErr()) showError(saved.value, 'setting.failedToSaveMsg');
  }
  async function saveV2(changes: Partial<SettingsV2>) {
    const saved = await settingsSDK.settingsV2.update(changes);
    if (saved.isErr()) showError(saved.value, 'setting.failedToSaveMsg');
  }

  return (
    <>
      {hasDensity && (
        <RadioSetting
          title={t('setting.quick.density')}
          value={mailPageDensity}
          items={[
            { value: 'COMFORTABLE', label: t('setting.quick.density.comfortable') },
            { value: 'COMPACT', label: t('setting.quick.density.compact') },
          ]}
          onSave={(pageDensity) => saveV2({ pageDensity })}
        />
      )}
      <SwitchSetting
        title={t('setting.quick.conversations')}
        desc={t('setting.quick.conversations.desc')}
        value={useUserSetting('sessionMode')}
        onSave={(sessionMode) => saveV1({ sessionMode })}
      />
      <SwitchSetting
        title={t('setting.quick.summary')}
        desc={t('setting.quick.summary.desc')}
        value={useUserSetting('showSummary')}
        onSave={(showSummary) => saveV1({ showSummary })}
      />
      <SwitchSetting
        title={t('setting.quick.avatars')}
        value={!settings.hideAvatarInMailList}
        onSave={(isShown) => saveV2({ hideAvatarInMailList: !isShown })}
      />
      {enableMailListPagination && (
        <SelectSetting<number>
          title={t('settings.copy.mail.mail043016')}
          value={settings.mailListPageSizeV2}
          items={MailListPageSizeOptions.map((value) => ({
            value,
            label: getMailListPageSizeOptionDesc(value, t),
          }))}
          onSave={(size) => saveV2({ mailListPageSizeV2: size })}
        />
      )}
    </>
  );
}

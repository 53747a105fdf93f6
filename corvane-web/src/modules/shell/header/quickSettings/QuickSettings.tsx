import { CloseIcon, CorVaneButton, IconButton } from 'corvane-component';
import type { SettingsV2, UserSetting } from 'corvane-core-sdk';
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useFocusReturn } from '#web/components/index.ts';
import {
  createSettingsV2Hook,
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

/** The mail list's display settings, each saved as soon as it changes. */
export function QuickSettings({
  style,
  onClose,
  openSetting,
}: {
  style?: CSSProperties;
  onClose: () => void;
  openSetting?: () => void;
}) {
  const { t } = useTranslation();
  const panel = useRef<HTMLElement>(null);
  useFocusReturn();
  useEffect(() => panel.current?.focus(), []);

  function openAllSettings() {
    openSetting?.();
    onClose();
  }

  const title = t('setting.quick.title');
  return (
    <Panel
      ref={panel}
      aria-label={title}
      tabIndex={-1}
      style={style}
      onKeyDown={({ key, defaultPrevented }) => key === 'Escape' && !defaultPrevented && onClose()}
    >
      <FixedTop
        scrollable={<SettingRows />}
        renderTop={({ isAtTop }) => (
          <Top $hasShadow={!isAtTop}>
            <h2>{title}</h2>
            <IconButton
              title={t('misctext.close')}
              icon={<CloseIcon size={16} />}
              style={{ marginRight: -8 }}
              onClick={onClose}
            />
            {openSetting && (
              <CorVaneButton block onClick={openAllSettings}>
                {t('setting.mailSettings.view.more')}
              </CorVaneButton>
            )}
          </Top>
        )}
      />
    </Panel>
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

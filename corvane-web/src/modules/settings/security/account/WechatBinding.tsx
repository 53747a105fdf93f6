import { CorVaneButton, useComponentToImperativeAPI } from 'corvane-component';
import type { WechatAccount } from 'corvane-request-routes';
import { useEffect } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { SettingsDescription, useSettingsFeedback } from '../../frame/index.ts';
import { useWechatInfo } from '../modelHooks.ts';
import { StatusRow } from './StatusRow.tsx';

function QrCodeModal({ qrCodeUrl, onClose }: { qrCodeUrl: string; onClose: () => void }) {
  const { t } = useTranslation();
  const { eventBus } = useCoreSDK();
  useEffect(
    () => eventBus.on('WechatOfficialAccountBindStateChange', onClose),
    [eventBus, onClose],
  );
  return (
    <CorVaneModal
      open
      size="S"
      hideFooter
      titleOption={{ title: t('setting.wechat.bind'), closable: true }}
      onCancel={onClose}
    >
      <SettingsDescription>{t('setting.wechat.bind.tips')}</SettingsDescription>
      <img
        src={qrCodeUrl}
        alt={t('common.qrCode')}
        width={200}
        height={200}
        style={{ display: 'block', margin: 'auto' }}
      />
    </CorVaneModal>
  );
}

const AwaitedQrCode = ({ qrCodeUrl, onFinish }: { qrCodeUrl: string; onFinish: () => void }) => (
  <QrCodeModal qrCodeUrl={qrCodeUrl} onClose={onFinish} />
);

const useShowWechatQrCode = () => useComponentToImperativeAPI(AwaitedQrCode);

export function WechatBinding() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { wechatInfo, reload, ...value } = useWechatInfo();
  const { check, confirm } = useSettingsFeedback();
  const { show, ctxHolder } = useShowWechatQrCode();

  async function unbind({ wechatOpenId, nickname }: WechatAccount) {
    const question = t('setting.wechat.unbind.confirm', { nickname });
    if (await confirm(question, t('setting.wechat.unbind.ok')))
      check(await settingsSDK.unbindWechatAccount({ wechatOpenId }));
  }

  if (wechatInfo?.wechatEnabled === false) return null;
  const accounts = wechatInfo?.boundAccounts ?? [];
  return (
    <>
      <StatusRow
        label={t('setting.wechat')}
        source={{ value, reload }}
        status={
          accounts.map(({ nickname }) => nickname).join(listSeparator()) || t('setting.wechat.none')
        }
      >
        {accounts.map((account) => (
          <CorVaneButton
            key={account.wechatOpenId}
            title={account.nickname}
            onClick={() => unbind(account)}
          >
            <span style={{ maxWidth: 180, overflow: 'hidden', textOverflow: 'ellipsis' }}>
              {t('setting.wechat.unbind', { nickname: account.nickname })}
            </span>
          </CorVaneButton>
        ))}
        <CorVaneButton
          onClick={() =>
            wechatInfo && show({ qrCodeUrl: wechatInfo.wechatOfficialAccountQrCodeUrl })
          }
        >
          {t('setting.wechat.bind')}
        </CorVaneButton>
      </StatusRow>
      {ctxHolder}
    </>
  );
}

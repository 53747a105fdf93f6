import { CorVaneButton } from 'corvane-component';
import { customConfiguration } from '#common/customConfig/index.ts';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsFormItemV2, SettingsInline } from '../frame/index.ts';

/** The servers that other mail programs connect to. */
export function ServerConfigDisplay() {
  const { t } = useTranslation();
  const { openLinkExternal } = useUserAgent();
  const { servers, setupHelpUrl, portsHelpUrl } = customConfiguration.mailProgramAccess;
  const renderServer = (protocol: keyof typeof servers) => (
    <div style={{ padding: '5px 0', userSelect: 'text' }}>
      {t('setting.popImap.server', { protocol, ...servers[protocol] })}
    </div>
  );
  return (
    <>
      <SettingsFormItemV2 label={t('settings.copy.mail.mail040004')} showDivider={false}>
        {renderServer('POP')}
        {renderServer('IMAP')}
      </SettingsFormItemV2>
      <SettingsFormItemV2
        label={t('setting.mailSettings.popAndImap.popsetting.sendServer')}
        showDivider={false}
      >
        {renderServer('SMTP')}
      </SettingsFormItemV2>
      <SettingsInline style={{ marginInlineStart: -8 }}>
        <CorVaneButton type="link" onClick={() => openLinkExternal({ url: setupHelpUrl })}>
          {t('settings.copy.mail.mail040009')}
        </CorVaneButton>
        <CorVaneButton type="link" onClick={() => openLinkExternal({ url: portsHelpUrl })}>
          {t('settings.copy.mail.mail040010')}
        </CorVaneButton>
      </SettingsInline>
    </>
  );
}

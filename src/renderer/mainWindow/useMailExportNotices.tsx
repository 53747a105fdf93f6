import { MessageContentWithAction } from 'corvane-component';
import { useEffect, useEffectEvent } from 'react';
import type { StoppedMailExport } from '#common/bridge/mailExport.ts';
import { useApp, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../norvo.ts';

const toastKey = 'mail-export';

/** Tells the user about an export that has stopped, since hardly anybody watches it for hours. */
export function useMailExportNotices(): void {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { openSetting } = useApp().settings;

  const showNotice = useEffectEvent(({ taskName: name, status }: StoppedMailExport) => {
    const close = () => message.destroy(toastKey);
    function openExports() {
      close();
      openSetting?.({ menuId: 'mail-export' });
    }
    const content = (
      <MessageContentWithAction
        content={t(`setting.exportImport.export.notice.${status}`, { name })}
        action={{ title: t('misctext.show'), onClick: openExports }}
        onClose={close}
      />
    );
    void message.warning({ key: toastKey, duration: 0, content });
  });

  useEffect(() => norvo.mailExport.on('stopped', (_event, task) => showNotice(task)), []);
}

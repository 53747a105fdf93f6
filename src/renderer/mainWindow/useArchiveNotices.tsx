import { MessageContentWithAction } from 'corvane-component';
import { useEffect, useEffectEvent } from 'react';
import type { StoppedMailExport } from '#common/bridge/mailExport.ts';
import { PstMailboxStatus } from '#common/bridge/pstMailbox.ts';
import { useApp, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listFirstNames } from '#web/utils/strings.ts';
import { norvo } from '../norvo.ts';

/**
 * Tells the user about an export or import of a PST file that has stopped, since hardly anybody watches
 * it for hours.
 */
export function useArchiveNotices(): void {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { openSetting } = useApp().settings;

  function showNotice(menuId: 'mail-export' | 'pst-import', text: string) {
    const close = () => message.destroy(menuId);
    function openPage() {
      close();
      openSetting?.({ menuId });
    }
    const action = { title: t('misctext.show'), onClick: openPage };
    const content = <MessageContentWithAction content={text} action={action} onClose={close} />;
    void message.warning({ key: menuId, duration: 0, content });
  }

  const showExport = useEffectEvent(({ taskName: name, status }: StoppedMailExport) =>
    showNotice('mail-export', t(`setting.exportImport.export.notice.${status}`, { name })),
  );
  const showFailedImport = useEffectEvent(() => {
    const actionDesc = t('pst.settings.import');
    showNotice('pst-import', t('maillist.progress.operation.error', { actionDesc }));
  });
  const showImports = useEffectEvent((mailboxes: readonly string[]) => {
    const actionDesc = t('pst.settings.import');
    const left = { names: listFirstNames(mailboxes), total: mailboxes.length };
    showNotice('pst-import', t('misctext.interrupted', { actionDesc, ...left }));
  });

  useEffect(() => norvo.mailExport.on('stopped', (_event, task) => showExport(task)), []);
  useEffect(
    () => norvo.mailExport.on('pauseEnded', () => message.destroy('mail-export')),
    [message],
  );
  useEffect(
    () =>
      norvo.pstDataSource.on('pstMailboxStatusChanged', (_event, { status }) => {
        if (status === PstMailboxStatus.Failed) showFailedImport();
      }),
    [],
  );
  useEffect(
    () => norvo.pstDataSource.on('pstImportsInterrupted', (_event, names) => showImports(names)),
    [],
  );
}

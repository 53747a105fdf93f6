import { useState } from 'react';
import {
  isPstMailboxReadable,
  type PstMailboxEntry,
  PstMailboxStatus,
} from '#common/bridge/pstMailbox.ts';
import { CorVaneButton } from '#web/components/index.ts';
import { type PstMailboxManagement, useFeatureSet, usePstMailboxList } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  actionsColumn,
  SettingsDescription,
  SettingsEmpty,
  SettingsField,
  SettingsFormDialog,
  SettingsInput,
  SettingsLoadError,
  SettingsPage,
  SettingsTable,
  type SettingsTableColumn,
  SettingsToolbar,
} from '../frame/index.ts';
import { MailboxStatus } from './MailboxStatus.tsx';
import { useMailboxCommands } from './useMailboxCommands.ts';
import { usePSTFileSelectorModal } from './usePSTFileSelectorModal.tsx';

export function ImportPSTSetting() {
  const { pstMailboxes } = useFeatureSet();
  if (!pstMailboxes?.management) return null;
  const { management, imported } = pstMailboxes;
  return <ImportPSTSettingInner pstMailboxManagement={management} reload={imported.reload} />;
}

function ImportPSTSettingInner({
  pstMailboxManagement: management,
  reload,
}: {
  pstMailboxManagement: PstMailboxManagement;
  reload: () => unknown;
}) {
  const { t } = useTranslation();
  const list = usePstMailboxList();
  const commands = useMailboxCommands(management);
  const [renamed, setRenamed] = useState<PstMailboxEntry>();
  const { showPSTFileSelector, contextHolder } = usePSTFileSelectorModal({
    selectFile: commands.selectFile,
    onConfirm: ({ file, name }) => commands.startImport({ filePath: file.path, name }),
  });

  function renderActions(mailbox: PstMailboxEntry) {
    const button = (label: string, onClick: () => unknown, danger = false) => (
      <CorVaneButton danger={danger} type="link" onClick={onClick}>
        {label}
      </CorVaneButton>
    );
    if (mailbox.status === PstMailboxStatus.Importing) {
      return button(t('misctext.cancel'), () => commands.cancelImport(mailbox));
    }
    return (
      <>
        {isPstMailboxReadable(mailbox.status) && (
          <>
            {button(t('pst.settings.open'), () => commands.open(mailbox))}
            {button(t('misctext.rename'), () => setRenamed(mailbox))}
          </>
        )}
        {button(t('misctext.remove'), () => commands.remove(mailbox), true)}
      </>
    );
  }

  const columns: SettingsTableColumn<PstMailboxEntry>[] = [
    { key: 'name', title: t('pst.settings.name'), ellipsis: true, render: ({ name }) => name },
    {
      key: 'status',
      title: t('pst.settings.status'),
      width: '42%',
      render: (mailbox) => <MailboxStatus mailbox={mailbox} management={management} />,
    },
    actionsColumn(t, 230, renderActions),
  ];

  const title = t('setting.menu.localData.pstImport');
  const content = (
    <>
      <SettingsDescription>{t('pst.settings.description')}</SettingsDescription>
      <SettingsToolbar>
        <CorVaneButton type="primary" onClick={() => showPSTFileSelector()}>
          {t('pst.settings.import')}
        </CorVaneButton>
      </SettingsToolbar>
      {list?.isErr() ? (
        <SettingsLoadError error={list.value} reload={reload} />
      ) : (
        <SettingsTable
          aria-label={title}
          rowKey={({ id }) => id}
          dataSource={list?.isOk() ? list.value : []}
          columns={columns}
          loading={!list}
          emptyContent={
            <SettingsEmpty title={t('pst.settings.empty')} hint={t('pst.settings.empty.hint')} />
          }
        />
      )}
      {contextHolder}
      {renamed && (
        <RenameDialog
          initialName={renamed.name}
          onSubmit={async (name) => {
            if (!(await commands.rename(renamed, name))) return;
            setRenamed((current) => (current === renamed ? undefined : current));
          }}
          onCancel={() => setRenamed(undefined)}
        />
      )}
    </>
  );
  return <SettingsPage title={title} content={content} />;
}

function RenameDialog({
  initialName,
  onSubmit,
  onCancel,
}: {
  initialName: string;
  onSubmit: (name: string) => unknown;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const [name, setName] = useState(initialName);
  return (
    <SettingsFormDialog
      title={t('pst.settings.rename')}
      okDisabled={!name.trim()}
      onSubmit={() => onSubmit(name.trim())}
      onCancel={onCancel}
    >
      <SettingsField label={t('pst.settings.name')}>
        <SettingsInput autoFocus value={name} onChange={({ target }) => setName(target.value)} />
      </SettingsField>
    </SettingsFormDialog>
  );
}

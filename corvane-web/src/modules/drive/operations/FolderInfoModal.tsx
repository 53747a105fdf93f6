import { Input } from 'antd';
import { useComponentToImperativeAPI, useRunningFn } from 'corvane-component';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { useCallback, useState } from 'react';
import { CorVaneModal, ErrorResult, SpinLoading } from '#web/components/index.ts';
import {
  useAsyncResult,
  useCoreSDK,
  useFormBackup,
  useShowError,
  useTrackUnsavedEdits,
  useUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatServiceTime } from '#web/utils/index.ts';
import { Fields, LabeledData } from './dialogParts.tsx';
import { maxNameLength } from './useShowFileError.ts';

type Folder = { owner: string; folderId: string; isReadOnly?: boolean };

export function useNetDriveFolderInfoModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(FolderInfoModal);
  return { showFolderInfoModal: show, modalPlaceholder: ctxHolder };
}

function FolderInfoModal({
  owner,
  folderId,
  isReadOnly = false,
  onFinish,
}: Folder & { onFinish: () => void }) {
  const { t } = useTranslation();
  const { driveSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { result, reload } = useAsyncResult(
    useCallback(
      () => driveSDK.getNetDriveFolderInfo({ owner, folderId }),
      [driveSDK, owner, folderId],
    ),
  );
  const [edited, setEdited] = useState<{ name?: string; description?: string }>({});
  const info = result?.isOk() ? result.value : undefined;
  const { name, description } = { ...info, ...edited };
  const hasEdits = info && (name !== info.name || description !== info.description);
  const edits = useUnsavedEdits();
  useFormBackup({
    id: info && `driveFolder:${owner}:${folderId}`,
    edits,
    readContent: () => edited,
    values: edited,
    restore: (kept) => setEdited((current) => ({ ...kept, ...current })),
  });

  const [isSaving, save] = useRunningFn(async () => {
    if (!name) return void message.error(t('misctext.name.empty.err'));
    const saved = await driveSDK.saveNetDriveFolderInfo({
      owner,
      folderId,
      folderName: name === info?.name ? undefined : name,
      folderDescription: description === info?.description ? undefined : description,
    });
    if (saved.isErr()) return showError(saved.value, 'drive.save.folder.info.failed');
    void message.success(t('drive.save.folder.info.success'));
    edits.clear();
    onFinish();
  });
  useTrackUnsavedEdits(Boolean(hasEdits), { isSaving, ownEdits: edits });

  return (
    <CorVaneModal
      open
      size="S"
      titleOption={{ title: t('drive.folder.info'), closable: true }}
      contentStyle={{ height: 320 }}
      hideFooter={isReadOnly}
      okText={t('misctext.save')}
      okButtonProps={{ disabled: !info, loading: isSaving }}
      onOk={save}
      onCancel={() => edits.confirmLeave(onFinish)}
    >
      {!result && <SpinLoading />}
      {result?.isErr() && <ErrorResult noImage errorCode={result.value.code} reload={reload} />}
      {info && (
        <Fields>
          <label htmlFor="drive-folder-name">
            {t('misctext.name')}
            <Input
              id="drive-folder-name"
              autoFocus={!isReadOnly}
              readOnly={isReadOnly}
              value={name}
              maxLength={maxNameLength}
              onChange={({ target }) => setEdited({ ...edited, name: target.value })}
            />
          </label>
          <label htmlFor="drive-folder-description">
            {t('drive.folder.description')}
            <Input.TextArea
              id="drive-folder-description"
              rows={2}
              readOnly={isReadOnly}
              style={{ resize: 'none' }}
              value={description}
              maxLength={500}
              onChange={({ target }) => setEdited({ ...edited, description: target.value })}
            />
          </label>
          <LabeledData
            label={t('drive.column.size')}
            value={convertFileSizeToDisplayString(info.sizeByte)}
          />
          <LabeledData label={t('drive.folder.items')} value={info.subItemCount} />
          <LabeledData
            label={t('drive.folder.created')}
            value={formatServiceTime(info.createTime)}
          />
          <LabeledData
            label={t('drive.column.modified')}
            value={formatServiceTime(info.updateTime)}
          />
        </Fields>
      )}
    </CorVaneModal>
  );
}

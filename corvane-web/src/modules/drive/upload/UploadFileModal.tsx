import { CompleteIcon, UploadOneLOutlinedIcon, useReactiveValue } from 'corvane-component';
import type { DriveAddress, DriveUploadTaskInfo } from 'corvane-core-sdk';
import { memo, useCallback, useRef } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton, CorVaneModal, DropZone } from '#web/components/index.ts';
import { useCoreSDK, useDropFileHelper, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { resolveDroppedFiles } from '#web/utils/droppedFiles.ts';
import { selectFiles } from '#web/utils/index.ts';
import { UploadFileItem } from './UploadFileItem.tsx';
import { toUploadStatus } from './uploadStatus.ts';
import { useGuardUploads } from './useGuardUploads.ts';

const Body = styled.div`
  position: relative;
  display: flex;
  flex-direction: column;
  gap: 8px;
  height: 380px;
  outline: none;

  > ul {
    flex: 1;
    margin: 0;
    padding: 0 4px;
    overflow-y: auto;
  }

  > ${DropZone} {
    inset: 0;
    opacity: 1;
  }
`;

const Target = styled.div`
  display: grid;
  place-content: center;
  justify-items: center;
  gap: 12px;
  padding: 20px;
  border: 1px dashed ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusPrimary};
  color: ${({ theme }) => theme.colorTextSecondary};
  text-align: center;
  overflow-wrap: anywhere;

  &:not(:has(+ ul)) {
    flex: 1;
  }
`;

export interface UploadFileModalProps extends DriveAddress {
  /** Without it the dialog only lists the uploads. */
  folderId: string | undefined;
  folderName: string;
  visible: boolean;
  onHide: () => void;
}

/** Adds to the account's uploads and lists them. They continue while the dialog is hidden. */
export function UploadFileModal({ visible, onHide, ...target }: UploadFileModalProps) {
  const { t } = useTranslation();
  return (
    <CorVaneModal
      open={visible}
      hideFooter
      titleOption={{ title: t('drive.upload.title'), closable: true }}
      onCancel={onHide}
    >
      <Uploads {...target} />
    </CorVaneModal>
  );
}

function Uploads({ folderName, ...location }: Omit<UploadFileModalProps, 'visible' | 'onHide'>) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { driveUploader } = useCoreSDK().driveSDK;
  const { uploadTaskList } = useReactiveValue(driveUploader).value;
  const guardUploads = useGuardUploads();
  const body = useRef<HTMLDivElement>(null);
  // The button that was clicked may go.
  const keepFocus = useCallback(() => body.current?.focus(), []);
  const canAdd = location.folderId !== undefined;

  function add(files: Iterable<File>) {
    for (const file of files) driveUploader.appendFile(file, location);
    guardUploads();
  }
  const drop = useDropFileHelper({
    onDrop: ({ dataTransfer }) =>
      resolveDroppedFiles(dataTransfer).then(add, () =>
        message.error(t('upload.error.unreadable')),
      ),
  });
  const isEntered = drop.isDraggingOverDropZone;
  const StageIcon = isEntered ? CompleteIcon : UploadOneLOutlinedIcon;

  return (
    <Body ref={body} tabIndex={-1} {...drop.wrapperProps}>
      {canAdd && (
        <Target>
          {t('drive.upload.hint', { folderName })}
          <CorVaneButton
            type="primary"
            onClick={async () => add(await selectFiles({ multiple: true }))}
          >
            {t('drive.upload.choose')}
          </CorVaneButton>
        </Target>
      )}
      {uploadTaskList.length > 0 && (
        <ul aria-label={t('drive.upload.list')}>
          {uploadTaskList.map((task) => (
            <UploadTaskRow key={task.id} {...task} keepFocus={keepFocus} />
          ))}
        </ul>
      )}
      {canAdd && drop.showDropZone && (
        <DropZone {...drop.dropZoneProps} $isEntered={isEntered}>
          <StageIcon size={48} />
          <span>{t(isEntered ? 'attach.drag.enter' : 'misctext.drag.wait')}</span>
        </DropZone>
      )}
    </Body>
  );
}

/**
 * Takes the fields of a task one by one, so that a progress report renders only the row of its own
 * upload: there can be thousands.
 */
const UploadTaskRow = memo(function UploadTaskRow({
  keepFocus,
  ...task
}: DriveUploadTaskInfo & { keepFocus: () => void }) {
  const { t } = useTranslation();
  const { driveUploader } = useCoreSDK().driveSDK;
  const guardUploads = useGuardUploads();
  return (
    <UploadFileItem
      fileName={task.filename}
      fileSize={task.size}
      uploadStatus={toUploadStatus(task, t('misctext.upload.failed'))}
      onRetry={() => {
        keepFocus();
        driveUploader.retryFile(task.id);
        guardUploads();
      }}
      onRemove={() => {
        keepFocus();
        driveUploader.deleteFile(task.id);
      }}
    />
  );
});

import { UploadOneLOutlinedIcon } from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useDropFileHelper, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { resolveDroppedFiles } from '#web/utils/droppedFiles.ts';

const Area = styled.div<{ $isEntered: boolean }>`
  display: grid;
  justify-items: center;
  gap: 12px;
  margin: 16px 0;
  padding: 28px 16px;
  border: 1px dashed
    ${({ theme, $isEntered }) => ($isEntered ? theme.colorLinkPrimary : theme.colorBorderPrimary)};
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundSecondary};
  color: ${({ theme }) => theme.colorTextSecondary};
  text-align: center;
  overflow-wrap: anywhere;

  > :last-child {
    display: flex;
    gap: 8px;
  }
`;

/** Takes dropped files and folders. `children` are the buttons that open a file dialog instead. */
export function FileDropArea({
  text,
  onFiles,
  children,
}: {
  text: string;
  onFiles: (files: File[]) => void;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { dropZoneProps, isDraggingOverDropZone } = useDropFileHelper({
    onDrop: ({ dataTransfer }) =>
      resolveDroppedFiles(dataTransfer).then(onFiles, () =>
        message.error(t('mail.merge.drop.unreadable')),
      ),
  });
  return (
    <Area {...dropZoneProps} $isEntered={isDraggingOverDropZone}>
      <UploadOneLOutlinedIcon size={28} />
      <div role="status">{text}</div>
      <div>{children}</div>
    </Area>
  );
}

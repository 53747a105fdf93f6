import type { ComposeAttachment } from 'corvane-core-sdk';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import { styled } from 'styled-components';
import { useUploadSpeedText, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/**
 * The composer whose uploads the attachments below follow by themselves. They change many times a
 * second, and would hold up typing if the whole list rendered each time.
 */
export const UploadsContext = createContext<Composer | undefined>(undefined);

function useLatestProgress(attachment: ComposeAttachment): ComposeAttachment {
  const composer = useContext(UploadsContext);
  const subscribe = useCallback(
    (onChange: () => void) => composer?.onUpdate(onChange) ?? (() => undefined),
    [composer],
  );
  return useSyncExternalStore(
    subscribe,
    () => composer?.value.attachments.find(({ id }) => id === attachment.id) ?? attachment,
  );
}

const Bar = styled.progress`
  position: absolute;
  bottom: 1px;
  left: 8px;
  width: calc(100% - 16px);
  height: 2px;
  appearance: none;

  &::-webkit-progress-bar {
    background: none;
  }

  &::-webkit-progress-value {
    background: ${({ theme }) => theme.colorLinkPrimary};
  }
`;

export function UploadProgressBar({ attachment }: { attachment: ComposeAttachment }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { status, filename, loaded, total } = useLatestProgress(attachment);
  const [wasWaiting] = useState(status !== 'SUCCESSFUL');
  const isDone = wasWaiting && status === 'SUCCESSFUL';
  useEffect(() => {
    if (isDone) message.announce(`${filename}: ${t('misctext.upload.success')}`);
  }, [isDone, message, filename, t]);
  return status === 'IN_PROGRESS' && <Bar aria-label={filename} value={loaded} max={total} />;
}

/** The size, and the speed of the upload or else the tag. */
export function AttachmentSizeText(props: { attachment: ComposeAttachment; tag: ReactNode }) {
  const { t } = useTranslation();
  const attachment = useLatestProgress(props.attachment);
  const getSpeedText = useUploadSpeedText();
  const { size, status } = attachment;
  const waitingText = status === 'IN_QUEUE' ? t('misctext.upload.waiting') : undefined;
  const note = status === 'IN_PROGRESS' ? getSpeedText(attachment) : (waitingText ?? props.tag);
  return (
    <span>
      {convertFileSizeToDisplayString(size)}
      {note && <> · {note}</>}
    </span>
  );
}

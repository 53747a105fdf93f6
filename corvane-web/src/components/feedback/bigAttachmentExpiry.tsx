import { useMemo } from 'react';
import { type DefaultTheme, styled, useTheme } from 'styled-components';
import { useAsyncResult, useCoreSDK } from '#web/hooks/index.ts';
import { type BigAttachExpiryDisplay, getBigAttachExpiryDisplay } from '#web/utils/index.ts';

const Label = styled.span`
  margin-left: 8px;
  padding: 0 4px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
`;

export function resolveExpiryMetadataColors(
  severity: BigAttachExpiryDisplay['severity'],
  theme: DefaultTheme,
) {
  const colors = {
    expired: theme.colorError,
    warning: theme.colorWarning,
    normal: theme.colorTextSecondary,
  };
  return { color: colors[severity], backgroundColor: theme.colorBackgroundLayout };
}

export function ExpiryLabel({ label, severity }: BigAttachExpiryDisplay) {
  return <Label style={resolveExpiryMetadataColors(severity, useTheme())}>{label}</Label>;
}

interface BigAttachment {
  downloadUrl?: string;
  attachmentId?: string;
}

const getBigAttachId = ({ attachmentId, downloadUrl = '' }: BigAttachment) =>
  attachmentId ?? new URLSearchParams(downloadUrl.split('?')[1]).get('itemid');

/** Returns a lookup that is undefined while an attachment's expiry is unknown. */
export function useBigAttachmentExpiry(attachments: readonly BigAttachment[]) {
  const { requestClient } = useCoreSDK();
  const ids = attachments.flatMap((attachment) => getBigAttachId(attachment) ?? []).join('\n');
  const load = useMemo(
    () =>
      ids
        ? () => requestClient.request('BatchGetBigAttachItem', { bigAttachIds: ids.split('\n') })
        : undefined,
    [ids, requestClient],
  );
  const { data } = useAsyncResult(load);

  return (attachment: BigAttachment) => {
    const expiry = data?.items.find(
      ({ bigAttachId }) => bigAttachId === getBigAttachId(attachment),
    );
    return expiry && getBigAttachExpiryDisplay(expiry);
  };
}

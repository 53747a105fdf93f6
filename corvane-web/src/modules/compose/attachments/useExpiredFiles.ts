import type { ComposeAttachment } from 'corvane-core-sdk';
import { useBigAttachmentExpiry } from '#web/components/index.ts';

/** What was uploaded for this mail is fresh. */
const getLink = ({ payload, isLocalAttachment }: ComposeAttachment) =>
  payload && !isLocalAttachment && ('downloadUrl' in payload || 'storageType' in payload)
    ? payload
    : undefined;

/** Returns the label of each large file that the service has deleted since it was sent first. */
export function useExpiredFiles(attachments: readonly ComposeAttachment[]) {
  const getExpiry = useBigAttachmentExpiry(attachments.flatMap((file) => getLink(file) ?? []));
  return (attachment: ComposeAttachment) => {
    const link = getLink(attachment);
    const expiry = link && getExpiry(link);
    return expiry?.severity === 'expired' ? expiry.label : undefined;
  };
}

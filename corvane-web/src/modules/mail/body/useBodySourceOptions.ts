import type { BodySourceOptions } from 'mail-html-renderer';
import { mailAttachmentDownloadProtocol } from '#common/customProtocol/index.ts';
import { useAccountEndpoint } from '#web/hooks/index.ts';

const hostImageProtocols = [mailAttachmentDownloadProtocol];

/** Where the images in the current account's mail bodies load from. */
export function useBodySourceOptions(): BodySourceOptions {
  return { absoluteUrlPrefix: useAccountEndpoint().apiOrigin, hostImageProtocols };
}

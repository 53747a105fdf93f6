import type { ExtensionEntry } from '../extensionTypes.ts';
import {
  createGetComposeOptions,
  createOnBeforeSendMail,
  createTransformMailBody,
} from './contentWatermark.ts';
import { createGetGlobalWatermark, createMountGlobalWatermark } from './globalWatermark.ts';
import { createGetUserWatermarkPermissions } from './watermarkRequests.ts';

/** Watermarks the page and, where the sender asks for it, the text of a mail. */
export function createQuorvelExtension(): ExtensionEntry {
  const getGlobalWatermark = createGetGlobalWatermark(createGetUserWatermarkPermissions());
  return {
    extensionId: 'quorvel-watermark',
    extension: {
      overlay: { mount: createMountGlobalWatermark(getGlobalWatermark) },
      watermark: { transformMailBody: createTransformMailBody() },
      compose: {
        getComposeOptions: createGetComposeOptions(),
        onBeforeSendMail: createOnBeforeSendMail(),
      },
    },
  };
}

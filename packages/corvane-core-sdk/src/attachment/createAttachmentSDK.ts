/*
 * Binds the attachment functions to one set of SDK dependencies, so that callers pass only the
 * parameters of a call.
 */
import { bindDeps } from '../base/bindDeps.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { createAttachmentFromResourceUrl } from './attachmentRequests.ts';
import { getPreviewMeta } from './getPreviewMeta.ts';
import { saveToNetDrive } from './saveToNetDrive.ts';

export function createAttachmentSDK(deps: SdkDeps) {
  return bindDeps(deps, { getPreviewMeta, createAttachmentFromResourceUrl, saveToNetDrive });
}

/**
 * Derived from the factory, so it follows the functions bound there.
 */
export type AttachmentSDK = ReturnType<typeof createAttachmentSDK>;

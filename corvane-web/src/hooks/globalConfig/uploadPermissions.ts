import type { AccessDecision } from 'corvane-core-sdk';

export type UploadPermission =
  'loading' | 'allowed' | 'denied-by-conditional-access' | 'feature-disabled';

export interface AttachmentUploadPermissions {
  normalAttachmentUploadPermission: UploadPermission;
  bigAttachmentUploadPermission: UploadPermission;
  netDriveUploadPermission: UploadPermission;
}

/** The one generic entry for choosing local files. */
export interface LocalAttachmentPicker {
  permission: UploadPermission;
  forceAsBigAttachment: boolean;
}

export function resolveUploadPermissions({
  localAttachmentUpload,
  normalUploadFeature,
  areFeaturesLoading,
  bigAttachEnable,
}: {
  localAttachmentUpload: AccessDecision;
  normalUploadFeature: string | undefined;
  areFeaturesLoading: boolean;
  bigAttachEnable: boolean | undefined;
}): { uploads: AttachmentUploadPermissions; picker: LocalAttachmentPicker } {
  const access =
    localAttachmentUpload === 'denied' ? 'denied-by-conditional-access' : localAttachmentUpload;
  const isNormalDisabled = normalUploadFeature === 'false';
  const enabledNormal = areFeaturesLoading ? 'loading' : access;
  const bigOnly = bigAttachEnable === false ? 'feature-disabled' : access;
  return {
    uploads: {
      normalAttachmentUploadPermission: isNormalDisabled ? 'feature-disabled' : enabledNormal,
      bigAttachmentUploadPermission: bigAttachEnable === true ? access : 'feature-disabled',
      netDriveUploadPermission: access,
    },
    picker: {
      permission: isNormalDisabled ? bigOnly : enabledNormal,
      forceAsBigAttachment: isNormalDisabled && bigAttachEnable === true,
    },
  };
}

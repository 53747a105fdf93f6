import { type DriveFileReference, DriveTypeToMimeTypeMap } from 'corvane-core-sdk';

const DownloadMtParamMap = DriveTypeToMimeTypeMap;

/** `packid` names a folder that has been prepared as an archive. */
type FileIdentity = DriveFileReference & { packid?: string };

function getNetDriveFileDownloadParams({ driveType, fileId, owner, packid }: FileIdentity) {
  const mt = DownloadMtParamMap[driveType];
  if (packid) return { mt, id: packid, owner };
  return { ri: '/corvane/internalLinks/refreshToken', mt, owner, itemid: fileId };
}

export function getNetDriveFileDownloadUrl(params: {
  fileIdentity: FileIdentity;
  downloadUrlPrefix: string | URL;
}): string {
  const url = new URL(params.downloadUrlPrefix);
  for (const [name, value] of Object.entries(getNetDriveFileDownloadParams(params.fileIdentity))) {
    url.searchParams.append(name, value);
  }
  return url.href;
}

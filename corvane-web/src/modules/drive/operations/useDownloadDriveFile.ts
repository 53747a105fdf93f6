import type { NetDriveFile, NetDriveType } from 'corvane-core-sdk';
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { useCoreSDK, useGlobalEnv, useLateDownload, useShowError } from '#web/hooks/index.ts';
import { getNetDriveFileDownloadUrl } from './downloadUrl.ts';
import { useShowFileError } from './useShowFileError.ts';

/** Downloads a file, or a folder as a zip archive. */
export function useDownloadDriveFile(driveType: NetDriveType) {
  const { accountId, accountEndpoint, driveSDK } = useCoreSDK();
  const startDownload = useLateDownload();
  const showError = useShowError();
  const showFileError = useShowFileError();
  const config = useGlobalEnv('stringConfig');

  return async ({ fileId, fileName, owner, isDir }: NetDriveFile): Promise<void> => {
    const path = isDir ? config?.netdiskPackageDownloadUrl : config?.netdiskDownloadUrl;
    if (!path) {
      const code = GlobalErrCode.MAIL_GET_LARGE_ATTACHMENT_DOWNLOAD_URL_PREFIX_ERROR;
      return showError(
        { code, reason: 'The service names no download path.' },
        'mail.large.attachment.can.not.download.because.download.url.is.error',
      );
    }
    const download = startDownload();
    const packageId = isDir
      ? await driveSDK.getNetDrivePackageId({ owner, driveType, folderId: fileId })
      : ok(undefined);
    if (packageId.isErr()) {
      return showFileError(packageId.value, 'drive.download.folder.failed', [fileName]);
    }
    const url = getNetDriveFileDownloadUrl({
      fileIdentity: { driveType, fileId, owner, packid: packageId.value },
      downloadUrlPrefix: new URL(path, accountEndpoint.webMailServerApiPrefix),
    });
    download(accountId, url, isDir ? `${fileName}.zip` : fileName);
  };
}

import { type EitherResult, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { DownloadedFile, DownloadFileContract } from '#common/bridge/downloadFile.ts';
import type { PreviewContract } from '#common/bridge/preview.ts';
import {
  isDownloadAttachmentSchemeUri,
  resolveAccountAttachmentUri,
} from '#common/customProtocol/index.ts';
import { getLogger } from '../../monitor/logger.ts';
import { requestErrorToString } from '../../monitor/requestErrorToString.ts';

type Downloaded = Promise<EitherResult<DownloadedFile>>;

export function createDownloadFileFragment({
  downloadByAttachmentUri,
  downloadFileWithUrl,
}: {
  downloadByAttachmentUri(uri: string): Downloaded;
  downloadFileWithUrl(download: { accountId: string; url: string; filename?: string }): Downloaded;
}) {
  const logger = getLogger('downloadFile');

  async function download(accountId: string, url: string, filename?: string): Downloaded {
    if (!isDownloadAttachmentSchemeUri(url)) {
      return downloadFileWithUrl({ accountId, url, filename });
    }
    const bound = resolveAccountAttachmentUri(accountId, url);
    return bound.isErr() ? bound : downloadByAttachmentUri(bound.value);
  }

  return new BridgeFragment<DownloadFileContract>('downloadFile', {
    async downloadAttachment(_event, accountId, url, filename) {
      const result = await download(accountId, url, filename);
      if (result.isErr()) {
        const error = requestErrorToString(result.value);
        logger.error(`[norvo.downloadFile.downloadAttachment] failed, ${error}`);
      }
      return serializeResult(result);
    },
  });
}

export function createPreviewFragment({
  previewLocalFile,
}: {
  previewLocalFile(uri: string, accountId: string): Promise<EitherResult<undefined>>;
}) {
  const logger = getLogger('preview');
  return new BridgeFragment<PreviewContract>('preview', {
    async previewLocalFile(_event, accountId, uri) {
      const bound = resolveAccountAttachmentUri(accountId, uri);
      if (bound.isErr()) return serializeResult<undefined>(bound);
      const result = await previewLocalFile(bound.value, accountId);
      if (result.isErr()) {
        const error = requestErrorToString(result.value);
        logger.error(`[norvo.preview.previewLocalFile] failed, ${error}`);
      }
      return serializeResult(result);
    },
  });
}

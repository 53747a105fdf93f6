/*
 * Offers downloads and local previews over the desktop bridge. An attachment URI is first resolved
 * for the given account, and only the resolved URI reaches the injected functions; a download with
 * any other URL goes out as it is. Results are serialized for the caller, and failures of the
 * injected functions are also logged. Running downloads share a map of abort controllers, through
 * which a separate `cancel` call reaches them.
 */
import { randomUUID } from 'node:crypto';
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
import { signAttachmentUri } from '../attachment/attachmentSignature.ts';
import type { DownloadControl } from './savers.ts';

type Downloaded = Promise<EitherResult<DownloadedFile>>;

interface WebDownload {
  accountId: string;
  url: string;
  filename?: string;
  control: DownloadControl;
}

export function createDownloadFileFragment({
  downloadByAttachmentUri,
  downloadFileWithUrl,
}: {
  downloadByAttachmentUri(uri: string, control: DownloadControl): Downloaded;
  downloadFileWithUrl(download: WebDownload): Downloaded;
}) {
  const logger = getLogger('downloadFile');
  // Keyed by download id; an entry exists only while its download runs.
  const running = new Map<string, AbortController>();

  async function download({ accountId, url, filename, control }: WebDownload): Downloaded {
    if (!isDownloadAttachmentSchemeUri(url)) {
      return downloadFileWithUrl({ accountId, url, filename, control });
    }
    const bound = resolveAccountAttachmentUri(accountId, url);
    return bound.isErr() ? bound : downloadByAttachmentUri(bound.value, control);
  }

  const fragment = new BridgeFragment<DownloadFileContract>('downloadFile', {
    signAttachmentUri: (_event, uri) => signAttachmentUri(uri),

    // A caller that wants to cancel passes its own id, or takes the generated one from the
    // `started` event.
    async downloadAttachment({ sender }, accountId, url, filename, downloadId = randomUUID()) {
      const controller = new AbortController();
      running.set(downloadId, controller);
      const control: DownloadControl = {
        signal: controller.signal,
        // This `filename` hides the outer one: the event carries the name reported at the start,
        // which may differ from the requested one. `fragment` can be used inside its own
        // initializer because this runs only after a bridge call.
        onStart: (filename) =>
          fragment.sendToWebcontents(sender, 'started', { downloadId, filename }),
      };
      // `finally` also clears the entry when the download throws; such an exception passes on to
      // the bridge, neither logged nor serialized here.
      const result = await download({ accountId, url, filename, control }).finally(() =>
        running.delete(downloadId),
      );
      if (result.isErr()) {
        const error = requestErrorToString(result.value);
        logger.error(`[norvo.downloadFile.downloadAttachment] failed, ${error}`);
      }
      return serializeResult(result);
    },

    // An unknown or finished id does nothing. The outcome of an abort arrives through the pending
    // `downloadAttachment` call.
    cancel: (_event, downloadId) => running.get(downloadId)?.abort(),
  });
  return fragment;
}

/**
 * Takes the URI first, while `run` takes the account first. Both are strings, so the compiler
 * would not notice a swap.
 */
type LocalFileMethod = (uri: string, accountId: string) => Promise<EitherResult<undefined>>;

export function createPreviewFragment(
  methods: Record<keyof PreviewContract['methods'], LocalFileMethod>,
) {
  const logger = getLogger('preview');

  async function run(name: keyof typeof methods, accountId: string, uri: string) {
    const bound = resolveAccountAttachmentUri(accountId, uri);
    // A URI that cannot be resolved for the account returns here, before any method runs and
    // without a log entry.
    if (bound.isErr()) return serializeResult<undefined>(bound);
    const result = await methods[name](bound.value, accountId);
    if (result.isErr()) {
      const error = requestErrorToString(result.value);
      logger.error(`[norvo.preview.${name}] failed, ${error}`);
    }
    return serializeResult(result);
  }
  return new BridgeFragment<PreviewContract>('preview', {
    prepareLocalFile: (_event, ...file) => run('prepareLocalFile', ...file),
    previewLocalFile: (_event, ...file) => run('previewLocalFile', ...file),
  });
}

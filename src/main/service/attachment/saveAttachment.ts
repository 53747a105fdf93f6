/*
 * Connects an attachment's source to a saver that asks for the stream itself. The saver calls
 * `getStream`, which opens the source and leaves in shared variables what is needed after saving:
 * the stream to close, the running copy and the offer to the cache. After success the saved path
 * goes to the cache, after failure the stream is closed. The download handler applies this to
 * attachment URIs.
 */
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { type EitherResult, ok } from 'corvane-err-utils';
import { parseDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { createContentMeter } from '../../utils/createContentMeter.ts';
import type {
  CacheResult,
  DownloadControl,
  GetStream,
  SaveAsResult,
  StreamSaver,
} from '../downloadFile/index.ts';
import type { AttachmentSource, ResolveAttachmentStreamByUri } from './attachmentSource.ts';

/** Saves an attachment, measuring it on the way if the offline cache wants the file. */
export async function saveAttachment<Saved extends SaveAsResult | CacheResult>({
  getAttachment,
  saveStream,
}: {
  getAttachment(): Promise<EitherResult<AttachmentSource>>;
  saveStream(getStream: GetStream): Promise<EitherResult<Saved>>;
}): Promise<EitherResult<Saved>> {
  let openStream: Readable | undefined;
  let copy: Promise<unknown> | undefined;
  let offerToCache: ((filePath: string) => void) | undefined;

  const getStream: GetStream = async () => {
    const source = await getAttachment();
    if (source.isErr()) return source;
    const { stream, cacheFile } = source.value;
    openStream = stream;
    if (!cacheFile) return ok(stream);
    const meter = createContentMeter();
    // The saver reads from the meter, so this is the stream to destroy; `pipeline` then destroys
    // the source as well.
    openStream = meter.stream;
    // A failure breaks the meter's stream, and the saver reports it.
    copy = pipeline(stream, meter.stream).catch(() => undefined);
    // Called only after saving; without a measurement nothing is offered. It isn't awaited, so the
    // cache doesn't delay the result.
    offerToCache = (filePath) => {
      const measured = meter.getResult();
      if (measured) void cacheFile({ filePath, ...measured });
    };
    return ok(meter.stream);
  };

  // Stays false for an error result as well as for an exception, so that `finally` cleans up after
  // both.
  let isSaved = false;
  try {
    const saved = await saveStream(getStream);
    if (saved.isErr()) return saved;
    isSaved = true;
    const file: SaveAsResult | CacheResult = saved.value;
    offerToCache?.('filePath' in file ? file.filePath : file.downloadedFilePath);
    return saved;
  } finally {
    if (!isSaved) {
      openStream?.destroy();
      await copy;
    }
  }
}

export function createAttachmentDownloadHandler<Saved extends SaveAsResult | CacheResult>({
  resolveStreamByUri,
  saveStream,
}: {
  resolveStreamByUri: ResolveAttachmentStreamByUri;
  saveStream: StreamSaver<Saved>;
}) {
  return async (uri: string, control?: DownloadControl): Promise<EitherResult<Saved>> => {
    // Parsed here for the file name; a malformed URI fails before the saver starts.
    const parsed = parseDownloadAttachmentSchemeUri(uri);
    if (parsed.isErr()) return parsed;
    return saveAttachment({
      getAttachment: () => resolveStreamByUri(uri),
      saveStream: (getStream) => saveStream({ filename: parsed.value.name, getStream, control }),
    });
  };
}

/*
 * Puts copied editor content on the clipboard in two steps, so that a slow copy cannot overwrite
 * something newer. The begin call records a token, the sender, an expiry time and a digest of the
 * clipboard; the page may then load images through readImage, and write succeeds if all four still
 * match. One variable holds the pending copy for all senders, so a new begin replaces the copy of
 * any other page.
 */
import { createHash, randomUUID } from 'node:crypto';
import { type EitherResult, GlobalErrCode, ok, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { EditorClipboardContract } from '#common/bridge/editorClipboard.ts';
import type { HostClipboard } from '../../host/index.ts';
import { copyFailure, createReadEditorImage, MAX_BYTES } from './readImage.ts';

const copyLifetimeMs = 60_000;

interface PendingCopy {
  token: string;
  senderId: number;
  snapshot: Promise<string | undefined>;
  expires: number;
}

/** A digest of everything on the clipboard, which tells whether anyone has copied since. */
export async function fingerprint(clipboard: HostClipboard): Promise<string> {
  const digest = createHash('sha256');
  // Sorting makes the digest independent of the order in which formats are listed. The format and
  // length before each content keep bytes of one format from being taken for those of the next.
  for (const format of (await clipboard.formats()).toSorted()) {
    const data = (await clipboard.read(format)) ?? new Uint8Array();
    digest.update(JSON.stringify([format, data.length])).update(data);
  }
  return digest.digest('hex');
}

export function createEditorClipboardFragment(
  deps: Parameters<typeof createReadEditorImage>[0] & { clipboard: HostClipboard },
): BridgeFragment<EditorClipboardContract> {
  const { clipboard } = deps;
  const readImage = createReadEditorImage(deps);
  let pending: PendingCopy | undefined;
  // Content that we can't read, such as a damaged image, must not block every later copy.
  const takeSnapshot = () => fingerprint(clipboard).catch(() => undefined);

  async function write(
    senderId: number,
    token: string,
    html: string,
    text: string,
  ): Promise<EitherResult<undefined>> {
    const copy = pending;
    const isCurrent =
      copy?.token === token &&
      copy.senderId === senderId &&
      copy.expires >= Date.now() &&
      (await copy.snapshot) === (await takeSnapshot()) &&
      // Another copy may have begun while the clipboard was read.
      pending === copy;
    if (!isCurrent) return copyFailure(GlobalErrCode.EDITOR_COPY_SUPERSEDED);

    // The token is spent before the size check and the write, so a copy that fails here must start
    // again with begin.
    pending = undefined;
    // Images inside the HTML are base64, which adds a third: one of 30 MiB takes 40 MiB of the 60
    // MiB allowed.
    if (Buffer.byteLength(html) + Buffer.byteLength(text) > 2 * MAX_BYTES) {
      return copyFailure(GlobalErrCode.EDITOR_COPY_IMAGE_TOO_LARGE);
    }
    return clipboard.write({ 'text/html': html, 'text/plain': text }).then(
      () => ok(),
      () => copyFailure(GlobalErrCode.EDITOR_COPY_CLIPBOARD_WRITE_FAILED),
    );
  }

  return new BridgeFragment<EditorClipboardContract>('editorClipboard', {
    async begin({ sender }) {
      const copy = {
        token: randomUUID(),
        senderId: sender.id,
        snapshot: takeSnapshot(),
        expires: Date.now() + copyLifetimeMs,
      };
      // Stored before the wait, so that a copy beginning meanwhile replaces this one and its token
      // is refused.
      pending = copy;
      await copy.snapshot;
      return copy.token;
    },
    readImage: async (_event, url) => serializeResult(await readImage(url)),
    write: async ({ sender }, token, html, text) =>
      serializeResult(await write(sender.id, token, html, text)),
  });
}

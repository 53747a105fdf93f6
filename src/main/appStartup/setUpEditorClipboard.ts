/*
 * Registers the fragment for copying editor content and gives it the clipboard, the account lookup
 * and a function that turns an image address into a stream of bytes.
 */
import { createReadStream } from 'node:fs';
import { Readable } from 'node:stream';
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { getAccountInstance } from '../service/accountInstance/index.ts';
import { createEditorClipboardFragment } from '../service/editorClipboard/editorClipboardFragment.ts';
import { copyFailure, type ResolveImage } from '../service/editorClipboard/readImage.ts';
import type { Services } from './services.ts';

/** Lets the editor copy content with its images embedded. */
export function setUpEditorClipboard({ host, bridge, accounts }: Services): void {
  // The same bytes that the page gets when it shows the image.
  const resolveAttachment: ResolveImage = async (src) => {
    const response = await host.session().requestScheme(src);
    // The session may answer with a stream, a file or a body, and each becomes a stream. Whatever
    // matches none of these cases is a copy failure.
    if ('stream' in response) return ok({ stream: response.stream });
    // The file is opened after this returns, so an open error shows up on the stream and not as a
    // copy failure here.
    if ('file' in response) return ok({ stream: createReadStream(response.file) });
    // A missing status counts as 200. A body with status 404 is refused, so an error page is not
    // copied as an image.
    if ('body' in response && (response.status ?? 200) < 300) {
      // The array makes the whole body one chunk of the stream.
      return ok({ stream: Readable.from([Buffer.from(response.body)]) });
    }
    return copyFailure(GlobalErrCode.EDITOR_COPY_IMAGE_READ_FAILED);
  };
  bridge.registerFragment(
    createEditorClipboardFragment({
      clipboard: host.clipboard,
      getAccount: (accountId) => getAccountInstance(accounts, accountId),
      resolveAttachment,
    }),
  );
}

/*
 * Decides how an attachment can be previewed: as a picture, as a rendered document or not at all.
 * The four request parameters form one query, which both finds the file and goes into the preview
 * link, so link and lookup refer to the same file.
 */
import { PreviewMetaContentType, PreviewMetaStatus } from 'corvane-interface';
import { z } from 'zod';
import { findDownload } from '../interfaces/files.ts';
import { getPictureType } from '../preview/pictureTypes.ts';
import { createPreviewLink } from '../preview/previewLinks.ts';
import { renderDocument } from '../preview/renderDocument.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Handlers, handler } from './Handler.ts';

export const previewHandlers: Handlers = {
  PreviewGetPreviewMeta: handler(
    { e: z.string(), f: z.string(), m: z.string(), n: z.string() },
    async (parameters, { origin, mailbox }) => {
      const query = new URLSearchParams(parameters);
      const file = await findDownload(mailbox, query);
      if (!file) throw new ServiceRefusal('attachment.notFound', 'This file no longer exists.');
      const { name } = file;
      const content = { src: createPreviewLink(origin, query) };
      const status = PreviewMetaStatus.Success;
      // Pictures are recognised by name alone and tested first, which spares them the rendering
      // below.
      if (getPictureType(name)) {
        return { preview: { status, type: PreviewMetaContentType.Image, name, content } };
      }
      // The rendering serves as a test here: its result is dropped, and the client gets the link
      // instead.
      if (renderDocument(name, file.content)) {
        const type = PreviewMetaContentType.HTML;
        return { preview: { status, type, name, content, printEnabled: true } };
      }
      // A file that exists but has no preview is a normal answer with its own status; the refusal
      // above is for a missing file.
      return { preview: { status: PreviewMetaStatus.Unsupported } };
    },
  ),
};

/*
 * Shows a file inside a preview, authorised by the signature in its link instead of a session. The
 * file comes from the same `findDownload` that serves downloads. Its name decides whether the
 * bytes go out unchanged as a picture or are rendered to HTML.
 */
import { text } from '../http/ServiceResponse.ts';
import { getPictureType } from '../preview/pictureTypes.ts';
import { isSignedPreviewLink, renditionPath } from '../preview/previewLinks.ts';
import { renderDocument } from '../preview/renderDocument.ts';
import { findDownload } from './files.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** The pictures and HTML renditions that previews show. */
export const previews: ServiceInterface = ({ mailboxOf }) => [
  {
    method: 'GET',
    path: renditionPath,
    async handle({ url: { searchParams: query } }) {
      const mailbox = mailboxOf(query.get('e') ?? '');
      if (!mailbox || !isSignedPreviewLink(query)) {
        return text('This link is not valid.', 403);
      }
      const file = await findDownload(mailbox, query);
      // A missing file and one that cannot be rendered both end in the 404.
      const pictureType = file && getPictureType(file.name);
      if (pictureType) return { headers: { 'content-type': pictureType }, body: file.content };
      const html = file && renderDocument(file.name, file.content);
      return html ? text(html, 200, 'text/html') : text('There is no such preview.', 404);
    },
  },
];

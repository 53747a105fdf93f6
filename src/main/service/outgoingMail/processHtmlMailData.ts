/*
 * Replaces the preview links of a draft's images with `cid:` links and lists the resources behind
 * them. The rewriting callback collects each resource as it answers with the new source, so body
 * and list share their content ids. The mail passed in is not changed: the caller gets a copy with
 * the new body and the longer list.
 */
import { randomUUID } from 'node:crypto';
import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import { rewriteImageSources } from '../mailConversion/index.ts';
import type { OutgoingMail } from './createMailSendSaveTransform.ts';

const previewPath = '/attachment/downloadex';

export type PreviewResource = { name: string; contentId: string } & (
  | { size: 0; tempLocation: string }
  | { id: string; objectId: string; objectType: 'mail' }
);

/** Turns the images that a draft shows through the server's preview URL into `cid:` references. */
export function resolveMailBodyPreviewImageSrc(body: string) {
  const resourceList: PreviewResource[] = [];
  const transformedMailBody = rewriteImageSources(body, (src) => {
    const resource = readPreviewSource(src.trim());
    if (!resource) return undefined;
    resourceList.push(resource);
    return `cid:${resource.contentId}`;
  });
  return { transformedMailBody, resourceList };
}

function readPreviewSource(src: string): PreviewResource | undefined {
  if (!src.startsWith(previewPath)) return undefined;
  const query = new URLSearchParams(src.split('?')[1]);
  // A repeated parameter counts as missing: `f=1&f=2` leaves `f` undefined, and the source is not
  // taken for a preview.
  const [f, name, t, m] = ['f', 'n', 't', 'm'].map((key) =>
    query.getAll(key).length === 1 ? query.getAll(key)[0] : undefined,
  );
  if (f === undefined || name === undefined) return undefined;
  // Made anew per occurrence, so an image shown twice becomes two entries.
  const contentId = randomUUID();
  if (t === '2') return { name, contentId, size: 0, tempLocation: f };
  if (m === undefined || t === QueryMimeItemsStorageTypes.Calendar) return undefined;
  // For example, `f=a&n=b.png&m=9` gives id "a", name "b.png" and objectId "9".
  return { name, contentId, id: f, objectId: m, objectType: 'mail' };
}

/** Prepares a mail for end-to-end encryption, after which the server cannot resolve its images. */
export function processHtmlMailData({ mailData }: { mailData: OutgoingMail }): OutgoingMail {
  if (!mailData.html) return mailData;
  const found = resolveMailBodyPreviewImageSrc(mailData.body ?? '');
  const entries = found.resourceList.map((resource) => ({
    contentId: resource.contentId,
    fileName: resource.name,
    clientId: randomUUID(),
    ...('tempLocation' in resource
      ? { tempUrl: resource.tempLocation, size: resource.size }
      : {
          attachmentId: resource.id,
          objectId: resource.objectId,
          objectType: resource.objectType,
        }),
  }));
  // Resources the mail already has stay, ahead of the new ones.
  const resourceList = [...(mailData.resourceList ?? []), ...entries];
  return { ...mailData, body: found.transformedMailBody, resourceList };
}

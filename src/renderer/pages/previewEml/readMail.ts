import { convertPlainTextToHtml } from 'corvane-utils';
import { blobToDataUrl, replaceCidWithUrlInHtml } from 'corvane-utils/dom';
import PostalMime, { type Address, type Attachment } from 'postal-mime';

/** A mail file as its window shows it. */
export interface PreviewedMail {
  subject: string;
  from: string;
  to: string;
  cc: string;
  /** Milliseconds since 1970; nothing where the mail has no readable date. */
  date: number | undefined;
  /** Markup from outside, whose own images stand in it as data. */
  html: string;
  attachments: { name: string; size: number }[];
}

/** Reads a mail file (RFC 5322) into what there is to show. */
export async function readMail(content: Uint8Array<ArrayBuffer>): Promise<PreviewedMail> {
  const mail = await PostalMime.parse(content, { attachmentEncoding: 'arraybuffer' });
  const { subject = '', from, to = [], cc = [], text = '', attachments } = mail;
  const date = Date.parse(mail.date ?? '');
  const images = attachments.filter(({ contentId }) => contentId);
  return {
    subject,
    from: describe(from ? [from] : []),
    to: describe(to),
    cc: describe(cc),
    date: Number.isNaN(date) ? undefined : date,
    html: replaceCidWithUrlInHtml({
      html: mail.html ?? convertPlainTextToHtml(text),
      cidToUrlMap: new Map(await Promise.all(images.map(toImageUrl))),
    }),
    attachments: attachments
      .filter(({ related }) => !related)
      .map((attachment) => ({
        name: attachment.filename ?? attachment.mimeType,
        size: toBlob(attachment).size,
      })),
  };
}

function describe(addresses: readonly Address[]): string {
  return addresses
    .flatMap((address) => address.group ?? [address])
    .map(({ name, address = '' }) => (name && name !== address ? `${name} <${address}>` : address))
    .join(', ');
}

async function toImageUrl(image: Attachment): Promise<[contentId: string, url: string]> {
  const url = await blobToDataUrl(toBlob(image));
  return [image.contentId?.replace(/^<|>$/g, '') ?? '', url.isOk() ? url.value : ''];
}

function toBlob({ content, mimeType }: Attachment): Blob {
  return new Blob([content as BlobPart], { type: mimeType });
}

import { escapeHtmlEntities } from 'corvane-utils';
import { type ExternalAttachment, MailAttachmentType } from '../attachments/mailAttachment.ts';
import type { HtmlParser, ParsedHtmlElement } from '../body/htmlParser.ts';

/** Renders one extension app's attachments for a mail body. */
export interface ExternalAttachmentTransformer {
  getListLabel(): string;
  getListDescription(): string;
  /** The HTML of one row. It is trusted and inserted as it is. */
  data2Html(attachment: ExternalAttachment): string;
}

/** Transformers by app id, in the order of the extension list. */
export type TransformerOfApps = ReadonlyMap<string, ExternalAttachmentTransformer>;

export type EmbedExternalAttachmentsInMailBody = (request: {
  attachments: readonly ExternalAttachment[];
  mailBody: string;
}) => string;

export type ExtractExternalAttachmentsFromMailBody = (mailBody: string) => {
  attachments: ExternalAttachment[];
  mailBody: string;
};

const containerIdPrefix = 'corvane_external_attachments_app_container_';
const attribute = (name: 'count' | 'filename' | 'size' | 'payload') =>
  `data-external-attachment-${name}`;

/** Creates the functions that write extension attachments into a body and take them out again. */
export function getExternalAttachmentWithHtmlTransformer({
  transformerOfApps,
  htmlParser,
}: {
  transformerOfApps: TransformerOfApps;
  htmlParser: HtmlParser;
}): {
  embedExternalAttachmentsInMailBody: EmbedExternalAttachmentsInMailBody;
  extractExternalAttachmentsFromMailBody: ExtractExternalAttachmentsFromMailBody;
} {
  return {
    embedExternalAttachmentsInMailBody({ attachments, mailBody }) {
      if (attachments.length === 0 || transformerOfApps.size === 0) return mailBody;
      const mail = htmlParser.parse(mailBody);
      for (const [appId, transformer] of transformerOfApps) {
        const ofApp = attachments.filter((attachment) => attachment.appId === appId);
        if (ofApp.length > 0) mail.body.append(renderBlock(appId, transformer, ofApp));
      }
      return mail.html();
    },

    extractExternalAttachmentsFromMailBody(mailBody) {
      if (transformerOfApps.size === 0) return { attachments: [], mailBody };
      const mail = htmlParser.parse(mailBody);
      const containers = mail.querySelectorAll(`[id^="${containerIdPrefix}"]`);
      const attachments = [...transformerOfApps.keys()].flatMap((appId) => {
        const id = containerIdPrefix + appId;
        const container = containers.find((element) => element.getAttribute('id') === id);
        return container ? takeRows(appId, container) : [];
      });
      return { attachments, mailBody: mail.html() };
    },
  };
}

function renderBlock(
  appId: string,
  transformer: ExternalAttachmentTransformer,
  attachments: readonly ExternalAttachment[],
): string {
  const label = div(
    { style: 'background: #ececec; padding: 6px 12px; font-size: 14px; font-weight: bold;' },
    escapeHtmlEntities(transformer.getListLabel()),
  );
  const rows = attachments.map((attachment) =>
    div(
      {
        [attribute('filename')]: attachment.filename,
        [attribute('size')]: `${attachment.size}`,
        [attribute('payload')]: attachment.payload,
        style: 'border-top: 1px dashed rgba(210, 210, 210, 1)',
      },
      transformer.data2Html(attachment),
    ),
  );
  const description = div(
    {
      style: 'color: rgba(23, 26, 29, 0.6); font-size: 12px; margin-top: 4px; padding-left: 16px;',
    },
    escapeHtmlEntities(transformer.getListDescription()),
  );
  return div(
    {
      id: containerIdPrefix + appId,
      [attribute('count')]: `${attachments.length}`,
      style: 'margin-top: 16px;',
    },
    div({ style: 'border: 1px solid rgba(0, 0, 0, 0.2);' }, label + rows.join('')) + description,
  );
}

function div(attributes: Record<string, string>, html: string): string {
  const written = Object.entries(attributes).map(
    ([name, value]) => `${name}="${escapeHtmlEntities(value)}"`,
  );
  return `<div ${written.join(' ')}>${html}</div>`;
}

/** Removes the readable rows, and the whole block when it holds nothing else. */
function takeRows(appId: string, container: ParsedHtmlElement): ExternalAttachment[] {
  const rows = [...container.querySelectorAll(`[${attribute('filename')}]`)];
  const taken: ExternalAttachment[] = [];
  for (const row of rows) {
    const filename = row.getAttribute(attribute('filename'));
    const size = readCount(row.getAttribute(attribute('size')));
    const payload = row.getAttribute(attribute('payload'));
    if (!filename || !size || !payload) continue;
    const type = MailAttachmentType.ExternalAttachment;
    taken.push({ type, id: crypto.randomUUID(), appId, filename, size, payload });
    row.remove();
  }
  const expected = readCount(container.getAttribute(attribute('count')));
  if (taken.length >= Math.max(expected, rows.length)) container.remove();
  return taken;
}

function readCount(text: string | null): number {
  return Math.max(0, Number.parseInt(text ?? '', 10) || 0);
}

/*
 * Describes each attachment as a list of properties and encodes it as a subnode of its mail,
 * together with a table that has a row for each. The same description serves to measure an
 * attachment, so the checks made earlier and the size of the mail rest on what is really stored.
 * The content itself is passed on as a source and not read here.
 */
import { extname } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import { type PropertyRecord, property } from '../ltp/property.ts';
import { encodeUnicodePropertyContext } from '../ltp/propertyContext.ts';
import { PST_PROPERTY_ID as id } from '../ltp/propertyId.ts';
import { encodePstTable, type TableRow } from '../ltp/tableContext.ts';
import type { Subnode } from '../ndb/subnodeTreeWriter.ts';
import { getPropertiesByteLength, toSizeProperty } from './propertyByteLength.ts';
import type { PstAttachment } from './pstMessage.ts';
import { PST_TABLE_LAYOUT } from './tableLayouts.ts';

const ATTACHMENT_TABLE_NODE_ID = 0x671;
const FIRST_ATTACHMENT_NODE_ID = 0x8025;
/**
 * Steps of 0x20 leave the low five bits alone, so every id keeps the same type: 0x8025, 0x8045,
 * 0x8065 and so on.
 */
const NODE_ID_STEP = 0x20;
const ATTACH_BY_VALUE = 1;
/** The attachment has no place in the text. */
const NOT_RENDERED = -1;
const SHOWN_IN_HTML = 4;

/** The size of an attachment with all that is stored about it. */
export function pstAttachmentObjectSize(attachment: PstAttachment): number {
  // Measured without the size property itself, just as the stored size is.
  return getPropertiesByteLength(describeAttachment(attachment));
}

/** Encodes a mail's attachments as subnodes: one for each, and the table that lists them. */
export function encodeUnicodeAttachments(
  attachments: readonly PstAttachment[],
): EitherResult<Subnode[]> {
  // A mail without attachments gets no table either, not an empty one.
  if (attachments.length === 0) return ok([]);
  const subnodes: Subnode[] = [];
  const rows: TableRow[] = [];
  for (const attachment of attachments) {
    // Counts the subnodes so far, so it must be read before this attachment is pushed.
    const nodeId = FIRST_ATTACHMENT_NODE_ID + subnodes.length * NODE_ID_STEP;
    const properties = describeAttachment(attachment);
    const size = toSizeProperty(getPropertiesByteLength(properties));
    // Added after measuring, so the size does not include itself, and before encoding, so both the
    // subnode and the row carry it.
    properties.push(property.integer32(id.attachSize, size));
    const encoded = encodeUnicodePropertyContext(properties);
    if (encoded.isErr()) return encoded;
    subnodes.push({ nodeId, ...encoded.value });
    // The row id equals the node id of the subnode, which ties the row to its attachment.
    rows.push({ rowId: nodeId, properties });
  }
  const table = encodePstTable(PST_TABLE_LAYOUT.attachment, rows);
  return table.applyOnOk((object) => [
    { nodeId: ATTACHMENT_TABLE_NODE_ID, ...object },
    ...subnodes,
  ]);
}

function describeAttachment(attachment: PstAttachment): PropertyRecord[] {
  const { filename, mimeType, source } = attachment;
  const properties = [
    property.binary(id.attachData, source),
    property.integer32(id.attachMethod, ATTACH_BY_VALUE),
    property.integer32(id.renderingPosition, NOT_RENDERED),
  ];
  // An absent or empty name leaves out all four properties. The extension keeps its dot and is the
  // last one only: "a.tar.gz" gives ".gz", and "README" gives an empty text.
  if (filename) {
    properties.push(
      property.unicode(id.displayName, filename),
      property.unicode(id.attachFilename, filename),
      property.unicode(id.attachLongFilename, filename),
      property.unicode(id.attachExtension, extname(filename)),
    );
  }
  if (mimeType) properties.push(property.unicode(id.attachMimeTag, mimeType));
  if (attachment.kind === 'inline-image') {
    properties.push(
      property.unicode(id.attachContentId, attachment.contentId),
      property.integer32(id.attachFlags, SHOWN_IN_HTML),
      property.boolean(id.attachmentHidden, true),
    );
  }
  return properties;
}

import type { Person } from 'corvane-spec';
import { Heap, NODE_TYPE_COUNT } from '../format/Heap.ts';
import type { NodeDatabase } from '../format/NodeDatabase.ts';
import { type Properties, PropertyType, readProperties } from '../format/Properties.ts';
import { check } from '../format/PstFormatError.ts';
import { readRowIds, readRows } from '../format/table.ts';
import { convertRtf } from '../rtf/convertRtf.ts';
import { decompressRtf } from '../rtf/decompressRtf.ts';
import { findFromHeaderAddress, parseEntryList, readAddress } from './addresses.ts';
import { PstAttachment } from './PstAttachment.ts';
import { AddressProperties, MessageProperty as Property, RECIPIENT_TYPE } from './propertyIds.ts';

const MESSAGE_NODE_TYPE = 0x04;
const RECIPIENT_TABLE_ID = 0x692;
const ATTACHMENT_TABLE_ID = 0x671;
const READ_FLAG = 1;
const RecipientType = { To: 1, Cc: 2, Bcc: 3 };

export const isMessageId = (nodeId: number) => nodeId % NODE_TYPE_COUNT === MESSAGE_NODE_TYPE;

export type PstMessageAttachment = PstAttachment<PstMessage>;

/** A mail in the file. Its members read on demand, and throw where the file is damaged. */
export class PstMessage {
  readonly nodeId: number;
  readonly #readProperties: () => Properties;
  #loadedProperties: Properties | undefined;
  #body: { html: string; text: string } | undefined;
  #attachmentIds: number[] | undefined;

  constructor(database: NodeDatabase, nodeId: number, findNode = () => database.getNode(nodeId)) {
    this.nodeId = nodeId;
    this.#readProperties = () => readProperties(new Heap(database, findNode()));
  }

  get #properties(): Properties {
    if (this.#loadedProperties) return this.#loadedProperties;
    const properties = this.#readProperties();
    properties.codePage =
      properties.getNumber(Property.messageCodePage) ??
      properties.getNumber(Property.internetCodePage) ??
      properties.heap.database.codePage;
    this.#loadedProperties = properties;
    return properties;
  }

  /** The code page of its texts that are not stored as UTF-16. */
  get codePage(): number | undefined {
    return this.#properties.codePage;
  }

  get subject(): string {
    const stored = this.#properties.getString(Property.subject);
    // The marker is followed by the length of a prefix such as "Re: ".
    return stored.startsWith('\u0001') ? stored.slice(2) : stored;
  }

  get displayName(): string {
    return this.#properties.getString(Property.displayName);
  }

  get from(): Person {
    const stored = readAddress(this.#properties, AddressProperties.from);
    if (stored.email) return stored;
    const sender = readAddress(this.#properties, AddressProperties.sender);
    const name = stored.name || sender.name;
    const email =
      findFromHeaderAddress(this.#properties.getString(Property.transportHeaders)) ||
      (name === sender.name ? sender.email : '');
    return { name, email };
  }

  /** Who sent the mail on behalf of `from`; usually the same person. */
  get sender(): Person {
    const stored = readAddress(this.#properties, AddressProperties.sender);
    if (stored.email) return stored;
    const { from } = this;
    return stored.name && stored.name !== from.name ? stored : from;
  }

  get replyTo(): Person[] {
    const list = this.#properties.getBytes(Property.replyRecipients);
    return list ? parseEntryList(list, this.#properties.codePage) : [];
  }

  readRecipients(): Record<'to' | 'cc' | 'bcc', Person[]> {
    const table = this.#findTable(RECIPIENT_TABLE_ID);
    const rows = table ? readRows(table, this.#properties.codePage) : [];
    const ofType = (type: number) =>
      rows
        // The upper bits are flags of the sending process.
        .filter((row) => ((row.getNumber(RECIPIENT_TYPE) ?? RecipientType.To) & 0xf) === type)
        .map((row) => readAddress(row, AddressProperties.recipient));
    const { To, Cc, Bcc } = RecipientType;
    return { to: ofType(To), cc: ofType(Cc), bcc: ofType(Bcc) };
  }

  /** An absent body is empty. The RTF body stands in for one that the message doesn't store. */
  get body(): { html: string; text: string } {
    this.#body ??= this.#readBody();
    return this.#body;
  }

  get details() {
    const properties = this.#properties;
    const sentAt = properties.getDate(Property.submitTime);
    const receivedAt = properties.getDate(Property.deliveryTime);
    return {
      sentAt: sentAt ?? receivedAt,
      receivedAt: receivedAt ?? sentAt ?? properties.getDate(Property.creationTime),
      isRead: ((properties.getNumber(Property.flags) ?? 0) & READ_FLAG) !== 0,
      /** 0 is low, 1 normal and 2 high. */
      importance: properties.getNumber(Property.importance) ?? 1,
      size: properties.getNumber(Property.size) ?? 0,
      internetMessageId: properties.getString(Property.internetMessageId),
      conversationTopic: properties.getString(Property.conversationTopic),
      conversationId: properties.getBytes(Property.conversationId)?.toString('hex'),
      conversationIndex: properties.getBytes(Property.conversationIndex)?.toString('base64'),
    };
  }

  get attachmentCount(): number {
    return this.#getAttachmentIds().length;
  }

  getAttachment(position: number): PstMessageAttachment {
    const id = this.#getAttachmentIds()[position];
    check(id !== undefined, `There is no attachment ${position}`);
    const { heap, codePage } = this.#properties;
    const properties = readProperties(new Heap(heap.database, heap.getSubnode(id)), codePage);
    return new PstAttachment(
      id,
      properties,
      (node) => new PstMessage(heap.database, node.id, () => node),
    );
  }

  #readBody() {
    const properties = this.#properties;
    const text = properties.getString(Property.body);
    const isBinary = properties.getCell(Property.html)?.type === PropertyType.Binary;
    const html = properties.getString(
      Property.html,
      isBinary ? (properties.getNumber(Property.internetCodePage) ?? 0) : properties.codePage,
    );
    const rtf = html ? undefined : properties.getBytes(Property.compressedRtf);
    if (!rtf?.length) return { html, text };
    const unpacked = decompressRtf(rtf);
    properties.heap.database.budget.spend(unpacked.length);
    const converted = convertRtf(unpacked);
    return 'html' in converted
      ? { html: converted.html, text }
      : { html, text: text.trim() ? text : converted.text };
  }

  #getAttachmentIds(): number[] {
    if (!this.#attachmentIds) {
      const table = this.#findTable(ATTACHMENT_TABLE_ID);
      this.#attachmentIds = table ? [...new Set(readRowIds(table))] : [];
    }
    return this.#attachmentIds;
  }

  #findTable(id: number): Heap | undefined {
    const { heap } = this.#properties;
    const node = heap.findSubnode(id);
    return node?.dataId ? new Heap(heap.database, node) : undefined;
  }
}

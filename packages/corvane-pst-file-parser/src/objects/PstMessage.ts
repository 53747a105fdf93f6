/*
 * Presents one mail: its people, dates, bodies, recipients and attachments. Nothing is read until
 * a member asks for it; the properties are then loaded once, and the members work from them.
 * Optional parts go through `#readPart`, which swaps a damaged part for an empty value and notes
 * the reason in `damage`, so that field is only meaningful after the parts of interest have been
 * read.
 */
import type { Person } from 'corvane-spec';
import { Heap } from '../format/Heap.ts';
import type { NodeDatabase } from '../format/NodeDatabase.ts';
import { ATTACHMENT_NODE_TYPE, isOfType } from '../format/nodeTypes.ts';
import { type Properties, PropertyType, readProperties } from '../format/Properties.ts';
import { check, readOrRecover } from '../format/PstFormatError.ts';
import { readRowIds, readRows } from '../format/table.ts';
import { convertRtf } from '../rtf/convertRtf.ts';
import { decompressRtf } from '../rtf/decompressRtf.ts';
import { asEmail, findFromHeaderAddress, parseEntryList, readAddress } from './addresses.ts';
import { PstAttachment } from './PstAttachment.ts';
import { AddressProperties, MessageProperty as Property, RECIPIENT_TYPE } from './propertyIds.ts';

const RECIPIENT_TABLE_ID = 0x692;
const ATTACHMENT_TABLE_ID = 0x671;
const READ_FLAG = 1;
const RecipientType = { To: 1, Cc: 2, Bcc: 3 };

export type PstMessageAttachment = PstAttachment<PstMessage>;

/** A mail in the file. Its members read on demand, and throw if the file has lost the mail. */
export class PstMessage {
  readonly nodeId: number;
  /** Why something that has been read is missing or incomplete. */
  damage: Error | undefined;
  readonly #readProperties: () => Properties;
  #loadedProperties: Properties | undefined;
  #body: { html: string; text: string } | undefined;
  #attachmentIds: number[] | undefined;

  /**
   * `findNode` lets an embedded mail supply the node it was opened from, in place of a lookup by
   * id in the database.
   */
  constructor(database: NodeDatabase, nodeId: number, findNode = () => database.getNode(nodeId)) {
    this.nodeId = nodeId;
    this.#readProperties = () => readProperties(new Heap(database, findNode()));
  }

  get #properties(): Properties {
    if (this.#loadedProperties) return this.#loadedProperties;
    const properties = this.#readProperties();
    // This must be set before any string is read, because `getString` uses it by default. Reading
    // the numbers here needs no code page.
    properties.codePage =
      properties.getNumber(Property.messageCodePage) ??
      properties.heap.database.codePage ??
      // That of the mail when it was sent, which need not be the one of the file.
      properties.getNumber(Property.internetCodePage);
    // Stored only after loading succeeded, so a failed load throws again on the next access
    // instead of leaving half a state.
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
    const headers = this.#readPart((mail) => mail.getString(Property.transportHeaders), '');
    // The sender's address is borrowed only if the names agree; otherwise the address of someone
    // who sent on behalf of another would end up beside the wrong name. A mail without a `from`
    // name takes the sender's name, so there they do agree.
    const email = findFromHeaderAddress(headers) || (name === sender.name ? sender.email : '');
    return { name, email: email || asEmail(name) };
  }

  /** Who sent the mail on behalf of `from`; usually the same person. */
  get sender(): Person {
    const stored = readAddress(this.#properties, AddressProperties.sender);
    if (stored.email) return stored;
    const { from } = this;
    // A sender with a different name is kept even without an address. `from` doesn't use this
    // getter, so the two can't call each other endlessly.
    return stored.name && stored.name !== from.name ? stored : from;
  }

  get replyTo(): Person[] {
    const list = this.#readPart((mail) => mail.getBytes(Property.replyRecipients), undefined);
    return list ? parseEntryList(list, this.codePage) : [];
  }

  readRecipients(): Record<'to' | 'cc' | 'bcc', Person[]> {
    // A mail without the table has no recipients and no damage. The result isn't cached, so each
    // call reads the table again.
    const recipients = this.#readPart(({ heap, codePage }) => {
      const table = findTable(heap, RECIPIENT_TABLE_ID);
      return (table ? readRows(table, codePage) : []).map((row) => ({
        // The upper bits are flags of the sending process.
        type: (row.getNumber(RECIPIENT_TYPE) ?? RecipientType.To) & 0xf,
        person: readAddress(row, AddressProperties.recipient),
      }));
    }, []);
    // A type of 0x10000001 was masked to 1 and counts as `To`, as does a missing one. Types other
    // than these three appear in none of the lists.
    const ofType = (type: number) =>
      recipients
        .filter((each) => each.type === type)
        .map(({ person: { name, email } }) => ({ name, email: email || asEmail(name) }));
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
    // Sent and received time stand in for each other; the creation time serves only as a received
    // time when both are absent.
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
    // Positions refer to the cached list, so they stay the same for the life of this object. A
    // negative or too large one throws.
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
    const text = this.#readPart((mail) => mail.getString(Property.body), '');
    const html = this.#readPart(readHtml, '');
    // RTF is decompressed only if there is no HTML. It converts to either HTML, which is returned
    // beside the stored text, or plain text, which replaces a stored text that is blank: "\r\n"
    // gives way to the converted "Hi".
    const converted = html ? { html } : this.#readPart(readRtf, { text: '' });
    return 'html' in converted
      ? { html: converted.html, text }
      : { html, text: text.trim() ? text : converted.text };
  }

  #getAttachmentIds(): number[] {
    this.#attachmentIds ??= this.#readPart(listAttachmentIds, []);
    return this.#attachmentIds;
  }

  /** Most damage hits one part of a mail, and the rest of it is still worth having. */
  #readPart<T>(read: (properties: Properties) => T, missing: T): T {
    // Loaded outside the recovery, so a mail whose properties are lost throws rather than looking
    // like an empty one.
    const properties = this.#properties;
    return readOrRecover(
      () => read(properties),
      (damage) => {
        // The first damage is kept; later ones don't overwrite it.
        this.damage ??= damage;
        return missing;
      },
    );
  }
}

function readHtml(mail: Properties): string {
  const isBinary = mail.getCell(Property.html)?.type === PropertyType.Binary;
  // The fallback must be 0, since undefined would make `getString` use the mail's own code page.
  // With 0, `decodeText` takes valid UTF-8 as such and anything else as Windows-1252.
  const codePage = isBinary ? (mail.getNumber(Property.internetCodePage) ?? 0) : mail.codePage;
  return mail.getString(Property.html, codePage);
}

function readRtf(mail: Properties): ReturnType<typeof convertRtf> {
  const stored = mail.getBytes(Property.compressedRtf);
  if (!stored?.length) return { text: '' };
  const rtf = decompressRtf(stored);
  // Decompressed text can be far larger than what is stored, so its full length counts towards the
  // budget before conversion.
  mail.heap.database.budget.spend(rtf.length);
  return convertRtf(rtf);
}

function findTable(heap: Heap, id: number): Heap | undefined {
  const node = heap.subnodes.get(id);
  // A subnode without data counts as no table, not as damage.
  return node?.dataId ? new Heap(heap.database, node) : undefined;
}

function listAttachmentIds({ heap }: Properties): number[] {
  return readOrRecover(
    () => {
      // If this fails, the ids come from the subnodes and no damage is noted, unless listing those
      // fails too.
      const table = findTable(heap, ATTACHMENT_TABLE_ID);
      return table ? [...new Set(readRowIds(table))] : [];
    },
    // The table only repeats which subnodes there are.
    () => [...heap.subnodes.keys()].filter((id) => isOfType(id, ATTACHMENT_NODE_TYPE)),
  );
}

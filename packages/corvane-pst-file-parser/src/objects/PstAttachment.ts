import type { PstNode } from '../format/NodeDatabase.ts';
import { type Properties, PropertyType } from '../format/Properties.ts';
import { AttachmentProperty as Property } from './propertyIds.ts';

export const AttachMethod = {
  ByValue: 1,
  ByReference: 2,
  ByReferenceResolve: 3,
  ByReferenceOnly: 4,
  EmbeddedMessage: 5,
  Ole: 6,
  ByWebReference: 7,
};

export class PstAttachment<Message> {
  readonly nodeId: number;
  readonly method: number;
  readonly mimeSequence: number;
  readonly mimeTag: string;
  readonly contentId: string;
  /** The best name that the file has for it; may be empty. */
  readonly fileName: string;
  /** Where a file that is attached by reference lies. */
  readonly pathName: string;
  readonly #properties: Properties;
  readonly #openMessage: (node: PstNode) => Message;

  constructor(nodeId: number, properties: Properties, openMessage: (node: PstNode) => Message) {
    const getFirst = (...ids: number[]) =>
      ids.map((id) => properties.getString(id)).find(Boolean) ?? '';
    this.nodeId = nodeId;
    this.method = properties.getNumber(Property.method) ?? AttachMethod.ByValue;
    this.mimeSequence = properties.getNumber(Property.mimeSequence) ?? 0;
    this.mimeTag = getFirst(Property.mimeTag);
    this.contentId = getFirst(Property.contentId).replace(/[<>]/g, '');
    this.fileName = getFirst(Property.longFileName, Property.shortFileName, Property.displayName);
    this.pathName = getFirst(Property.longPathName, Property.pathName);
    this.#properties = properties;
    this.#openMessage = openMessage;
  }

  /** The content's length; for an attached mail, the room that it takes in the file. */
  get size(): number {
    if (this.method === AttachMethod.EmbeddedMessage) {
      return this.#properties.getNumber(Property.size) ?? 0;
    }
    const valueId = this.#getDataId();
    return valueId === undefined ? 0 : this.#properties.heap.getValueLength(valueId);
  }

  /** An empty file may be stored without any data. */
  readContent(): Buffer {
    const valueId = this.#getDataId();
    return valueId === undefined ? Buffer.alloc(0) : this.#properties.heap.readValue(valueId);
  }

  openEmbeddedMessage(): Message | undefined {
    const nodeId = this.#getDataId();
    return nodeId ? this.#openMessage(this.#properties.heap.getSubnode(nodeId)) : undefined;
  }

  #getDataId(): number | undefined {
    const cell = this.#properties.getCell(Property.data);
    // An object's value is only the id of the subnode that holds it.
    return cell?.type === PropertyType.Object && cell.value !== 0
      ? this.#properties.heap.readValue(cell.value).readUInt32LE(0)
      : cell?.value;
  }
}

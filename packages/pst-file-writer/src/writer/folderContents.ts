import { type EitherResult, ok } from 'corvane-err-utils';
import type { PropertyRecord } from '../ltp/property.ts';
import { type SettledTableBlocks, TableContext, type TableRow } from '../ltp/tableContext.ts';
import { ROWS_NODE_ID } from '../ltp/valueStore.ts';
import { PST_TABLE_LAYOUT } from '../messaging/tableLayouts.ts';
import type { DataTreeReference } from '../ndb/blockWriter.ts';
import type { IncrementalNdbWriter } from '../ndb/incrementalNdbWriter.ts';
import type { FolderContentsRecord } from './writeUnicodeFolderPst.ts';

const fitsRow = ({ type }: PropertyRecord) => type !== 'unicode' && type !== 'binary';

/**
 * The mails of one folder as its contents table lists them. The table goes to the file while it
 * grows: a folder of any number of mails takes a few pages of memory.
 */
export class FolderContents {
  #contentCount = 0;
  #unreadCount = 0;
  readonly #database: IncrementalNdbWriter;
  readonly #table = new TableContext(PST_TABLE_LAYOUT.contents);
  readonly #heapBlocks: DataTreeReference[] = [];
  readonly #rowBlocks: DataTreeReference[] = [];

  constructor(database: IncrementalNdbWriter) {
    this.#database = database;
  }

  /**
   * Lists a mail that has been written. In a gigantic folder the last ones are listed without their
   * texts, which readers then find in the mail itself.
   */
  async add({ rowId, properties }: TableRow, isRead: boolean): Promise<EitherResult<unknown>> {
    const added = this.#table.addRow({
      rowId,
      properties: this.#table.isFullOfValues ? properties.filter(fitsRow) : properties,
    });
    if (added.isErr()) return added;
    this.#contentCount++;
    if (!isRead) this.#unreadCount++;
    return this.#write(this.#table.takeSettledBlocks());
  }

  /** Writes the rest of the table and returns what the folder needs of it. */
  async finish(): Promise<EitherResult<FolderContentsRecord>> {
    const finished = this.#table.finish();
    if (finished.isErr()) return finished;
    const written = await this.#write(finished.value);
    if (written.isErr()) return written;
    const rows = { nodeId: ROWS_NODE_ID, data: { blocks: this.#rowBlocks } };
    const { subnodes } = finished.value;
    return ok({
      contentCount: this.#contentCount,
      unreadCount: this.#unreadCount,
      table: {
        data: { blocks: this.#heapBlocks },
        subnodes: this.#rowBlocks.length === 0 ? subnodes : [rows, ...subnodes],
      },
    });
  }

  async #write({ heapPages, rowBlocks }: SettledTableBlocks): Promise<EitherResult<unknown>> {
    for (const { position, bytes } of heapPages) {
      const written = await this.#database.writeDataBlock(bytes);
      if (written.isErr()) return written;
      this.#heapBlocks[position] = written.value;
    }
    for (const block of rowBlocks) {
      const written = await this.#database.writeDataBlock(block);
      if (written.isErr()) return written;
      this.#rowBlocks.push(written.value);
    }
    return ok();
  }
}

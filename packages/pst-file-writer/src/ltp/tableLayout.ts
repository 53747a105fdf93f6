import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { PST_PROPERTY_TYPE, type PstPropertyType } from './property.ts';
import { PST_PROPERTY_ID } from './propertyId.ts';

/** A column of a table: the property that its cells hold. */
export interface TableColumn {
  propertyId: number;
  type: PstPropertyType;
}

/** Where a column's cells stand in a row, and which bit tells whether a row has a value there. */
export interface ColumnLayout extends TableColumn {
  width: number;
  offset: number;
  existenceBit: number;
}

/** How the rows of a table are laid out, and the table's header without its three references. */
export interface TableLayout {
  columns: ReadonlyMap<number, ColumnLayout>;
  existenceBitmapOffset: number;
  rowByteLength: number;
  header: Uint8Array;
}

const TABLE_CONTEXT_TYPE = 0x7c;
const COLUMN_DESCRIPTOR_BYTE_LENGTH = 8;
const TABLE_HEADER_BYTE_LENGTH = 22;
const CELL_WIDTHS = [8, 4, 2, 1];

/** Every row begins with its id and its version. */
const LEADING_COLUMNS: readonly ColumnLayout[] = [
  PST_PROPERTY_ID.ltpRowId,
  PST_PROPERTY_ID.ltpRowVersion,
].map((propertyId, index) => ({
  propertyId,
  type: 'integer32',
  width: 4,
  offset: 4 * index,
  existenceBit: index,
}));
const LEADING_BYTE_LENGTH = 8;

/** Places columns in a row: the widest cells first, and those of one width by property id. */
export function layoutColumns(columns: readonly TableColumn[]): ColumnLayout[] {
  const sorted = columns
    .toSorted((a, b) => a.propertyId - b.propertyId)
    .map((column, index) => ({
      ...column,
      width: getCellWidth(column.type),
      existenceBit: index + LEADING_COLUMNS.length,
    }));
  let offset = LEADING_BYTE_LENGTH;
  return CELL_WIDTHS.flatMap((width) =>
    sorted
      .filter((column) => column.width === width)
      .map((column) => {
        const placed = { ...column, offset };
        offset += width;
        return placed;
      }),
  ).sort((a, b) => a.propertyId - b.propertyId);
}

/** Prepares a kind of table once for all tables of that kind. */
export function createTableLayout(tableColumns: readonly TableColumn[]): TableLayout {
  const columns = [...LEADING_COLUMNS, ...layoutColumns(tableColumns)].sort(
    (a, b) => a.propertyId - b.propertyId,
  );
  const endOfWidth = (least: number) =>
    Math.max(...columns.filter((c) => c.width >= least).map((c) => c.offset + c.width));
  const existenceBitmapOffset = endOfWidth(1);
  const rowByteLength = existenceBitmapOffset + Math.ceil(columns.length / 8);

  const writer = new LittleEndianBufferWriter(
    TABLE_HEADER_BYTE_LENGTH + columns.length * COLUMN_DESCRIPTOR_BYTE_LENGTH,
  );
  writer.writeUint8(TABLE_CONTEXT_TYPE);
  writer.writeUint8(columns.length);
  writer.writeUint16(endOfWidth(4));
  writer.writeUint16(endOfWidth(2));
  writer.writeUint16(existenceBitmapOffset);
  writer.writeUint16(rowByteLength);
  writer.offset = TABLE_HEADER_BYTE_LENGTH;
  for (const { propertyId, type, offset, width, existenceBit } of columns) {
    writer.writeUint16(PST_PROPERTY_TYPE[type]);
    writer.writeUint16(propertyId);
    writer.writeUint16(offset);
    writer.writeUint8(width);
    writer.writeUint8(existenceBit);
  }
  return {
    columns: new Map(columns.map((column) => [column.propertyId, column])),
    existenceBitmapOffset,
    rowByteLength,
    header: writer.finish(),
  };
}

function getCellWidth(type: PstPropertyType): number {
  if (type === 'boolean') return 1;
  if (type === 'integer16') return 2;
  return type === 'time' || type === 'integer64' ? 8 : 4;
}

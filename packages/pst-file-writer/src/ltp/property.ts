import type { AttachmentSource } from '../ndb/attachmentSource.ts';

/** The kinds of value that a property can have, with the code that the file stores for each. */
export const PST_PROPERTY_TYPE = {
  null: 0x0001,
  integer16: 0x0002,
  integer32: 0x0003,
  floating32: 0x0004,
  errorCode: 0x000a,
  boolean: 0x000b,
  integer64: 0x0014,
  unicode: 0x001f,
  time: 0x0040,
  binary: 0x0102,
  multipleInteger32: 0x1003,
} as const;
export type PstPropertyType = keyof typeof PST_PROPERTY_TYPE;

/** One property of an object: a message, a folder, a row of a table. */
export type PropertyRecord = { propertyId: number } & (
  | { type: 'null'; value?: undefined }
  | { type: 'integer16' | 'integer32' | 'floating32' | 'errorCode'; value: number }
  | { type: 'boolean'; value: boolean }
  | { type: 'unicode'; value: string }
  /** 100-nanosecond intervals since 1601. */
  | { type: 'time'; value: bigint }
  | { type: 'binary'; value: Uint8Array | AttachmentSource }
);

/** Makes property records. */
export const property = {
  integer32: (propertyId: number, value: number): PropertyRecord => ({
    propertyId,
    type: 'integer32',
    value,
  }),
  boolean: (propertyId: number, value: boolean): PropertyRecord => ({
    propertyId,
    type: 'boolean',
    value,
  }),
  unicode: (propertyId: number, value: string): PropertyRecord => ({
    propertyId,
    type: 'unicode',
    value,
  }),
  time: (propertyId: number, value: bigint): PropertyRecord => ({
    propertyId,
    type: 'time',
    value,
  }),
  binary: (propertyId: number, value: Uint8Array | AttachmentSource): PropertyRecord => ({
    propertyId,
    type: 'binary',
    value,
  }),
};

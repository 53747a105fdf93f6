import type { EitherResult } from 'corvane-err-utils';
import { computePstCrc32 } from '../binary/computePstCrc32.ts';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { property } from '../ltp/property.ts';
import { type EncodedObject, encodeUnicodePropertyContext } from '../ltp/propertyContext.ts';

const BUCKET_COUNT = 251;
const FIRST_BUCKET_PROPERTY_ID = 0x1000;
/** Names belong to sets: two known to everyone, and from 3 on those that the file lists itself. */
const PUBLIC_STRINGS_SET = 2;
const COMMON_PROPERTY_SET = 3;
const OWN_SETS = Buffer.from('0820060000000000c000000000000046', 'hex');

const SMART_NO_ATTACH = 0x8514;
const KEYWORDS = Buffer.from('Keywords', 'utf16le');

/**
 * Encodes the map from names to the property ids of this file: the one that the writer uses, which
 * has a number for a name, and one with a text, since some readers refuse a map without texts.
 */
export function encodeUnicodeOutlookNameToIdMap(): EitherResult<EncodedObject> {
  const keywordsText = new LittleEndianBufferWriter(4 + KEYWORDS.length);
  keywordsText.writeUint32(KEYWORDS.length);
  keywordsText.writeBytes(KEYWORDS);
  const smartNoAttach = { set: COMMON_PROPERTY_SET, isText: false, position: 0 };
  const keywords = { set: PUBLIC_STRINGS_SET, isText: true, position: 1 };
  return encodeUnicodePropertyContext([
    property.integer32(0x0001, BUCKET_COUNT),
    property.binary(0x0002, OWN_SETS),
    property.binary(
      0x0003,
      // A text is named by its place in the text stream, but in its bucket by its checksum.
      Buffer.concat([encodeName(SMART_NO_ATTACH, smartNoAttach), encodeName(0, keywords)]),
    ),
    property.binary(0x0004, keywordsText.finish()),
    encodeBucket(SMART_NO_ATTACH, smartNoAttach),
    encodeBucket(computePstCrc32(KEYWORDS), keywords),
  ]);
}

interface NamePlace {
  set: number;
  isText: boolean;
  position: number;
}

function encodeName(name: number, place: NamePlace): Uint8Array {
  const writer = new LittleEndianBufferWriter(8);
  writer.writeUint32(name);
  writer.writeUint16(setAndKind(place));
  writer.writeUint16(place.position);
  return writer.finish();
}

function encodeBucket(name: number, place: NamePlace) {
  const bucket = ((name ^ setAndKind(place)) >>> 0) % BUCKET_COUNT;
  return property.binary(FIRST_BUCKET_PROPERTY_ID + bucket, encodeName(name, place));
}

function setAndKind({ set, isText }: NamePlace): number {
  return set * 2 + (isText ? 1 : 0);
}

import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';

const ONE_OFF_PROVIDER_UID = Buffer.from('812b1fa4bea310199d6e00dd010f5402', 'hex');
const ONE_OFF_UNICODE_MIME_FLAGS = 0x8001;

/** Encodes an address that stands in no address book as the id by which mail programs know it. */
export function encodeSmtpEntryId({
  name,
  emailAddress,
}: {
  name: string;
  emailAddress: string;
}): Uint8Array {
  const texts = Buffer.from(`${name}\0SMTP\0${emailAddress}\0`, 'utf16le');
  const writer = new LittleEndianBufferWriter(24 + texts.length);
  writer.writeUint32(0);
  writer.writeBytes(ONE_OFF_PROVIDER_UID);
  writer.writeUint16(0);
  writer.writeUint16(ONE_OFF_UNICODE_MIME_FLAGS);
  writer.writeBytes(texts);
  return writer.finish();
}

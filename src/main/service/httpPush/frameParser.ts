import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

export const PushMessageType = {
  ConnectAck: 1,
  ConnectTimeout: 2,
  ConnectKickout: 3,
  BusinessMessage: 10,
} as const;

export const ConnectAckCode = {
  Success: 0,
  InvalidParams: 1,
  InvalidToken: 2,
  UnknownError: 3,
} as const;

const MessageTypeAndReturnCodeByteLength = 1;
export const MaxDataLength = 10 * 1024 * 1024;
const MaxDataLengthByteLength = getDataLengthByteCount(MaxDataLength);

function getDataLengthByteCount(length: number): number {
  return Math.ceil(length.toString(2).length / 7);
}

export interface ParsedFrame {
  messageType: number;
  returnCode: number;
  data: string;
  /** The bytes of the last chunk that follow the frame. */
  unprocessedData: Buffer;
}

/**
 * Parses a single frame from chunks that may end anywhere; returns nothing until it is complete.
 * A frame is one byte (type in the high half, return code in the low), the data length as a
 * little-endian base-128 varint, and the data in UTF-8.
 */
export function createFrameParser(): (chunk: Buffer) => EitherResult<ParsedFrame | undefined> {
  const chunks: Buffer[] = [];
  let received = 0;

  return (chunk) => {
    chunks.push(chunk);
    received += chunk.length;
    const headerLimit = MessageTypeAndReturnCodeByteLength + MaxDataLengthByteLength;
    const header = Buffer.concat(chunks.slice(0, headerLimit), Math.min(received, headerLimit));

    let dataLength = 0;
    let dataStart = MessageTypeAndReturnCodeByteLength;
    for (let weight = 1; ; weight *= 0x80) {
      if (dataStart === headerLimit) return tooLong();
      const byte = header[dataStart++];
      if (byte === undefined) return ok(undefined);
      dataLength += (byte & 0x7f) * weight;
      if (byte < 0x80) break;
    }
    if (dataLength > MaxDataLength) return tooLong();
    const end = dataStart + dataLength;
    if (received < end) return ok(undefined);

    const bytes = chunks.length === 1 ? chunk : Buffer.concat(chunks);
    const first = bytes.readUInt8(0);
    return ok({
      messageType: first >> 4,
      returnCode: first & 0x0f,
      data: bytes.toString('utf8', dataStart, end),
      unprocessedData: bytes.subarray(end),
    });
  };
}

function tooLong() {
  return err({
    code: GlobalErrCode.HTTP_PUSH_RESPONSE_ERROR,
    reason: `http push frame is longer than ${MaxDataLength} bytes`,
  });
}

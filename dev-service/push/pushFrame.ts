/** What a frame of the push connection is. */
export const PushMessage = {
  ConnectAck: 1,
  ConnectTimeout: 2,
  ConnectKickout: 3,
  BusinessMessage: 10,
} as const;
export type PushMessage = (typeof PushMessage)[keyof typeof PushMessage];

/** The gateway's response to a subscription. */
export const PushReturnCode = { Success: 0, InvalidParams: 1, InvalidToken: 2, UnknownError: 3 };

/**
 * Writes one frame: a byte with the message type in its upper and the return code in its lower half;
 * the length of the data in groups of 7 bits, lowest first, the top bit set while more follow; the data as UTF-8 JSON.
 */
export function pushFrame(type: PushMessage, returnCode = 0, data?: object): Buffer {
  const content = Buffer.from(data === undefined ? '' : JSON.stringify(data));
  const length: number[] = [];
  for (let rest = content.length; length.length === 0 || rest > 0; rest >>>= 7) {
    length.push((rest & 0x7f) | (rest > 0x7f ? 0x80 : 0));
  }
  return Buffer.concat([Buffer.from([(type << 4) | returnCode, ...length]), content]);
}

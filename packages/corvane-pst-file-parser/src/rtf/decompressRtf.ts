/*
 * Restores RTF that is stored either raw or compressed with LZFu. Literals and copied runs both
 * pass through append, which keeps the output and the circular window in step.
 */
import { check } from '../format/PstFormatError.ts';

const HEADER_SIZE = 16;
const WINDOW_SIZE = 4096;
/** A reference of two bytes stands for at most 17. */
const MAX_EXPANSION = 9;

/** Every compressed body starts with this text in its window. */
const INITIAL_WINDOW =
  '{\\rtf1\\ansi\\mac\\deff0\\deftab720{\\fonttbl;}{\\f0\\fnil \\froman \\fswiss \\fmodern ' +
  '\\fscript \\fdecor MS Sans SerifSymbolArialTimes New RomanCourier{\\colortbl\\red0\\green0' +
  '\\blue0\r\n\\par \\pard\\plain\\f0\\fs20\\b\\i\\u\\tab\\tx';

/** Unpacks the form in which a message stores its RTF body. */
export function decompressRtf(stored: Buffer): Buffer {
  const method = stored.toString('latin1', 8, 12);
  if (method === 'MELA') return stored.subarray(HEADER_SIZE);
  check(method === 'LZFu', 'An RTF body has an unknown compression');

  // The declared size is capped by what the input can expand to, so a wrong header cannot force a
  // huge allocation. Bytes beyond the buffer are dropped.
  const output = Buffer.alloc(Math.min(stored.readUInt32LE(4), stored.length * MAX_EXPANSION));
  const window = Buffer.alloc(WINDOW_SIZE);
  let windowEnd = window.write(INITIAL_WINDOW, 'latin1');
  let length = 0;
  function append(byte: number): void {
    output[length++] = byte;
    window[windowEnd] = byte;
    windowEnd = (windowEnd + 1) % WINDOW_SIZE;
  }

  for (let position = HEADER_SIZE; position < stored.length; ) {
    const flags = stored.readUInt8(position++);
    for (let bit = 0; bit < 8 && position < stored.length; bit++) {
      if ((flags & (1 << bit)) === 0) {
        append(stored.readUInt8(position++));
        continue;
      }
      const reference = stored.readUInt16BE(position);
      position += 2;
      // The upper 12 bits are the window position, the lower 4 the length minus 2: 0x0072 copies 4
      // bytes from position 7, "ansi" in the initial window.
      const start = reference >> 4;
      // A reference to the write position marks the end.
      if (start === windowEnd) return output.subarray(0, length);
      for (let index = 0; index < (reference & 0xf) + 2; index++) {
        append(window.readUInt8((start + index) % WINDOW_SIZE));
      }
    }
  }
  return output.subarray(0, length);
}

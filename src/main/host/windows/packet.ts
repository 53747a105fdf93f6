/** The position of a value that JSON cannot represent. */
interface Gap {
  path: (string | number)[];
  /** How many bytes belong there; absent for `undefined` in a list. */
  bytes?: number;
  /** The bytes are those of a text. */
  isText?: boolean;
}

/** Plain data as JSON, but its byte arrays and long texts as bytes. */
export interface Packet<Content extends { size: number } = never> {
  json: string;
  bytes: (Uint8Array<ArrayBuffer> | Content)[];
  /** Roughly that of both together. */
  size: number;
}

/**
 * Turns plain data with byte arrays into a packet. Like all functions here it also runs in pages,
 * as text: it may use nothing from outside its own body but the other functions of this file.
 * With `isContent`, objects such as blobs also stand for their bytes, which are not read here.
 */
export function pack<Content extends { size: number } = never>(
  value: unknown,
  isContent?: (item: unknown) => item is Content,
): Packet<Content> {
  const gaps: Gap[] = [];
  const bytes: (Uint8Array<ArrayBuffer> | Content)[] = [];
  let totalBytes = 0;
  const path: (string | number)[] = [];
  const longText = 64 * 1024;

  function bytesOf(item: unknown): Uint8Array<ArrayBuffer> | Content | undefined {
    if (isContent?.(item)) return item;
    // Memory that threads share is no plain data.
    if (ArrayBuffer.isView(item)) {
      return new Uint8Array(item.buffer as ArrayBuffer, item.byteOffset, item.byteLength);
    }
    return item instanceof ArrayBuffer ? new Uint8Array(item) : undefined;
  }

  function takeOut(parent: object): object {
    let copy: Record<string | number, unknown> | undefined;
    for (const key of Object.keys(parent)) {
      const child: unknown = Reflect.get(parent, key);
      // Copying such a text is much quicker than writing it as JSON and reading it again; only half
      // a surrogate pair would get lost.
      const isLongText =
        typeof child === 'string' && child.length > longText && child.isWellFormed();
      const isObject = typeof child === 'object' && child !== null;
      if (!isLongText && !isObject && child !== undefined) continue;
      const content = isLongText ? new TextEncoder().encode(child) : bytesOf(child);
      path.push(key);
      let replacement: unknown = child;
      if (content) {
        const size = 'byteLength' in content ? content.byteLength : content.size;
        gaps.push({ path: [...path], bytes: size, isText: isLongText });
        totalBytes += size;
        bytes.push(content);
        replacement = null;
      } else if (isObject) replacement = takeOut(child);
      else if (Array.isArray(parent)) gaps.push({ path: [...path] });
      path.pop();
      if (replacement === child) continue;
      copy ??= (Array.isArray(parent) ? [...parent] : { ...parent }) as Record<string, unknown>;
      copy[key] = replacement;
    }
    return copy ?? parent;
  }

  const [content] = takeOut([value]) as [unknown];
  const json = JSON.stringify({ content, gaps: gaps.length > 0 ? gaps : undefined });
  return { json, bytes, size: json.length + totalBytes };
}

/** The data of a packet, with its bytes one after the other. */
export function unpack(json: string, bytes: Uint8Array): unknown {
  const { content, gaps = [] }: { content: unknown; gaps?: Gap[] } = JSON.parse(json);
  const root = [content];
  let offset = 0;
  for (const gap of gaps) {
    let parent: object = root;
    for (const key of gap.path.slice(0, -1)) {
      // Only the data itself may be filled in, nothing that every object inherits.
      if (!Object.hasOwn(parent, key)) throw new Error('The packet is damaged');
      parent = Reflect.get(parent, key);
    }
    const end = offset + (gap.bytes ?? 0);
    const content = bytes.subarray(offset, end);
    let filling: unknown;
    // A text may begin with what else would be taken for a mark of its encoding.
    if (gap.isText) filling = new TextDecoder('utf-8', { ignoreBOM: true }).decode(content);
    else if (gap.bytes !== undefined) filling = content.slice();
    Reflect.set(parent, gap.path.at(-1) ?? 0, filling);
    offset = end;
  }
  return root[0];
}

/** Where something stood in plain data that JSON has no way to write. */
interface Gap {
  path: (string | number)[];
  /** The length of the byte array that stood there; absent for `undefined` in a list. */
  bytes?: number;
}

/** Plain data as JSON, and the byte arrays in it as they are. */
export interface Packet {
  json: string;
  bytes: Uint8Array<ArrayBuffer>[];
}

/**
 * Turns plain data with byte arrays into a packet. Like all functions here it also runs in pages,
 * as text: it may use nothing from outside its own body but the other functions of this file.
 */
export function pack(value: unknown): Packet {
  const gaps: Gap[] = [];
  const bytes: Uint8Array<ArrayBuffer>[] = [];
  const path: (string | number)[] = [];

  function takeOut(parent: object): object {
    let copy: Record<string | number, unknown> | undefined;
    for (const key of Object.keys(parent)) {
      const child: unknown = Reflect.get(parent, key);
      if (child === null || (typeof child !== 'object' && child !== undefined)) continue;
      path.push(key);
      let replacement: unknown = child;
      if (child === undefined) {
        if (Array.isArray(parent)) gaps.push({ path: [...path] });
      } else if (ArrayBuffer.isView(child) || child instanceof ArrayBuffer) {
        // Memory that threads share is no plain data.
        const content = ArrayBuffer.isView(child)
          ? new Uint8Array(child.buffer as ArrayBuffer, child.byteOffset, child.byteLength)
          : new Uint8Array(child);
        gaps.push({ path: [...path], bytes: content.length });
        bytes.push(content);
        replacement = null;
      } else replacement = takeOut(child);
      path.pop();
      if (replacement === child) continue;
      copy ??= (Array.isArray(parent) ? [...parent] : { ...parent }) as Record<string, unknown>;
      copy[key] = replacement;
    }
    return copy ?? parent;
  }

  const [content] = takeOut([value]) as [unknown];
  return { json: JSON.stringify({ content, gaps: gaps.length > 0 ? gaps : undefined }), bytes };
}

/** The data of a packet, its byte arrays one after the other. */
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
    const filling = gap.bytes === undefined ? undefined : bytes.slice(offset, end);
    Reflect.set(parent, gap.path.at(-1) ?? 0, filling);
    offset = end;
  }
  return root[0];
}

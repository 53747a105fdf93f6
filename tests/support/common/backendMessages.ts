/** A call from a test in Chromium to its backend process. */
export interface BackendCall {
  id: number;
  method: string;
  args: unknown[];
}

export type BackendMessage =
  | { id: number; value: unknown }
  | { id: number; error: string }
  /** An event of the bridge: namespace, event name and arguments. */
  | { push: [string, string, ...unknown[]] };

/** JSON that also carries bytes, as the real bridge does. */
export function encodeMessage(message: BackendCall | BackendMessage): string {
  return JSON.stringify(message, function (this: Record<string, unknown>, key, value) {
    const original = this[key];
    if (original instanceof Uint8Array) return { $bytes: Array.from(original) };
    return original === undefined && Array.isArray(this) ? { $undefined: true } : value;
  });
}

export function decodeMessage<Message>(text: string): Message {
  return JSON.parse(text, (_key, value) => {
    if (value?.$bytes) return Uint8Array.from(value.$bytes);
    return value?.$undefined ? undefined : value;
  });
}

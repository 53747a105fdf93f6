/** An error record as text for a log line; exceptions and circles in it are no trouble. */
export function requestErrorToString(error: unknown): string {
  const seen = new WeakSet<object>();
  try {
    return JSON.stringify(error, (_key, value: unknown) => {
      if (typeof value === 'bigint') return String(value);
      if (typeof value !== 'object' || value === null) return value;
      if (seen.has(value)) return '[Circular]';
      seen.add(value);
      if (!(value instanceof Error)) return value;
      const { name, message, stack } = value;
      return { name, message, stack };
    });
  } catch {
    const { code, reason, message, traceId } = error as Record<string, unknown>;
    return `{"code":"${code}","reason":"${reason}","message":"${message}","traceId":"${traceId}","note":"error stringifying IRequestError"}`;
  }
}

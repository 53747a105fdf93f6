interface RefusedRequest {
  reason: string;
  message: string;
}

const isRefusedRequest = (value: object): value is RefusedRequest =>
  'reason' in value &&
  'message' in value &&
  typeof value.reason === 'string' &&
  typeof value.message === 'string' &&
  value.message !== '';

/** The service's own text is for users: it quotes subjects, folders, files and addresses. */
function withoutServiceText({ message, reason, ...error }: RefusedRequest): object {
  const quoted = JSON.stringify(message).slice(1, -1);
  return { ...error, reason: reason.replaceAll(message, '…').replaceAll(quoted, '…') };
}

/** An error record as text for a log line; exceptions and circles in it are no trouble. */
export function requestErrorToString(error: unknown): string {
  const seen = new WeakSet<object>();
  try {
    return JSON.stringify(error, (_key, value: unknown) => {
      if (typeof value === 'bigint') return String(value);
      if (typeof value !== 'object' || value === null) return value;
      if (seen.has(value)) return '[Circular]';
      seen.add(value);
      if (!(value instanceof Error)) {
        return isRefusedRequest(value) ? withoutServiceText(value) : value;
      }
      const { name, message, stack } = value;
      return { name, message, stack };
    });
  } catch {
    const { code, reason, traceId } = error as Record<string, unknown>;
    return `{"code":"${code}","reason":"${reason}","traceId":"${traceId}","note":"error stringifying IRequestError"}`;
  }
}
